/*
 * Runs the wizard's insurance reading and its accreditation sections. A PDF that is handed in goes
 * to the backend; what was read fills the form and is told in a dialog, while a failure is written
 * on the note line. `insurances` holds the running reading, so that other code can wait for it
 * through insuranceSettled, and startReading lets a newer file overtake an older one. The
 * accreditation sections share none of this state and are wired one by one.
 */
import { newestWins } from '../../runtime/request.ts';
import { byId, input } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import type { InsuranceExtract } from '../records.ts';
import { extractInsurance } from './requests.ts';
import { readings, tellIfUnseen } from './readings.ts';
import { formatCurrency, warning } from './rules.ts';

/** The wizard's fourth step: the insurance certificate fills its fields, and each accreditation opens on request. */

const startReading = newestWins();
const insurances = readings();
export const insuranceSettled = insurances.settled;

/**
 * className is replaced as a whole, so the tone of the message before does not linger.
 */
function showReading(text: string, tone = '') {
  Object.assign(byId('insuranceFileName'), { textContent: text, hidden: false, className: `bv-note ${tone}` });
}

/**
 * Its false becomes the result of processInsurancePDF and marks the reading as failed for whoever
 * waits.
 */
async function tellUnread(text: string) {
  showReading(warning(text), 'warn');
  await tellIfUnseen(byId('insuranceFileName'));
  return false;
}

async function processInsurancePDF(file: File) {
  const isNewest = startReading();
  showReading(`📄 ${file.name} - Processing with OCR...`);
  // A rejected request becomes undefined here and so gets the same message as a reply without
  // usable data.
  const reply = await extractInsurance(file).catch(() => undefined);
  // A newer file was handed in meanwhile, so this reading leaves fields and note alone. It gives
  // true, since being overtaken is no failure.
  if (!isNewest()) return true;
  if (!reply?.data || Object.hasOwn(reply.data, 'raw')) return tellUnread('OCR unavailable. Please enter manually.');
  const read = reply.data;
  if (!read.success) return tellUnread('Could not extract data. Please enter manually.');
  fillInsurance(read);
  showReading(`✅ ${file.name} - Data extracted successfully! ${read.notice ?? ''}`.trim(), 'good');
  await tell(`✅ Insurance details extracted successfully!

Provider: ${read.provider || 'Not found'}
Public Liability: £${read.public_liability || 'Not found'}
Employers Liability: £${read.employers_liability || 'Not found'}`);
  return true;
}

function fillInsurance(read: InsuranceExtract) {
  // `|| ''` stands in for a missing amount, which String() would otherwise turn into the text
  // 'undefined'.
  const values = {
    insuranceProvider: read.provider,
    publicLiability: formatCurrency(read.public_liability || ''),
    employersLiability: formatCurrency(read.employers_liability || ''),
    insuranceStartDate: read.start_date,
    insuranceExpiryDate: read.expiry_date,
  };
  // Values that were not found are skipped, so what the owner has typed in those fields stays.
  for (const [id, value] of Object.entries(values)) if (value) input(id).value = value;
}

const roadmap = (key: string) =>
  `🤖 Great! Brontavel AI will create a personalized roadmap to help you achieve ${key.toUpperCase()} certification.

Features:
✓ Step-by-step guidance
✓ Document template generation
✓ Compliance tracking
✓ AI-powered gap analysis

This will be available in your dashboard!`;

function wireAccreditation(section: HTMLElement) {
  const key = section.dataset.accreditation!;
  const header = section.querySelector('header')!;
  const held = header.querySelector('input')!;
  const body = byId(`${key}Details`);
  // Opening a section also ticks its box, but closing leaves the tick: folding the details away
  // does not take the answer back.
  const open = (isOpen: boolean) => {
    body.hidden = !isOpen;
    header.querySelector('button')!.setAttribute('aria-expanded', String(isOpen));
    if (isOpen) held.checked = true;
  };
  // A click on the label is left to the checkbox, whose change event moves the section. Handling
  // it here as well would move it twice.
  header.addEventListener('click', ({ target }) => (target as Element).closest('label') || open(Boolean(body.hidden)));
  held.addEventListener('change', () => open(held.checked));
  const help = input(`${key}Help`);
  help.addEventListener('change', () => help.checked && tell(roadmap(key)));
}

export function startCertificates(onRead: () => void) {
  takeFiles(input('insurancePdfInput'), ([file]) => {
    // `finally` passes the result on, so whoever waits for the reading goes on only after onRead
    // has run, be it a success or a failure.
    if (file?.type === 'application/pdf') insurances.start(processInsurancePDF(file).finally(onRead));
  });
  document.querySelectorAll<HTMLElement>('[data-accreditation]').forEach(wireAccreditation);
}
