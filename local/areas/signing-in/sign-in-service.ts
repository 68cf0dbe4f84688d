import { randomBytes } from 'node:crypto';
import { asText } from '../../../src/runtime/text.ts';
import { area, type Asked, forAnyone, refuse } from '../../area.ts';
import { type Account, accountByEmail, accounts, addAccount, sealPassword, tryPassword } from '../../people.ts';
import { platformKind, type Saved, type Store } from '../../store.ts';
import { issueToken, readToken } from '../../tokens.ts';

/**
 * Stands in for the hosted sign-in service: answers the requests of its client library, under the library's own
 * paths and with the service's own error words.
 */

const project = 'demo-brontavel';
const clientConfiguration = {
  apiKey: 'demo-key-for-local-use-only-000000000000',
  authDomain: '127.0.0.1',
  projectId: project,
  storageBucket: '',
  messagingSenderId: '',
  appId: '1:000000000000:web:users',
  measurementId: '',
};

const resetLinkLifetime = 3_600_000;
const shortestPassword = 6;

interface RefreshToken {
  uid: string;
  token: string;
}

interface ResetCode extends RefreshToken {
  expires: number;
}

const refreshTokens = platformKind<RefreshToken>('refresh-tokens');
const resetCodes = platformKind<ResetCode>('reset-codes');

const refuseAs = (word: string, code = 400, fields = {}) =>
  refuse(code, word, { error: { code, message: word, ...fields } });

function signedIn(store: Store, account: Account) {
  const { token } = refreshTokens(store).add({ uid: account.uid, token: randomBytes(24).toString('base64url') });
  return {
    localId: account.uid,
    email: account.email,
    idToken: issueToken(store, account),
    refreshToken: token,
    expiresIn: '3600',
  };
}

/** What the library keeps in the browser for somebody who has signed in: the name of the key, and its value. */
export function hostedSignInOf(store: Store, account: { uid: string; email: string }, tokenSeconds = 3600) {
  const { apiKey } = clientConfiguration;
  const { uid, email } = account;
  const { token } = refreshTokens(store).add({ uid, token: randomBytes(24).toString('base64url') });
  const stsTokenManager = {
    refreshToken: token,
    accessToken: issueToken(store, account, tokenSeconds),
    expirationTime: Date.now() + tokenSeconds * 1000,
  };
  const user = { uid, email, emailVerified: false, isAnonymous: false, providerData: [], stsTokenManager };
  return { key: `firebase:authUser:${apiKey}:users`, value: JSON.stringify({ ...user, apiKey, appName: 'users' }) };
}

function signUp({ store, body }: Asked) {
  const email = asText(body.email);
  if (!/^\S+@\S+\.\S+$/.test(email)) throw refuseAs('INVALID_EMAIL');
  if (String(body.password ?? '').length < shortestPassword) throw refuseAs('WEAK_PASSWORD');
  if (accountByEmail(store, email)) throw refuseAs('EMAIL_EXISTS');
  return signedIn(store, addAccount(store, email, String(body.password)));
}

function signInWithPassword({ store, body }: Asked) {
  const account = accountByEmail(store, String(body.email ?? ''));
  if (!account) throw refuseAs('INVALID_LOGIN_CREDENTIALS');

  const outcome = tryPassword(store, account, body.password);
  if (outcome === 'must wait') throw refuseAs('TOO_MANY_ATTEMPTS_TRY_LATER');
  if (outcome === 'wrong') throw refuseAs('INVALID_LOGIN_CREDENTIALS');
  if (account.disabled) throw refuseAs('USER_DISABLED');
  return signedIn(store, account);
}

function lookUp({ store, body }: Asked) {
  const account = usableAccount(store, readToken(store, String(body.idToken ?? ''))?.user_id);
  const providerUserInfo = [{ providerId: 'password', email: account.email, federatedId: account.email }];
  return { users: [{ localId: account.uid, email: account.email, emailVerified: true, providerUserInfo }] };
}

function usableAccount(store: Store, uid: string | undefined): Saved<Account> {
  const account = uid ? accounts(store).first({ uid }) : undefined;
  if (!account) throw refuseAs('USER_NOT_FOUND');
  if (account.disabled) throw refuseAs('USER_DISABLED');
  return account;
}

function renewToken({ store, body }: Asked) {
  const known = refreshTokens(store).first({ token: String(body.refresh_token ?? '') });
  if (!known) throw refuseAs('TOKEN_EXPIRED');
  const account = usableAccount(store, known.uid);
  const token = issueToken(store, account);
  return {
    access_token: token,
    id_token: token,
    refresh_token: known.token,
    expires_in: '3600',
    token_type: 'Bearer',
    user_id: account.uid,
    project_id: project,
  };
}

/** Never tells whether there is an account. */
export function sendResetLink({ store, body, origin, send }: Asked) {
  const account = accountByEmail(store, String(body.email ?? ''));
  if (account) {
    const code = randomBytes(24).toString('base64url');
    resetCodes(store).add({ uid: account.uid, token: code, expires: Date.now() + resetLinkLifetime });
    send(account.email, `Choose a new password: ${origin}/__/auth/action?mode=resetPassword&oobCode=${code}`);
  }
  return { email: body.email };
}

