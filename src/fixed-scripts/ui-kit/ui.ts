/*
 * Calls publishKit as soon as the script loads, without waiting for parsing.
 */
import { publishKit } from '../../ui/kit/publish.ts';

publishKit();
