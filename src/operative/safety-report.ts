import { reasonOf } from '../runtime/request.ts';
import { whileBusy, whileShut } from '../ui/busy.ts';
import { byId, input } from '../ui/by-id.ts';
import { localDay, localTime } from '../ui/dates.ts';
import { markInvalid } from '../ui/field-error.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { isInDoubt } from '../ui/unanswered.ts';
import { holdPageWhile } from '../ui/unsent.ts';
import { sendSafetyReport } from './requests.ts';

/** A report is called submitted, and leaves the form, only when the backend has it. */

const form = byId<HTMLFormElement>('report');
const messages = messageBoxes({ submitted: byId('submitted'), failed: byId('failed') });
const typed = (id: string) => input(id).value;
const isBegun = () => typed('description') !== '';

/** What the form itself has put there. The page may have been open since yesterday when somebody begins a report. */
let offeredTime = '';
let hasEntries = false;

function offerPresentTime() {
  if (hasEntries || typed('incidentDate') !== offeredTime) return;
  const now = new Date();
  offeredTime = input('incidentDate').value = `${localDay(now)}T${localTime(now)}`;
}

function beginAnew() {
  offeredTime = input('incidentDate').value = '';
  hasEntries = false;
  offerPresentTime();
}

async function submitSafetyReport() {
  messages.hide();
  offerPresentTime();
  const missing = ['incidentType', 'incidentDate', 'location', 'description'].find((id) => !typed(id));
  if (missing) return markInvalid(input(missing), 'Please fill in all required fields marked with *');
  const report = {
    type: typed('incidentType'),
    date: typed('incidentDate'),
    location: typed('location'),
    description: typed('description'),
    actionsTaken: typed('actionsTaken'),
    witnesses: typed('witnesses'),
    injured: typed('injured'),
    submittedAt: new Date().toISOString(),
  };
  try {
    await whileShut(form, () => sendSafetyReport(report));
    form.reset();
    beginAnew();
    messages.show('submitted', 'Safety report submitted successfully! Thank you for keeping our site safe.', 5000);
  } catch (error) {
    const verdict = isInDoubt(error) ? '' : 'Not sent. ';
    messages.show(
      'failed',
      `${verdict}${reasonOf(error)} Your report is still in the form. If it cannot wait, tell your supervisor.`,
    );
  }
}

holdPageWhile(isBegun);
byId('submit').addEventListener('click', () => whileBusy(byId('submit'), 'Sending…', submitSafetyReport));
form.addEventListener('input', () => {
  offerPresentTime();
  hasEntries = true;
});
offerPresentTime();
// Only now has the browser put back what stood here when it let the page go. A report that was begun keeps its time.
addEventListener('pageshow', () => hasEntries || isBegun() || beginAnew());
