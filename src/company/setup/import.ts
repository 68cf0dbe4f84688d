/*
 * Has the owner's files read by the backend and keeps the people and firms that come back.
 * handleFiles takes a batch through its stages: it shows progress, waits for the reply, then
 * either reports the failure or puts the lists into the shared `extracted` and draws them. Other
 * code follows along through `extracted`, hasImportFailed and importSettled.
 * whatBecomesOfEmployees puts into words what the present list of employees will lead to.
 */
import { html, render } from 'lit-html';
import { newestWins, reasonOf, refusalText } from '../../runtime/request.ts';
import { asRecord, asText, counted } from '../../runtime/text.ts';
import { byId, input } from '../../ui/by-id.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { pause } from '../../ui/timing.ts';
import type { CompanyDataExtract } from '../records.ts';
import { foundTables } from './found-view.ts';
import { extractCompanyData } from './requests.ts';
import { readings, tellIfUnseen } from './readings.ts';
import { isEmail, warning } from './rules.ts';

/** Reads people and firms out of the owner's files. Only what a reply holds gets into the lists. */

export const extracted: CompanyDataExtract = { employees: [], clients: [], subcontractors: [] };

/** Of the last import: nothing came of it. */
export let hasImportFailed = false;

/** An address opens one account, so a shared one counts for one person. */
export function whatBecomesOfEmployees() {
  // Of three employees, two share an address that differs in capitals and one has none: that
  // leaves 1 address in the set and 2 others.
  const addresses = new Set(extracted.employees.map(({ email }) => asText(email).toLowerCase()).filter(isEmail));
  const others = extracted.employees.length - addresses.size;
  return [
    addresses.size > 0 &&
      `${counted(addresses.size, 'employee')} will be listed under Users, where you can invite them.`,
    others > 0 &&
      `${counted(others, 'employee')} without an email address of their own cannot be listed there yet: add them under Users once they have one.`,
  ]
    .filter(Boolean)
    .join(' ');
}

const startImport = newestWins();
const imports = readings();
export const importSettled = imports.settled;

async function handleFiles(files: File[]) {
  const isNewest = startImport();
  listFiles(files, 'Uploading...');
  byId('aiProcessing').hidden = false;
  showNotice('');
  await pause(2000);
  // The failure is turned into a value, so that the check for a newer import and the hiding of the
  // progress sign come first in either case.
  const outcome = await processFilesWithAI(files).catch((failure: unknown) => new Error(reasonOf(failure)));
  // From here on the newer import owns the progress sign, the notice and the lists. True keeps the
  // overtaken one from counting as failed.
  if (!isNewest()) return true;
  byId('aiProcessing').hidden = true;
  hasImportFailed = outcome instanceof Error;
  if (outcome instanceof Error) {
    listFiles(files, 'Not read');
    showNotice(warning(`Your files could not be read, and nothing was imported from them. ${outcome.message}`), 'bad');
    await tellIfUnseen(byId('importNotice'));
    return false;
  }
  // Copies into the existing object, because other modules import that very object. A list missing
  // from the reply keeps the rows of an earlier import.
  Object.assign(extracted, outcome.lists);
  listFiles(files, 'Uploaded');
  showNotice(outcome.notice);
  render(foundTables(extracted), byId('extractedData'));
  return true;
}

async function processFilesWithAI(files: File[]) {
  const { ok, status, data } = await extractCompanyData(files);
  if (!ok) throw new Error(refusalText(data, status));
  // The keys of `extracted` decide what is taken, so anything else in the reply is dropped, as is
  // a list that is null.
  const given = Object.keys(extracted)
    .map((list) => [list, asRecord(data)[list]] as const)
    .filter(([, rows]) => Array.isArray(rows));
  // Empty lists count as given: this throws when the reply has none of the three, not when they
  // hold no rows.
  if (given.length === 0) throw new Error(refusalText(data, status, { otherwise: 'No people or firms were found.' }));
  return { lists: Object.fromEntries(given), notice: asText(data.notice) };
}

function showNotice(text: string, tone = '') {
  Object.assign(byId('importNotice'), { textContent: text, hidden: !text, className: `bv-note ${tone}` });
}

const listFiles = (files: File[], status: string) =>
  render(
    files.map(({ name }) => html`<li><span>📄 ${name}</span><span class="bv-meta">${status}</span></li>`),
    byId('fileList'),
  );

export function startImportZone(onImported: () => void) {
  // onImported runs after failures too, and before importSettled lets anybody go on.
  takeFiles(input('fileInput'), (files) => imports.start(handleFiles(files).finally(onImported)));
}
