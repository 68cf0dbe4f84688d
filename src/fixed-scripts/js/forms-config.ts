/*
 * Makes BRONTAVEL_FORMS a property of window, for scripts that import nothing.
 */
import { BRONTAVEL_FORMS } from '../../forms/library/records.ts';

Object.assign(window, { BRONTAVEL_FORMS });
