import { type MeRecord } from '../runtime/me.ts';
import { sameSitePath } from '../runtime/next.ts';
import { type ApiOptions, apiFetch, refusalText } from '../runtime/request.ts';
import { sessionKeys } from '../runtime/session.ts';
import { readStored } from '../runtime/stored.ts';
import { asRecord, asText, firstText, safeArray } from '../runtime/text.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, write } from '../ui/by-id.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { setupSignatureCanvas } from '../ui/signature-pad.ts';
import { type SignableDocType, signableDocuments, type SignatureInboxItem, signOffReturn } from './records.ts';
import { checkSignature, type FieldName } from './signature.ts';

/** The page on which an operative signs a document that a site has given out. */

const fields = {
  doc_type: byId<HTMLSelectElement>('docType'),
  doc_id: byId<HTMLInputElement>('docId'),
  version: byId<HTMLInputElement>('version'),
  operative_id: byId<HTMLInputElement>('operativeId'),
  operative_name: byId<HTMLInputElement>('operativeName'),
} satisfies Record<FieldName, HTMLElement>;
const canvas = byId<HTMLCanvasElement>('signatureCanvas');
const pad = setupSignatureCanvas(canvas);
const messages = messageBoxes({ success: byId('successMessage'), error: byId('errorMessage') });

const successTime = 3000;
const pauseBeforeReturn = 650;

const query = Object.fromEntries(new URLSearchParams(location.search));
const returnTo = sameSitePath(query.return_to);

function fillFromLink() {
  for (const [name, field] of Object.entries(fields)) {
    const value = query[name];
    if (value) field.value = name === 'doc_type' ? value.toUpperCase() : value;
  }
  if (!returnTo) return;
  const back = byId<HTMLAnchorElement>('backLink');
  back.href = returnTo;
  back.textContent = 'Back';
}

/** What the link names and what somebody has typed stays. Managers also open this page for others to sign. */
async function fillFromUser() {
  const { ok, data } = await request('/api/users/me');
  if (!ok) return;
  const { operative_id, id, contact_name, email } = (data as MeRecord).user ?? {};
  const ownNumber = firstText(operative_id, id);
  fillIfEmpty('operative_id', ownNumber);
  if (fields.operative_id.value.trim() !== ownNumber) return;
  fillIfEmpty('operative_name', firstText(contact_name, email));
  keepNameWithNumber();
}

/** Whose number stands in the form, as far as the page knows. */
let knownName = '';
const keepNameWithNumber = () => void (knownName = fields.operative_name.value);

/** Nobody signs under the name of whoever had the form before. */
function forgetNameOfOther() {
  if (fields.operative_name.value === knownName) fields.operative_name.value = '';
}

let waiting: SignatureInboxItem[] = [];

/** Title and site come from the operative's inbox, never from the link: anybody can write a link. */
async function learnTitles() {
  const { data } = await request('/api/operative/signatures/inbox?filter=outstanding');
  waiting = safeArray<SignatureInboxItem>(asRecord(data).items).filter(Boolean);
  nameDocument();
}

function nameDocument() {
  const [type, id, version] = [fields.doc_type, fields.doc_id, fields.version].map(({ value }) => value.trim());
  const known = waiting.find(
    (item) =>
      asText(item.doc_type).toUpperCase() === type &&
      asText(item.doc_id) === id &&
      asText(item.version ?? 1) === (version || '1'),
  );
  const kind = signableDocuments[type as SignableDocType] ?? 'Document';
  write('documentTitle', known?.title || (id ? `${kind} ${id}` : 'No document chosen'));
  write('documentSite', known ? known.site_name || kind : 'Check the number before you sign.');
}

function fillIfEmpty(name: FieldName, value: unknown) {
  if (!fields[name].value.trim()) fields[name].value = String(value ?? '');
}

/** Where an older app signed the user in, the token is under a name of its own. */
const olderTokenKey = 'FIREBASE_ID_TOKEN';

function request(path: string, options?: ApiOptions) {
  const isUnderUsualName = readStored(sessionKeys.token) || readStored(sessionKeys.token, 'sessionStorage');
  const olderToken = readStored(olderTokenKey) || readStored(olderTokenKey, 'sessionStorage');
  const token = isUnderUsualName || !olderToken ? undefined : olderToken;
  return apiFetch(path, { ...options, token, credentials: 'include' });
}

async function submit() {
  const entered = Object.fromEntries(Object.entries(fields).map(([name, { value }]) => [name, value.trim()]));
  const checked = checkSignature(entered as Record<FieldName, string>, !pad.isEmpty());
  if ('fault' in checked) return showFault(checked.fault, checked.at);

  // Without an answer it may not have arrived, and the next person is handed the phone.
  pad.keepFor(fields.operative_name, byId('signForm'));
  const signature = { ...checked.document, signature: pad.toDataURL() };
  const refusal = await send(signature);
  if (refusal) return showFault(`Could not submit signature: ${refusal}`);

  clearMarks();
  pad.clear();
  keepNameWithNumber();
  messages.show('success', 'Signature submitted successfully.', successTime);
  byId('successMessage').scrollIntoView({ block: 'nearest' });
  // The browser's way back must not lead to a form that has done its work.
  if (returnTo) setTimeout(() => location.replace(signOffReturn(returnTo, checked.document)), pauseBeforeReturn);
}

/** Why the signature was not taken, or nothing. */
async function send(signature: object): Promise<string | undefined> {
  try {
    const { ok, status, data } = await request('/api/sign/sign', { method: 'POST', body: signature, isDecision: true });
    return ok ? undefined : refusalText(data, status, { errorFields: ['error', 'message'] });
  } catch (error) {
    return (error as Error).message || 'network error';
  }
}

function showFault(text: string, at?: FieldName | 'signature') {
  clearMarks();
  messages.show('error', text);
  byId('errorMessage').scrollIntoView({ block: 'nearest' });
  if (!at || at === 'signature') return;
  fields[at].setAttribute('aria-invalid', 'true');
  fields[at].setAttribute('aria-describedby', 'errorMessage');
  fields[at].closest('details')?.setAttribute('open', '');
  fields[at].focus();
}

function clearMarks() {
  for (const field of Object.values(fields)) {
    field.removeAttribute('aria-invalid');
    field.removeAttribute('aria-describedby');
  }
}

fillFromLink();
nameDocument();
byId('signForm').addEventListener('input', nameDocument);
fields.operative_id.addEventListener('input', forgetNameOfOther);
learnTitles().catch(() => {
  // The document can be signed by its number.
});
fillFromUser().catch(() => {
  // The operative types the two fields.
});
byId('clearButton').addEventListener('click', pad.clear);
byId('signForm').addEventListener('submit', (event) => {
  event.preventDefault();
  void whileBusy(byId<HTMLButtonElement>('submitButton'), 'Submitting…', submit);
});
