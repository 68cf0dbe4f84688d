import { type AskedByUser, found, isStaff, refuse } from '../../area.ts';
import { users } from '../../people.ts';
import { kind } from '../../store.ts';

/** A signature from one of the older pages. They name their document in free words, so no register learns of it. */
export interface OlderSignature {
  operative_id: number;
  name: string;
  document: string;
  signature: string;
  signed_at: string;
}

export const olderSignatures = kind<OlderSignature>('older_signatures');

/** Operatives sign for themselves. On a site without phones the office enters what was signed beside it. */
export function signerOf({ store, company, user }: AskedByUser, operativeId: number | string) {
  const isOffice = isStaff(user);
  if (!isOffice && Number(operativeId) !== user.id) throw refuse(403, 'You can only sign for yourself');
  return found(users(store, company).get(operativeId), 'Operative');
}

export function checkDrawing(signature: unknown) {
  if (!/^data:image\/png;base64,[\w+/]{100,}/.test(String(signature))) throw refuse(400, 'The signature is missing');
}
