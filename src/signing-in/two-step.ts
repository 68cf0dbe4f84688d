import { normalizeSafeNextPath, parseNextFromQuery } from '../runtime/next.ts';
import { noteUser } from '../runtime/owner.ts';
import { apiFetch } from '../runtime/request.ts';
import { sessionKeys } from '../runtime/session.ts';
import { readStored } from '../runtime/stored.ts';
import { byId } from '../ui/by-id.ts';
import { whileBusy } from '../ui/busy.ts';
import { messageBoxes } from '../ui/message-boxes.ts';
import { whenSubmitted } from '../ui/submit.ts';
import { afterSecondStep } from './destination.ts';
import { leaveFor } from '../ui/leave.ts';
import { type SignInReply } from './records.ts';

const codeLength = 6;
const pauseBeforeResend = 60_000;

const email = readStored(sessionKeys.email);
const next = normalizeSafeNextPath(parseNextFromQuery());

const boxes = messageBoxes({ error: byId('errorMessage'), success: byId('successMessage') });
const digits = Array.from({ length: codeLength }, (_, index) => byId<HTMLInputElement>(`code${index + 1}`));
const verifyButton = byId<HTMLButtonElement>('verifyBtn');
const resendButton = byId<HTMLButtonElement>('resendBtn');

const showError = (text: string) => boxes.show('error', text, 5000);
const enteredCode = () => digits.map(({ value }) => value).join('');

if (email) void sendCode();
else {
  byId('phoneDisplay').textContent = '';
  showError('Session expired. Redirecting to login...');
  void leaveFor('/login', 2000);
}

/** Undefined, after a message, when there was no readable answer. */
async function ask(path: string, body: object) {
  try {
    const reply = await apiFetch<SignInReply>(path, { method: 'POST', body });
    if (reply.data && !('raw' in reply.data)) return reply;
  } catch {
    // Told below, like an answer that is none.
  }
  showError('Network error. Please try again.');
  return undefined;
}

async function sendCode() {
  const reply = await ask('/api/2fa/send-code', { email });
  if (reply?.ok && reply.data.skip_2fa) return leaveFor(next.startsWith('/directors/') ? '/' : next || '/');
  if (reply?.ok) {
    byId('phoneDisplay').textContent = `Code sent to *******${reply.data.phone_masked || '****'}`;
    return startResendTimer();
  }
  byId('phoneDisplay').textContent = 'No code was sent.';
  if (reply) showError(reply.data.error || 'Failed to send code');
  resendButton.disabled = false;
}

function startResendTimer() {
  const end = Date.now() + pauseBeforeResend;
  resendButton.disabled = true;
  const timer = setInterval(() => {
    const seconds = Math.round((end - Date.now()) / 1000);
    byId('timerDisplay').textContent = seconds > 0 ? `Resend available in ${seconds}s` : '';
    if (seconds > 0) return;
    clearInterval(timer);
    resendButton.disabled = false;
  }, 1000);
}

resendButton.addEventListener('click', () => {
  clearDigits();
  byId('phoneDisplay').textContent = 'Sending code...';
  resendButton.disabled = true;
  void sendCode();
});

function clearDigits() {
  digits.forEach((box) => (box.value = ''));
  digits[0]!.focus();
}

let verification: ReturnType<typeof setTimeout> | undefined;

function fill(code: string) {
  [...code].slice(0, codeLength).forEach((digit, index) => (digits[index]!.value = digit));
  digits[Math.min(code.length, codeLength) - 1]?.focus();
  if (code.length >= codeLength) verifyAfter(0);
  else offerVerification();
}

function offerVerification() {
  clearTimeout(verification);
  verifyButton.disabled = verifyButton.ariaBusy === 'true' || enteredCode().length < codeLength;
}

/** One verification for each entry, however the last digit came. */
function verifyAfter(ms: number) {
  offerVerification();
  if (!verifyButton.disabled) verification = setTimeout(verify, ms);
}

digits.forEach((box, index) => {
  box.addEventListener('focus', () => box.select());
  box.addEventListener('input', () => {
    if (/\D/.test(box.value)) {
      box.value = '';
    } else if (box.value.length === codeLength) {
      // A phone offers the code from the text message and puts all of it into one box.
      return fill(box.value);
    } else if (box.value) {
      box.value = box.value.slice(-1);
      digits[index + 1]?.focus();
    }
    verifyAfter(500);
  });
  box.addEventListener('keydown', ({ key }) => {
    if (key === 'Backspace' && !box.value) digits[index - 1]?.focus();
  });
  box.addEventListener('paste', (event) => {
    event.preventDefault();
    fill((event.clipboardData?.getData('text') ?? '').replace(/\D/g, ''));
  });
});

whenSubmitted(byId<HTMLFormElement>('codeForm'), verify);

function verify() {
  clearTimeout(verification);
  void whileBusy(verifyButton, 'Verifying...', verifyCode);
}

async function verifyCode() {
  const code = enteredCode();
  if (code.length !== codeLength) return showError('Please enter all 6 digits');
  const reply = await ask('/api/2fa/verify', { email, code });
  if (!reply) return;
  if (!reply.ok) {
    showError(reply.data.error || 'Invalid code');
    return clearDigits();
  }
  boxes.show('success', '✓ Verified! Redirecting...');
  await leaveFor(keepUser(reply.data.user), 1000);
}

function keepUser(user: Record<string, unknown> = {}) {
  const role = String(user.role || readStored(sessionKeys.role));
  noteUser({ role, ...(user.id ? { id: String(user.id) } : {}) });
  return afterSecondStep({
    email,
    role,
    companyId: user.company_id ?? user.companyId ?? user.company_key ?? user.companyKey,
    needsOnboarding: readStored(sessionKeys.needsOnboarding) === '1',
    next,
  });
}