function resetPage({ store, query, body }: Asked) {
  const code = resetCodes(store).first({ token: String(query.get('oobCode') ?? '') });
  if (!code || code.expires < Date.now()) {
    return page('<h1>This link no longer works</h1><p><a href="/forgot-password">Ask for a new one</a></p>', 410);
  }
  const password = body.password;
  if (typeof password !== 'string') return page(passwordForm());
  if (password.length < shortestPassword) {
    return page(passwordForm(`Use at least ${shortestPassword} characters.`), 400);
  }

  const account = usableAccount(store, code.uid);
  accounts(store).change(account.id, { password: sealPassword(password), failed_tries: 0 });
  for (const reset of resetCodes(store).all({ uid: code.uid })) resetCodes(store).remove(reset.id);
  for (const device of refreshTokens(store).all({ uid: code.uid })) refreshTokens(store).remove(device.id);
  return page('<h1>Your password is changed</h1><p><a href="/login">Sign in</a></p>');
}

const passwordForm = (problem = '') => `<h1>Choose a new password</h1>
  <form method="post" class="bv-grid">
    ${problem && `<p class="bv-note bad" role="alert">${problem}</p>`}
    <label>
      New password
      <input class="bv-input" type="password" name="password" autocomplete="new-password" required autofocus>
    </label>
    <button class="bv-btn primary">Save password</button>
  </form>`;

const page = (content: string, status = 200) =>
  new Response(
    `<!doctype html><html lang="en-GB"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>New password</title><link rel="stylesheet" href="/ui-kit/ui.css">
<main class="bv-alone"><section class="bv-card bv-cardBody">${content}</section></main>`,
    { status, headers: { 'Content-Type': 'text/html; charset=utf-8' } },
  );

/** A user's own document, in the form in which the library sends and reads it. */
interface UserDocument {
  name: string;
  fields: Fields;
}
type Fields = Record<string, { stringValue?: string; mapValue?: { fields?: Fields } }>;

const userDocuments = platformKind<UserDocument>('user-documents');

export function textsOfDocument(store: Store, uid: string) {
  const { fields = {} } = userDocuments(store).first(({ name }) => name.endsWith(`/documents/users/${uid}`)) ?? {};
  return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, value.stringValue]));
}

/** Each user reads and writes the document `users/<uid>` and no other. */
function checkOwner({ store, request }: Asked, names: string[]) {
  const token = request.headers.get('Authorization')?.replace(/^bearer /i, '') ?? '';
  const uid = readToken(store, token)?.user_id;
  if (!uid || !names.every((name) => name.endsWith(`/documents/users/${uid}`))) {
    throw refuseAs('Missing or insufficient permissions.', 403, { status: 'PERMISSION_DENIED' });
  }
}

function readDocuments(asked: Asked) {
  const { store, body } = asked;
  checkOwner(asked, body.documents);
  const readTime = new Date().toISOString();
  return body.documents.map((name: string) => {
    const document = userDocuments(store).first({ name });
    if (!document) return { missing: name, readTime };
    return { found: { name, fields: document.fields, createTime: readTime, updateTime: readTime }, readTime };
  });
}

interface Write {
  update: UserDocument;
  /** Only these fields change; without them the document is replaced. */
  updateMask?: { fieldPaths?: string[] };
}

function writeDocuments(asked: Asked) {
  const { store, body } = asked;
  const writes: Write[] = body.writes ?? [];
  checkOwner(
    asked,
    writes.map(({ update }) => update?.name),
  );
  const updateTime = new Date().toISOString();
  for (const { update, updateMask } of writes) {
    const document = userDocuments(store).first({ name: update.name });
    const fields = updateMask ? merged(document?.fields ?? {}, update.fields, updateMask.fieldPaths) : update.fields;
    if (document) userDocuments(store).change(document.id, { fields });
    else userDocuments(store).add({ name: update.name, fields });
  }
  return { writeResults: writes.map(() => ({ updateTime })), commitTime: updateTime };
}

function merged(kept: Fields, sent: Fields = {}, paths: string[] = []): Fields {
  const result = { ...kept };
  for (const path of paths) {
    const [name = '', ...below] = path.split('.');
    const value = sent[name];
    if (!value) delete result[name];
    else if (below.length === 0) result[name] = value;
    else {
      const fields = merged(result[name]?.mapValue?.fields ?? {}, value.mapValue?.fields, [below.join('.')]);
      result[name] = { mapValue: { fields } };
    }
  }
  return result;
}

const accountsPath = '/identitytoolkit.googleapis.com/v1/accounts';
const documentsPath = '/v1/projects/:project/databases/:database/documents';

export default area({
  routes: {
    'GET /api/public/firebase-config': forAnyone(() => ({ config: clientConfiguration })),
    [`POST ${accountsPath}:signUp`]: forAnyone(signUp),
    [`POST ${accountsPath}:signInWithPassword`]: forAnyone(signInWithPassword),
    [`POST ${accountsPath}:lookup`]: forAnyone(lookUp),
    [`POST ${accountsPath}:sendOobCode`]: forAnyone(sendResetLink),
    'POST /securetoken.googleapis.com/v1/token': forAnyone(renewToken),
    'GET /__/auth/action': forAnyone(resetPage),
    'POST /__/auth/action': forAnyone(resetPage),
    [`POST ${documentsPath}:batchGet`]: forAnyone(readDocuments),
    [`POST ${documentsPath}:commit`]: forAnyone(writeDocuments),
  },
});
