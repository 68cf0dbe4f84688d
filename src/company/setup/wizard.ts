import { requireRole } from '../../runtime/guard.ts';
import { ApiError, reasonOf } from '../../runtime/request.ts';
import { PORTAL_STAFF_ROLES } from '../../runtime/roles.ts';
import { somebodyElse } from '../../runtime/somebody-else.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { clearInvalid, markInvalid } from '../../ui/field-error.ts';
import { leaveFor } from '../../ui/leave.ts';
import { fileToDataURL } from '../../ui/pictures.ts';
import { debounce } from '../../ui/timing.ts';
import type { CompanySetupData } from '../records.ts';
import { holdPageWhile, offerSignIn } from '../../ui/unsent.ts';
import { insuranceSettled, startCertificates } from './certificates.ts';
import { extracted, hasImportFailed, importSettled, startImportZone, whatBecomesOfEmployees } from './import.ts';
import { saveSetup } from './requests.ts';
import { firstFault, logoFault, tidyPostcode, warning } from './rules.ts';
import { collectTeamMembers, settleTeam, startTeam } from './team.ts';
import { ensureFirebaseIdTokenInteractive } from './token.ts';

/** The five steps with which a new company is set up. Everything lives in the page until the one save at the end. */

const totalSteps = 5;
const importStep = 2;
const numberingStep = 3;
const qualificationStep = 4;
let currentStep = 1;
let acceptedLogo: File | undefined;
let hasUnsentEntries = false;

const valueOf = (id: string) => input(id).value;

const finish = byId<HTMLButtonElement>('finishSetup');
const next = byId<HTMLButtonElement>('nextStep');
const allowFinishSoon = debounce(() => (finish.inert = false), 600);

function showStep(step: number) {
  currentStep = step;
  // It takes the place of "Next", and must not take the second half of a slow double press.
  finish.inert = true;
  allowFinishSoon();
  updateSummary();
  updateProgress();
  scrollTo(0, 0);
  byId(`step${step}`).querySelector('h2')!.focus({ preventScroll: true });
}

function updateProgress() {
  byId<HTMLProgressElement>('progressBar').value = (100 * (currentStep - 1)) / (totalSteps - 1);
  for (const [position, indicator] of [...byId('stepIndicators').children].entries()) {
    const step = position + 1;
    indicator.classList.toggle('completed', step < currentStep);
    indicator.classList.toggle('active', step === currentStep);
    indicator.setAttribute('aria-current', step === currentStep ? 'step' : 'false');
    byId(`step${step}`).hidden = step !== currentStep;
  }
  byId('previousStep').hidden = currentStep === 1;
  byId('nextStep').hidden = currentStep === totalSteps;
  byId('finishSetup').hidden = currentStep !== totalSteps;
}

function updateSummary() {
  for (const [list, rows] of Object.entries(extracted)) write(`${list}Imported`, rows.length);
  write('employeesNext', whatBecomesOfEmployees());
  byId('allImported').hidden = hasImportFailed;
  write('firstJobNumber', valueOf('nextJobNumber') || '-');
  byId('foldersDone').hidden = !hasEntries(numberingStep);
  byId('qualificationDone').hidden = !hasEntries(qualificationStep);
}

const hasEntries = (step: number) =>
  [...byId(`step${step}`).querySelectorAll('input')].some(({ type, checked, value }) =>
    type === 'checkbox' ? checked : type !== 'file' && value.trim(),
  );

async function nextStep() {
  const fault = currentStep === 1 && firstFault(valueOf);
  if (!fault) return showStep(currentStep + 1);
  await tell(warning(fault.text));
  markInvalid(input(fault.field), fault.text);
}

/** The caret stays behind the same character, so that the middle of a code can be corrected. */
function applyPostcodeRule() {
  const field = input('postCode');
  const tidy = tidyPostcode(field.value, valueOf('country'));
  if (tidy === field.value) return;
  let following = field.value.slice(field.selectionEnd ?? 0).replace(/\s/g, '').length;
  let caret = tidy.length;
  while (following > 0) if (tidy[--caret] !== ' ') following--;
  field.value = tidy;
  if (field === document.activeElement) field.setSelectionRange(caret, caret);
}

