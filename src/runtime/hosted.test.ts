import { setLogLevel } from 'firebase/app';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Backend, openBackend } from '../../local/backend.ts';
import { accountByEmail, accounts, addAccount } from '../../local/people.ts';
import { serveTogether } from '../../local/serve.ts';
import { createAccount, endHostedSignIn, freshIdToken, sendResetEmail, signIn } from './hosted.ts';
import { readUserDocument, writeUserDocument } from './user-document.ts';

/** The hosted service's own client library against its stand-in. */

let backend: Backend;
let close: () => void;

beforeAll(async () => {
  setLogLevel('silent');
  backend = await openBackend({ quiet: true });
  const { address, server } = await serveTogether(backend, '.', 0);
  vi.stubGlobal('window', { location: new URL(address), BRONTAVEL_API: address });
  close = () => {
    server.close();
    backend.close();
  };
});
afterAll(() => close());

test('a new user has an account, a token and a document of their own', async () => {
  const { uid, token } = await createAccount('new@demo.example', 'sturdy boots');
  expect(token.split('.')).toHaveLength(3);
  expect(await readUserDocument(uid)).toBeUndefined();
  await writeUserDocument(uid, { role: 'operative', address: { town: 'Leeds', street: 'High Street' } });
  await writeUserDocument(uid, { address: { town: 'York' } });
  expect(await readUserDocument(uid)).toEqual({
    role: 'operative',
    address: { town: 'York', street: 'High Street' },
  });
  await expect(readUserDocument('somebody-else')).rejects.toMatchObject({ code: 'permission-denied' });

  expect(await freshIdToken()).not.toBe('');
  await endHostedSignIn();
  expect(await freshIdToken()).toBe('');
});

test('refusals carry the code that the sign-in page reads', async () => {
  const { store } = backend;
  addAccount(store, 'left@demo.example', 'sturdy boots');
  accounts(store).change(accountByEmail(store, 'left@demo.example')!.id, { disabled: true });
  addAccount(store, 'guessed@demo.example', 'sturdy boots');

  await expect(createAccount('left@demo.example', 'sturdy boots')).rejects.toMatchObject({
    code: 'auth/email-already-in-use',
  });
  await expect(signIn('left@demo.example', 'sturdy boots')).rejects.toMatchObject({ code: 'auth/user-disabled' });
  await expect(signIn('nobody@demo.example', 'any')).rejects.toMatchObject({ code: 'auth/invalid-credential' });
  for (let attempt = 0; attempt < 5; attempt++) {
    await expect(signIn('guessed@demo.example', 'wrong')).rejects.toMatchObject({ code: 'auth/invalid-credential' });
  }
  await expect(signIn('guessed@demo.example', 'sturdy boots')).rejects.toMatchObject({
    code: 'auth/too-many-requests',
  });
});

test('the link in the reset e-mail sets a new password, once', async () => {
  addAccount(backend.store, 'forgetful@demo.example', 'old password');
  await sendResetEmail('nobody@demo.example');
  await sendResetEmail('forgetful@demo.example');
  expect(backend.messages.map(({ to }) => to)).toEqual(['forgetful@demo.example']);
  const link = /http\S+/.exec(backend.messages[0]!.text)![0];

  const choose = (password: string) => fetch(link, { method: 'POST', body: new URLSearchParams({ password }) });
  expect((await choose('short')).status).toBe(400);
  expect((await choose('new password')).status).toBe(200);
  expect((await choose('another one')).status).toBe(410);
  expect((await signIn('forgetful@demo.example', 'new password')).email).toBe('forgetful@demo.example');
});
