/*
 * Switches the demonstration on from the address or from browser storage, remembers its company
 * and persona, and puts a banner at the top of the page. Leaving has to clear both sources,
 * because either one alone would switch it on again at the next load.
 */
import { whenParsed } from '../runtime/page.ts';
import { readStored, removeStored, writeStored } from '../runtime/stored.ts';

/** Marks home screens as a demonstration. Only the banner tells: data, requests and rights stay as they are. */

const keys = {
  on: 'BRONTAVEL_DEMO',
  company: 'BRONTAVEL_DEMO_COMPANY_ID',
  persona: 'BRONTAVEL_DEMO_PERSONA',
  since: 'BRONTAVEL_DEMO_SET_AT',
};
const parameters = { on: 'demo', company: 'companyId', persona: 'persona' };

function start() {
  const asked = new URLSearchParams(location.search);
  // Once '1' is stored, pages without the parameter show the banner too.
  if (asked.get(parameters.on) !== '1' && readStored(keys.on) !== '1') return;

  // The address wins over storage, and an empty parameter counts as absent.
  const company = asked.get(parameters.company) || readStored(keys.company);
  const persona = asked.get(parameters.persona) || readStored(keys.persona);
  writeStored(keys.on, '1');
  if (company) writeStored(keys.company, company);
  if (persona) writeStored(keys.persona, persona);
  // Written only the first time, so later pages keep the moment when the demonstration began.
  if (!readStored(keys.since)) writeStored(keys.since, new Date().toISOString());
  showBanner(`DEMO MODE — company ${company || '—'} • persona ${persona || '—'}`);
}

function showBanner(text: string) {
  const banner = document.createElement('div');
  banner.className = 'bv-demoBanner';
  const words = document.createElement('span');
  words.textContent = text;
  const exit = document.createElement('button');
  exit.className = 'bv-btn small';
  exit.textContent = 'Exit demo';
  exit.addEventListener('click', exitDemo);
  banner.append(words, exit);
  // The script may run before the body exists, so the banner waits for the page to be parsed.
  whenParsed(() => document.body.prepend(banner));
}

function exitDemo() {
  Object.values(keys).forEach((key) => removeStored(key));
  const address = new URL(location.href);
  Object.values(parameters).forEach((name) => address.searchParams.delete(name));
  // Where only the fragment is left, assigning the address would not load the page again.
  if (address.href === location.href) location.reload();
  else location.assign(address);
}

start();
