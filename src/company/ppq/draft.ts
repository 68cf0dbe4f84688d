import { readStored, removeStored, writeStored } from '../../runtime/stored.ts';
import { asRecord } from '../../runtime/text.ts';
import { byId, write } from '../../ui/by-id.ts';
import { fmtIso } from '../../ui/dates.ts';
import { clearInvalid } from '../../ui/field-error.ts';
import type { SignaturePad } from '../../ui/signature-pad.ts';
import { confidentialAnswers } from '../records.ts';
import { fields, isFilled, showBad, showOk, updateProgress } from './form.ts';

/**
 * The draft on this device. An hour's answers must outlive whoever opens the page again and starts typing:
 * until a draft has been resumed, what is blank on the page keeps its answer in the draft.
 */

interface Draft {
  ts: string;
  invite: string;
  fields: Record<string, unknown>;
  signature: string | null;
}

const PPQ_SAVE_KEY = 'brontavel_ppq_draft_v1';
const autosaveInterval = 20_000;

const keptFields = fields.filter(({ name }) => !confidentialAnswers.includes(name));

function readDraft(): Draft | undefined {
  try {
    const draft: Draft = JSON.parse(readStored(PPQ_SAVE_KEY));
    return { ...draft, fields: asRecord(draft.fields) };
  } catch {
    return undefined;
  }
}

function answerOf({ type, checked, files, value }: HTMLInputElement) {
  if (type === 'file') return [...(files ?? [])].map(({ name }) => name);
  return type === 'checkbox' ? checked : value;
}

export function setupDraft(pad: SignaturePad, invite: string, showRestoredSignature: () => void) {
  const editedHere = new Set<string>();
  const waiting = readDraft();
  let isResumed = false;
  let hasUnsavedEdits = false;
  let isSubmitted = false;
  // The day beside a signature is that of the signature.
  const isSignedHere = (name: string) => name === 'signature_date' && !pad.isEmpty();
  const isAnsweredHere = (field: HTMLInputElement) =>
    isFilled(field) && (editedHere.has(field.name) || isSignedHere(field.name));

  function save() {
    const [latest, offered] = isResumed ? [] : [readDraft(), waiting];
    // What was typed and wiped again falls back on the draft that waited, not on what was saved of it meanwhile.
    const earlier = (name: string) => (editedHere.has(name) ? offered : latest);
    const answer = (field: HTMLInputElement) =>
      (isAnsweredHere(field) ? undefined : earlier(field.name)?.fields[field.name]) ?? answerOf(field);
    const draft: Draft = {
      ts: new Date().toISOString(),
      invite,
      fields: Object.fromEntries(keptFields.map((field) => [field.name, answer(field)])),
      signature: pad.isEmpty() ? (earlier('signature')?.signature ?? null) : pad.toDataURL(),
    };
    hasUnsavedEdits = !writeStored(PPQ_SAVE_KEY, JSON.stringify(draft));
    write('autosave', hasUnsavedEdits ? 'Autosave: failed' : 'Autosave: saved');
    byId('autosave').classList.toggle('bad', hasUnsavedEdits);
    return !hasUnsavedEdits;
  }

  async function resume() {
    if (!readStored(PPQ_SAVE_KEY)) return showBad('No saved draft found on this device.');
    const draft = readDraft();
    if (!draft) return showBad('Draft restore failed.');
    // What was typed before a waiting draft was thought of stays.
    const keepsTyped = waiting && !isResumed;
    const signature = keepsTyped && !pad.isEmpty() ? null : draft.signature;
    for (const field of keptFields) {
      if (field.type === 'file' || !(field.name in draft.fields) || (keepsTyped && isAnsweredHere(field))) continue;
      if (field.name === 'signature_date' && !signature) continue;
      if (field.type === 'checkbox') field.checked = draft.fields[field.name] === true;
      else field.value = String(draft.fields[field.name] ?? '');
      clearInvalid(field);
    }
    byId('draftOffer').hidden = true;
    updateProgress();
    showOk("Draft restored. Please re-check uploads (files can't be restored automatically).");
    if (signature && (await pad.restore(signature))) showRestoredSignature();
    isResumed = true;
  }

  const autosave = () => hasUnsavedEdits && !isSubmitted && save();
  setInterval(autosave, autosaveInterval);
  addEventListener('pagehide', autosave);
  document.addEventListener('visibilitychange', autosave);
  write('autosave', 'Autosave: on');

  byId('saveDraft').addEventListener('click', () =>
    save()
      ? showOk('Draft saved on this device.')
      : showBad('The draft could not be saved: this device has no room for it.'),
  );
  byId('resumeDraft').addEventListener('click', resume);
  byId('draftOffer').querySelector('button')!.addEventListener('click', resume);
  byId('draftOffer').hidden = !waiting;
  write('draftTime', fmtIso(waiting?.ts, 'earlier'));

  return {
    noteEdit(name: string) {
      editedHere.add(name);
      if (!hasUnsavedEdits && !isSubmitted) write('autosave', 'Autosave: on');
      hasUnsavedEdits = true;
    },
    end() {
      isSubmitted = isResumed = true;
      removeStored(PPQ_SAVE_KEY);
      byId('draftOffer').hidden = true;
      write('autosave', 'Autosave: off');
    },
  };
}
