import { createHmac, timingSafeEqual } from 'node:crypto';
import { randomHex } from './random.ts';
import { platformKind, type Store } from './store.ts';

/** Identity tokens, signed with a key that the store keeps: they outlive a restart of the backend. */

export interface TokenClaims {
  user_id: string;
  email: string;
  /** Seconds since the epoch. */
  iat: number;
  exp: number;
}

const lifetime = 3600;
const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');

const signingKeys = platformKind<{ key: string }>('signing-keys');

function signingKey(store: Store) {
  const keys = signingKeys(store);
  return (keys.all()[0] ?? keys.add({ key: randomHex(32) })).key;
}

const signatureOf = (store: Store, text: string) =>
  createHmac('sha256', signingKey(store)).update(text).digest('base64url');

export function issueToken(store: Store, account: { uid: string; email: string }, seconds = lifetime): string {
  const now = Math.floor(Date.now() / 1000);
  const claims = { sub: account.uid, user_id: account.uid, email: account.email, iat: now, exp: now + seconds };
  const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
  return `${content}.${signatureOf(store, content)}`;
}

/** The claims of a token that this backend has issued, expired or not; undefined for any other text. */
export function readToken(store: Store, token: string): TokenClaims | undefined {
  const [head, claims, signature] = token.split('.');
  if (!head || !claims || !signature) return undefined;
  const expected = Buffer.from(signatureOf(store, `${head}.${claims}`));
  const given = Buffer.from(signature);
  if (expected.length !== given.length || !timingSafeEqual(expected, given)) return undefined;
  return JSON.parse(Buffer.from(claims, 'base64url').toString());
}
