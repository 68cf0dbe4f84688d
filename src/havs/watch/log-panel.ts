import { byId } from '../../ui/by-id.ts';
import { localTime, twoDigits } from '../../ui/dates.ts';

/** What happened stays for as long as the page is open. Of the lines that only say "still measuring", the last minutes do. */

const mostTraces = 400;
const traces: Element[] = [];
let scrollRequest: number | undefined;

/** Scrolling makes the browser lay the panel out: once for each picture, and never for a phone in a pocket. */
function scrollToEnd() {
  scrollRequest = undefined;
  byId('log').scrollTop = byId('log').scrollHeight;
}

function append(text: string) {
  const now = new Date();
  const line = document.createElement('div');
  line.textContent = `[${localTime(now)}:${twoDigits(now.getSeconds())}] ${text}`;
  byId('log').append(line);
  scrollRequest ??= requestAnimationFrame(scrollToEnd);
  console.log(text);
  return line;
}

export const log = (text: string) => void append(text);

export function trace(text: string) {
  traces.push(append(text));
  if (traces.length > mostTraces) traces.shift()!.remove();
}
