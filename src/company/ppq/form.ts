import { byId, write } from '../../ui/by-id.ts';
import { messageBoxes } from '../../ui/message-boxes.ts';

/** The questionnaire's form as its other parts see it: its fields, how far it is, and its two lines of news. */

export const form = byId<HTMLFormElement>('ppqForm');

/** Lists and text areas too: they have all that is read of a field here. */
export const fields = [...form.querySelectorAll<HTMLInputElement>('[name]')];
const requiredFields = fields.filter(({ required }) => required);

export function isFilled({ type, checked, files, value }: HTMLInputElement) {
  if (type === 'checkbox') return checked;
  return type === 'file' ? Boolean(files?.length) : value.trim() !== '';
}

export const missingFields = () => requiredFields.filter((field) => !isFilled(field));

let shownState = '';

export function updateProgress() {
  const missing = missingFields();
  // This runs at every key, and most keys change nothing here: drawing it again would lay out the whole long page.
  const state = [navigator.onLine, ...missing.map(({ name }) => name)].join();
  if (state === shownState) return;
  shownState = state;

  const percentage = Math.round((100 * (requiredFields.length - missing.length)) / requiredFields.length);
  write('pct', `${percentage}%`);
  byId('pct').classList.toggle('good', missing.length === 0);
  byId<HTMLProgressElement>('bar').value = percentage;
  write('missing', `Missing required: ${missing.length}`);
  write('netState', navigator.onLine ? 'Online' : 'Offline');
  byId('netState').className = `bv-badge end ${navigator.onLine ? 'good' : 'bad'}`;

  for (const link of byId('sectionLinks').querySelectorAll('a')) {
    const isInSection = (field: Element) => byId(link.hash.slice(1)).contains(field);
    link.classList.toggle('done', requiredFields.some(isInSection) && !missing.some(isInSection));
  }
}

const lines = { ok: byId('statusOk'), bad: byId('statusBad') };
const news = messageBoxes(lines);

const showing = (kind: keyof typeof lines) => (text: string) => {
  news.show(kind, text);
  lines[kind].classList.add('fresh');
};
export const showOk = showing('ok');
export const showBad = showing('bad');

export function setupProgressListeners() {
  for (const change of ['input', 'change']) form.addEventListener(change, updateProgress);
  for (const change of ['online', 'offline']) addEventListener(change, updateProgress);
  form.addEventListener('input', () => Object.values(lines).forEach((line) => line.classList.remove('fresh')));
  updateProgress();
}
