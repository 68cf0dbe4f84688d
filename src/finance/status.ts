import type { Tone } from '../ui/badge.ts';
import { byId } from '../ui/by-id.ts';

/** Each of the area's screens has one badge that says how its last request went. */
export function showStatus(text: string, tone: Tone = '') {
  Object.assign(byId('status'), { textContent: text, className: `bv-badge ${tone}` });
}
