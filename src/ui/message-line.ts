import { byId, write } from './by-id.ts';

/** Writes a panel's message line. It keeps its text until the next one. */
export function setPanelToast(id: string, text: string, ok = true) {
  showProgress(id, text);
  if (text) document.getElementById(id)?.classList.add(ok ? 'good' : 'bad');
}

/** The same line for what is not decided yet: green would pass for done. */
export function showProgress(id: string, text: string) {
  write(id, text);
  const line = document.getElementById(id);
  if (line) line.className = 'bv-note';
}

/** Writes a badge that the page was built with. */
export function showBadge(id: string, text: string, tone = '') {
  Object.assign(byId(id), { textContent: text, className: `bv-badge ${tone}` });
}
