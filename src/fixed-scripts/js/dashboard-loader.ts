/*
 * Calls publishDashboard as soon as the script loads, without waiting for parsing.
 */
import { publishDashboard } from '../../ui/dashboard.ts';

publishDashboard();
