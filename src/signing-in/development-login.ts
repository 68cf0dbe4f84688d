import { normalizeSafeNextPath, parseNextFromQuery } from '../runtime/next.ts';
import { beginSession } from '../runtime/owner.ts';
import { apiResponse } from '../runtime/request.ts';
import { sessionKeys } from '../runtime/session.ts';
import { settings } from '../runtime/settings.ts';
import { writeStored } from '../runtime/stored.ts';
import { byId } from '../ui/by-id.ts';
import { whileBusy } from '../ui/busy.ts';
import { whenSubmitted } from '../ui/submit.ts';

/** The session lives in a cookie of the page's own origin; no token is stored. */
export function wireDevelopmentLogin() {
  byId('unavailable').hidden = true;
  byId('offer').hidden = false;
  const form = byId<HTMLFormElement>('f');
  const problem = byId('err');
  const { role = '', home = '/' } = form.dataset;

  const open = async () => {
    const email = byId<HTMLInputElement>('email').value.trim() || settings.developmentEmail;
    const request = { method: 'POST', token: null, body: { email, role } };
    const response = await apiResponse('/api/auth/session-login', request);
    const text = await response.text();
    if (!response.ok) throw new Error(`Login failed (${response.status})\n${text}`);
    writeStored(sessionKeys.role, role);
    beginSession(email);
    location.assign(normalizeSafeNextPath(parseNextFromQuery()) || home);
  };
  whenSubmitted(form, () => {
    problem.hidden = true;
    void whileBusy(byId<HTMLButtonElement>('btn'), 'Signing in...', open).catch((error: Error) => {
      problem.textContent = error.message;
      problem.hidden = false;
    });
  });
}
