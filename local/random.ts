import { randomBytes } from 'node:crypto';

/** A key, token or part of a name that nobody can guess. */
export const randomHex = (bytes: number) => randomBytes(bytes).toString('hex');
