import { input, typed } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { fmtIso } from '../../ui/dates.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { starterRams } from '../suggestions.ts';
import { findJob, follow, updateJob, whenChanged } from './job.ts';

/** The two tabs of typed text: the job sheet and the RAMS. */

for (const field of ['client', 'locationText', 'priority', 'status', 'orderText'] as const) {
  follow('Job Sheet', field, (job) => job[field]);
}
follow('RAMS', 'ramsText', ({ pack }) => pack.rams.text);
follow('RAMS', 'ramsSigner', ({ pack }) => pack.rams.signedBy);
whenChanged(({ pack: { rams } }) => {
  input('ramsStatus').value = rams.signedBy
    ? `Signed by ${rams.signedBy} at ${fmtIso(rams.signedAt)}`
    : 'Not signed yet';
});

export function saveSheet() {
  const sheet = {
    client: typed('client'),
    locationText: typed('locationText'),
    priority: input('priority').value,
    status: input('status').value,
    orderText: input('orderText').value,
  };
  updateJob((job) => Object.assign(job, sheet), 'Saved.');
}

export const geoHint = () =>
  tell('Geo tagging: Photos tab will store GPS+time if the operative allows location permission.');

/** A signature stands for the text that the signer saw, and for no other. */
export async function saveRAMS() {
  const text = input('ramsText').value;
  const rams = findJob()?.pack.rams;
  if (!rams) return;
  if (rams.signedBy && text !== rams.text) {
    const question = `${rams.signedBy} signed the earlier text. Saving this one removes that signature, and the RAMS must be signed again.`;
    if (!(await askYesNo(question, { about: 'RAMS', verb: 'Save and remove signature', isDestructive: true }))) return;
  }
  updateJob(({ pack }) => {
    if (text !== pack.rams.text) pack.rams = { text, signedBy: '', signedAt: '' };
  }, 'Saved.');
}

/** The name of whoever signed the earlier text still stands in its field. */
export async function signRAMS() {
  const signedBy = typed('ramsSigner');
  if (!signedBy) return markInvalid(input('ramsSigner'), 'Enter signer name.');
  const text = input('ramsText').value;
  const earlier = findJob()?.pack.rams;
  if (earlier?.signedBy === signedBy && earlier.text !== text) {
    const question = `The text has changed since ${signedBy} signed it. Does ${signedBy} sign this text too?`;
    if (!(await askYesNo(question, { about: 'RAMS', verb: 'Sign' }))) return;
  }
  const rams = { text, signedBy, signedAt: new Date().toISOString() };
  updateJob(({ pack }) => (pack.rams = rams), 'RAMS signed.');
}

export function autoRams() {
  const job = findJob();
  if (job) input('ramsText').value = starterRams(job);
}
