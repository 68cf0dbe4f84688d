import { readStored, writeStored } from '../runtime/stored.ts';

/** The sign-off page's address names the document alone. A tab inherits from the one that opens it who is to sign there. */
const signersKey = 'bv_signersAt';
export const noteSignersAt = (path: string) => writeStored(signersKey, path, 'sessionStorage');
export const signersAt = () => readStored(signersKey, 'sessionStorage');
