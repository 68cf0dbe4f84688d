import type { Tone } from '../ui/badge.ts';
import { showBadge } from '../ui/message-line.ts';

/** Each of the area's screens has one badge that says how its last request went. */
export function showStatus(text: string, tone: Tone = '') {
  showBadge('status', text, tone);
}
