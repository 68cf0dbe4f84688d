/*
 * Calls publishNavigation as soon as the script loads, without waiting for parsing.
 */
import { publishNavigation } from '../../home/roles/navigation.ts';

publishNavigation();