async function handleLogoUpload(file: File) {
  const fault = logoFault(file);
  if (fault) return tell(warning(fault));
  acceptedLogo = file;
  byId<HTMLImageElement>('logoImage').src = await fileToDataURL(file);
  byId('logoPreview').hidden = false;
  byId('logoPlaceholder').hidden = true;
}

const collectSetup = (): CompanySetupData => ({
  companyReg: valueOf('companyReg'),
  addressLine1: valueOf('addressLine1'),
  addressLine2: valueOf('addressLine2'),
  county: valueOf('county'),
  country: valueOf('country'),
  postCode: valueOf('postCode'),
  industryType: valueOf('industryType'),
  nextJobNumber: valueOf('nextJobNumber'),
  nextContractNumber: valueOf('nextContractNumber'),
  ...extracted,
  teamMembers: collectTeamMembers(),
  financialDetails: { accountsEmail: valueOf('accountsEmail').trim(), vatNumber: valueOf('vatNumber').trim() },
  insurance: {
    provider: valueOf('insuranceProvider'),
    publicLiability: valueOf('publicLiability'),
    employersLiability: valueOf('employersLiability'),
  },
});

/** Only the backend knows which job numbers it takes, and only its words say that this is what it refused. */
async function tellRefusal(text: string) {
  await tell(warning(text));
  if (!/job.?number/i.test(text)) return;
  showStep(numberingStep);
  markInvalid(input('nextJobNumber'), text);
}

async function finishSetup() {
  // Whoever hurried on while files were being read has to hear that nothing came of them.
  if (!(await importSettled())) return showStep(importStep);
  if (!(await insuranceSettled())) return showStep(qualificationStep);
  await settleTeam();
  try {
    const refusal = await saveSetup(collectSetup(), acceptedLogo);
    if (refusal) return void (refusal.status === 401 ? offerSignIn() : tellRefusal(refusal.text));
    hasUnsentEntries = false;
    await leaveFor('/subcontractor/subcontractor-dashboard');
  } catch (failure) {
    // Without a token the way to sign-in has been offered.
    if (failure instanceof ApiError && failure.status === 401) return;
    const advice =
      reasonOf(failure) === somebodyElse
        ? `${somebodyElse} Sign in again in another tab, then try again here.`
        : 'Please check your connection and try again.';
    void tell(warning(`Could not save your setup. ${advice}`));
  }
}

window.__BRONTAVEL_ENSURE_FIREBASE_ID_TOKEN__ = ensureFirebaseIdTokenInteractive;
// The token first: it may lie where the guard does not look. Without one, sign-in is opening already.
ensureFirebaseIdTokenInteractive().then(
  () => requireRole(PORTAL_STAFF_ROLES),
  () => {},
);

finish.addEventListener('click', () => whileBusy(finish, '⏳ Saving…', finishSetup));
// While it is busy, the second half of a double press is dropped: it would skip a step.
next.addEventListener('click', () => whileBusy(next, next.textContent, nextStep));
byId('previousStep').addEventListener('click', () => showStep(currentStep - 1));
input('postCode').addEventListener('input', applyPostcodeRule);
input('country').addEventListener('change', () => {
  clearInvalid(input('postCode'));
  applyPostcodeRule();
});
for (const card of document.querySelectorAll<HTMLElement>('[data-announces]')) {
  card.addEventListener('click', () => tell(card.dataset.announces!));
}
for (const entry of ['input', 'drop']) addEventListener(entry, () => (hasUnsentEntries = true));
holdPageWhile(() => hasUnsentEntries);
takeFiles(input('logoInput'), ([file]) => handleLogoUpload(file!));
startImportZone(updateSummary);
startCertificates(updateSummary);
startTeam();
updateProgress();
