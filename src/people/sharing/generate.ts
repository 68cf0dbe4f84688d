/*
 * Makes a share code for an operative and offers to copy it or send it by e-mail or text message.
 * The latest code is kept in `code`, which `show` sets and the actions read. The result and its
 * placeholder swap places, and editing the operative's number hides the result again.
 */
import { ApiError, reasonOf } from '../../runtime/request.ts';
import { sessionKeys } from '../../runtime/session.ts';
import { readStored } from '../../runtime/stored.ts';
import { wireActions } from '../../ui/actions.ts';
import { askForm } from '../../ui/ask-form.ts';
import { whileShut } from '../../ui/busy.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { copyText } from '../../ui/clipboard.ts';
import { tell } from '../../ui/dialogs.ts';
import { qrCode } from '../../ui/qr-code.ts';
import { onSubmit } from '../forms.ts';
import { generateCode, sendCode, type ShareCode } from './requests.ts';

let code = '';

async function generate(form: HTMLFormElement) {
  if (!typed('operativeId')) return tell('Enter operative id');
  // Only leading digits count: `12ab` gives 12, while `ab` matches nothing and sends null as the
  // id.
  const digits = /^\d+/.exec(typed('operativeId'));
  try {
    // An empty, unreadable or zero number of days becomes 7.
    const days = Number.parseInt(typed('days')) || 7;
    await show(await whileShut(form, () => generateCode(digits && Number(digits[0]), days)));
  } catch (error) {
    const reason = reasonOf(error);
    // `Generate failed` is the fallback text for a refusal without a reason; leaving it out here
    // keeps the dialog from saying it twice.
    const isExplained = error instanceof ApiError && error.status >= 400 && reason !== 'Generate failed';
    await tell(isExplained ? `Error: Generate failed\n\n${reason}` : `Error: ${reason}`);
  }
}

async function show(share: ShareCode) {
  code = share.code;
  write('code', code);
  write('expiry', `Expires: ${share.expires_at ?? '—'}`);
  // Shown before the picture is awaited, so the code can be used while the picture is being made.
  showResult(true);
  const link = `${location.origin}/redeem-share?code=${encodeURIComponent(code)}`;
  // The code can be read out or sent without its picture.
  byId('qrCode').replaceChildren(await qrCode(link, 'QR code of the redeem link').catch(() => ''));
}

function showResult(isThere: boolean) {
  byId('result').hidden = !isThere;
  byId('noCode').hidden = isThere;
}

async function send(title: string, label: string, type: 'email' | 'tel') {
  const answers = await askForm({
    title,
    verb: 'Send',
    fields: [{ name: 'to', label, type, required: 'Enter where the code should go.' }],
    // `code` is read when the form is sent, and the field's type decides whether the backend gets
    // `email` or `phone`.
    send: ({ to }) => sendCode(code, type === 'email' ? { email: to } : { phone: to }),
  });
  if (answers) await tell('Sent (if configured)');
}

// Operatives do not know their number, and may share their own records only.
if (readStored(sessionKeys.role) === 'operative') input('operativeId').value ||= readStored(sessionKeys.id);
onSubmit('shareForm', 'Generating…', generate);
// A code opens the records of the operative whom it was made for, whatever number stands above it.
input('operativeId').addEventListener('input', () => showResult(false));
wireActions(byId('result'), {
  copy: { run: () => copyText(code, 'Copy this code:') },
  email: { run: () => send('Send via Email', 'Email to send to', 'email') },
  sms: { run: () => send('Send via SMS', 'Phone number to send to (E.164)', 'tel') },
});
