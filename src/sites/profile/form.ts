import { siteForm } from '../site-form.ts';
import { place } from './place.ts';

/** The profile page's form. */

export const { field } = place;
export const form = siteForm(place);
