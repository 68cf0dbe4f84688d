/*
 * Calls publishModuleNotice as soon as the script loads, without waiting for parsing.
 */
import { publishModuleNotice } from '../../home/disabled/notice.ts';

publishModuleNotice();
