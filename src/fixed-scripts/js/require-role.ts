/*
 * Calls publishGuard as soon as the script loads, without waiting for parsing.
 */
import { publishGuard } from '../../runtime/guard.ts';

publishGuard();
