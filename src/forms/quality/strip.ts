import { html } from 'lit-html';
import { getStoredToken } from '../../runtime/session.ts';
import { writeStored } from '../../runtime/stored.ts';
import { signedOutEvent } from '../../runtime/wrapper.ts';
import { byId, write } from '../../ui/by-id.ts';
import { localDay } from '../../ui/dates.ts';
import { storedSiteNames } from '../../ui/device-sites.ts';
import { fileToDataURL } from '../../ui/pictures.ts';
import { knowsPosition, positionFix } from '../../ui/position.ts';
import { coordinates, currentSite, currentSiteKey, personName } from '../library/here.ts';
import type { Keepable, Strip } from './definition.ts';

const items = ['stripSite', 'stripPerson', 'stripDate', 'stripPosition'];
const loading = 'Loading...';
const unavailable = 'Location unavailable';

// By hand: the browser's own formats take an old phone a tenth of a second to load, and the form waits for them.
const dayOf = (now: Date) => localDay(now).split('-').reverse().join('/');
const timeOf = (now: Date) => now.toTimeString().slice(0, 8);

/** A record that is taken up again shows where and when it was begun, not where it is printed. */
export function autoFilledStrip({ siteFallback = '-', personFallback = '-', showsTime }: Strip) {
  let fillings = 0;

  async function loadAutoFillData(now: Date) {
    const filling = ++fillings;
    write('stripSite', currentSite() || siteFallback);
    write('stripPerson', personName() || personFallback);
    write('stripDate', showsTime ? `${dayOf(now)}, ${timeOf(now)}` : dayOf(now));
    write('stripPosition', loading);
    const position = await positionText();
    if (filling === fillings) write('stripPosition', position);
  }

  const piece: Keepable<string[]> = {
    read: () => items.map((id) => byId(id).textContent).map((shown) => (shown === loading ? unavailable : shown)),
    restore(kept) {
      fillings++;
      items.forEach((id, position) => write(id, kept[position] ?? '-'));
    },
  };
  return { ...piece, loadAutoFillData };
}

async function positionText() {
  if (!knowsPosition()) return 'GPS not supported';
  return positionFix(Infinity).then(
    (fix) => coordinates(fix, 6),
    () => unavailable,
  );
}

/** The answer holds for the next forms on this device too. `null` after Cancel. */
export async function askSite(shown: string) {
  const { askForm } = await import('../../ui/ask-form.ts');
  const offer = (_: string, answerWith: (site: string) => void) =>
    html`<div class="bv-chips">
      ${storedSiteNames().map((site) => html`<button type="button" @click=${() => answerWith(site)}>${site}</button>`)}
    </div>`;
  const answers = await askForm({
    title: 'Site of this record',
    verb: 'Use this site',
    fields: [
      {
        name: 'site',
        label: 'Site name',
        value: shown === '-' ? '' : shown,
        required: 'Enter the name of the site',
        help: offer,
      },
    ],
  });
  if (!answers) return null;
  writeStored(currentSiteKey, answers.site.trim());
  return answers.site.trim();
}

/** The form works without the logo, and for people who are not signed in: no failure is told, and none leaves the page. */
export async function showLogo(logo: HTMLImageElement) {
  if (!getStoredToken()) return;
  addEventListener(signedOutEvent, (event) => event.preventDefault());
  try {
    logo.src = await fileToDataURL(await (await import('../library/requests.ts')).companyLogo());
    await logo.decode();
    logo.hidden = false;
  } catch {
    logo.hidden = true;
  }
}
