import { signIn, type SignedIn } from '../runtime/hosted.ts';
import { signInWithGoogle } from '../runtime/hosted-popup.ts';
import { isDervoUser } from '../runtime/me.ts';
import { beginSession, noteUser } from '../runtime/owner.ts';
import { apiFetch, reasonOf } from '../runtime/request.ts';
import { homeScreenOf, normalizeRole, roleRoutes } from '../runtime/roles.ts';
import { readUserDocument, writeUserDocument } from '../runtime/user-document.ts';
import { byId } from '../ui/by-id.ts';
import { tell } from '../ui/dialogs.ts';
import { isAllowedDirector } from './destination.ts';
import { type SignInReply } from './records.ts';
import { signInRefusal } from '../runtime/sign-in-refusals.ts';

/** Sign-in for pages that bring a form of their own and load `/js/login.js`. The common page is `/login`. */

interface KnownUser {
  email?: string;
  role?: string;
}

export function wireOlderSignIn() {
  const message = byId('loginMsg');
  byId<HTMLFormElement>('loginForm').addEventListener('submit', async (event) => {
    event.preventDefault();
    const email = byId<HTMLInputElement>('loginEmail').value.trim();
    const password = byId<HTMLInputElement>('loginPassword').value;
    if (!email || !password) return void (message.textContent = 'Please enter both email and password.');
    message.textContent = 'Checking credentials...';
    try {
      await enter(await signIn(email, password));
    } catch (error) {
      message.textContent = signInRefusal(error) || (error as Error).message || 'Login failed.';
    }
  });

  document.getElementById('googleSignIn')?.addEventListener('click', async () => {
    try {
      const user = await signInWithGoogle();
      await keepDocument(user);
      await enter(user);
    } catch (error) {
      await tell(`Google Sign-In failed: ${reasonOf(error)}`);
    }
  });
}

async function keepDocument({ uid, email, name }: SignedIn & { name: string }) {
  if (await readUserDocument(uid)) return;
  await writeUserDocument(uid, { email, name, role: 'operative', createdAt: new Date().toISOString() });
}

async function enter(account: SignedIn) {
  redirectAfterLogin(await ensureBackendUser(account), account.email);
}

async function ensureBackendUser({ token, email: hostedEmail }: SignedIn): Promise<KnownUser> {
  beginSession(hostedEmail, token);
  const me = await apiFetch<SignInReply>('/api/users/me', { token });
  if (me.ok && me.data.ok) return me.data.user ?? {};

  const director = await apiFetch<SignInReply>('/api/director/me', { token });
  const email = director.data?.user?.email || director.data?.email || '';
  if (director.ok && director.data.ok && isAllowedDirector(email)) return { ...director.data.user, email };

  location.assign('/choose-company');
  throw new Error('Redirecting to company picker…');
}

function redirectAfterLogin(user: KnownUser, hostedEmail: string) {
  const role = normalizeRole(user.role || 'operative');
  const email = (user.email || hostedEmail).trim().toLowerCase();
  noteUser({ role });
  if (email) beginSession(email);
  const isOfTenant = isDervoUser(email, '') && role !== 'director';
  location.assign(isOfTenant ? roleRoutes.subcontractor : homeScreenOf(role));
}
