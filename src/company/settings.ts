/*
 * Makes the tabs work in the element with id `settings-tabs`.
 */
import { byId } from '../ui/by-id.ts';
import { wireTabs } from '../ui/tabs.ts';

wireTabs(byId('settings-tabs'));
