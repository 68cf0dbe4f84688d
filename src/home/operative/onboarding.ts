/*
 * Runs the setup form: finishSetup checks for a session token and a name, posts the name and
 * mobile number, notes the finished setup and moves on to the dashboard. An exit before that
 * leaves its message in the one alert box, which each new attempt clears first.
 */
import { noteUser } from '../../runtime/owner.ts';
import { apiFetch } from '../../runtime/request.ts';
import { normalizeRole } from '../../runtime/roles.ts';
import { getStoredToken, sessionKeys } from '../../runtime/session.ts';
import { logout } from '../../runtime/sign-out.ts';
import { readStored } from '../../runtime/stored.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { dropFormerEntries } from '../../ui/former-entries.ts';

/** The first-time setup of an operative's account. Until it is done, every guarded screen leads here. */

const home = '/operative/operative-dashboard';
/**
 * Milliseconds between the success message and the move to the dashboard.
 */
const timeToRead = 800;

const contactName = input('contactName');
const mobile = input('mobile');
const alertBox = byId('alert');

function showAlert(look: 'error' | 'success', message: string) {
  alertBox.className = `bv-note ${look === 'success' ? 'good' : 'bad'}`;
  alertBox.textContent = message;
  alertBox.hidden = false;
}

function clearAlert() {
  alertBox.hidden = true;
  alertBox.textContent = '';
}

function hydrateBanner() {
  const name = readStored(sessionKeys.name);
  // The first of these that is not empty is shown: name, e-mail, role, and at last the plain word.
  byId('whoAmI').textContent =
    name || readStored(sessionKeys.email) || normalizeRole(readStored(sessionKeys.role)) || 'operative';
  // Fills the field only while it is empty, so text already there is not overwritten.
  contactName.value ||= name;
}

function askToSignIn() {
  showAlert('error', 'Your session has expired. Please log in again.');
  location.assign('/login');
}

async function finishSetup() {
  clearAlert();
  if (!getStoredToken()) return askToSignIn();
  const name = contactName.value.trim();
  if (!name) {
    contactName.focus();
    return showAlert('error', 'Please enter your full name.');
  }
  try {
    const { ok, status, data } = await apiFetch<{ error?: string; message?: string }>(
      '/api/operative/onboarding/complete',
      {
        method: 'POST',
        body: { contact_name: name, mobile: mobile.value.trim() },
      },
    );
    // A token that was present can still be refused. This has to come before the general check
    // below, which would show only a failure message and not lead to the login.
    if (status === 401) return askToSignIn();
    if (!ok) {
      // Takes the first non-empty string, so an object in error is passed over in favour of
      // message. With neither, the status number is shown.
      const reason = [data?.error, data?.message].find((text) => text && typeof text === 'string');
      return showAlert('error', reason ?? `Failed to complete onboarding (HTTP ${status})`);
    }
  } catch {
    return showAlert('error', 'Network error. Please try again.');
  }
  // Comes before the redirect, because guarded screens lead back here while the setup counts as
  // undone.
  noteUser({ needsOnboarding: '0', name });
  showAlert('success', 'Setup complete. Redirecting to your dashboard…');
  // replace drops this page from the browser's history, so Back does not return to a finished
  // setup.
  setTimeout(() => location.replace(home), timeToRead);
}

// A phone's "Go" would finish the setup, which comes once, before the number was asked for.
contactName.addEventListener('keydown', (event) => {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  mobile.focus();
});
byId('onboardingForm').addEventListener('submit', (event) => {
  // Keeps the browser from submitting the form itself, which would load a new page and cut off the
  // request.
  event.preventDefault();
  void whileBusy(byId<HTMLButtonElement>('saveBtn'), 'Saving…', finishSetup);
});
byId('logoutBtn').addEventListener('click', logout);
hydrateBanner();
dropFormerEntries([contactName, mobile]);
