import { createHmac, randomBytes } from 'node:crypto';

/** One-time codes as authenticator apps make them from a shared secret, a new one every 30 seconds. */

const alphabet = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';
const stepSeconds = 30;

export const newSecret = () => Array.from(randomBytes(32), (byte) => alphabet[byte % 32]).join('');

function bytesOf(secret: string) {
  const bits = [...secret].map((letter) => alphabet.indexOf(letter).toString(2).padStart(5, '0')).join('');
  return Buffer.from((bits.match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2)));
}

export function codeAt(secret: string, time = Date.now()) {
  const step = Buffer.alloc(8);
  step.writeBigUInt64BE(BigInt(Math.floor(time / 1000 / stepSeconds)));
  const hash = createHmac('sha1', bytesOf(secret)).update(step).digest();
  const start = hash[19]! & 15;
  return String((hash.readUInt32BE(start) & 0x7fffffff) % 1_000_000).padStart(6, '0');
}

/** Clocks differ: the codes just before and after count too. */
export const isCode = (secret: string, code: string) =>
  [-1, 0, 1].some((steps) => codeAt(secret, Date.now() + steps * stepSeconds * 1000) === code);
