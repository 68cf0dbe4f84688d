import { type MeRecord } from '../runtime/me.ts';
import { sameSitePath } from '../runtime/next.ts';
import { ApiError, type ApiOptions, apiFetch, mayHaveArrived, refusalText } from '../runtime/request.ts';
import { sessionKeys } from '../runtime/session.ts';
import { readStored } from '../runtime/stored.ts';
import { asRecord, asText, safeArray } from '../runtime/text.ts';
import { whileBusy, whileShut } from '../ui/busy.ts';
import { byId, write } from '../ui/by-id.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { setupSignatureCanvas } from '../ui/signature-pad.ts';
import { pause } from '../ui/timing.ts';
import { type SignableDocType, signableDocuments, type SignatureInboxItem, signOffReturn } from './records.ts';
import { signersAt } from './requests.ts';
import { checkSignature, type Fault, type FieldName } from './signature.ts';
import { signerFields } from './signer-fields.ts';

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
const patienceForNames = 4000;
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

async function learnUser() {
  const { ok, data } = await request('/api/users/me');
  if (ok) signer.fillFromUser((data as MeRecord).user ?? {});
}

/** A register that opened this page lists who is asked to sign. */
async function learnSigners() {
  const path = signersAt();
  if (!path) return;
  const { data } = await request(path);
  const asked = safeArray(asRecord(data).signatures).map(asRecord);
  signer.know(asked.map((person) => ({ number: asText(person.operative_id), name: asText(person.operative_name) })));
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

/** Where an older app signed the user in, the token is under a name of its own. */
const olderTokenKey = 'FIREBASE_ID_TOKEN';

function request(path: string, options?: ApiOptions) {
  const isUnderUsualName = readStored(sessionKeys.token) || readStored(sessionKeys.token, 'sessionStorage');
  const olderToken = readStored(olderTokenKey) || readStored(olderTokenKey, 'sessionStorage');
  const token = isUnderUsualName || !olderToken ? undefined : olderToken;
  return apiFetch(path, { ...options, token, credentials: 'include' });
}

async function submit() {
  await Promise.race([peopleKnown, pause(patienceForNames)]);
  signer.findNumber();
  const entered = Object.fromEntries(Object.entries(fields).map(([name, { value }]) => [name, value.trim()]));
  const checked = checkSignature(entered as Record<FieldName, string>, !pad.isEmpty());
  // Whoever is refused, or gets no answer, may give up and hand the device to the next person.
  if (entered.operative_name) pad.keepFor(fields.operative_name, byId('signForm'));
  if ('fault' in checked) return showFault(withReason(checked), checked.at);

  const signature = { ...checked.document, signature: pad.toDataURL() };
  const refusal = await whileShut(byId('signForm'), () => send(signature));
  if (refusal) return showFault(`Could not submit signature: ${refusal}`);

  clearMarks();
  pad.clear();
  signer.emptyForNext();
  messages.show('success', 'Signature submitted successfully.', successTime);
  byId('successMessage').scrollIntoView({ block: 'nearest' });
  // The browser's way back must not lead to a form that has done its work.
  if (returnTo) setTimeout(() => location.replace(signOffReturn(returnTo, checked.document)), pauseBeforeReturn);
}

function withReason({ fault, at }: Fault) {
  const name = fields.operative_name.value.trim();
  const isUnknown = at === 'operative_id' && !fields.operative_id.value.trim() && name && !signer.isListed(name);
  return isUnknown ? `${fault} Nobody is listed here as ${name}.` : fault;
}

/** Why the signature was not taken, or nothing. */
async function send(signature: object): Promise<string | undefined> {
  try {
    const { ok, status, data } = await request('/api/sign/sign', { method: 'POST', body: signature, isDecision: true });
    if (ok) return undefined;
    throw new ApiError(refusalText(data, status, { errorFields: ['error', 'message'] }), status, data);
  } catch (error) {
    if (mayHaveArrived(error)) signer.remember();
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
const signer = signerFields(fields.operative_id, fields.operative_name);
nameDocument();
byId('signForm').addEventListener('input', nameDocument);
learnTitles().catch(() => {
  // The document can be signed by its number.
});
// What does not come is typed.
const peopleKnown = Promise.allSettled([learnUser(), learnSigners()]);
byId('clearButton').addEventListener('click', pad.clear);
byId('signForm').addEventListener('submit', (event) => {
  event.preventDefault();
  void whileBusy(byId<HTMLButtonElement>('submitButton'), 'Submitting…', submit);
});
