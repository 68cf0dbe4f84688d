import type { Delivery } from '../../../src/people/records.ts';
import type { Asked } from '../../area.ts';

/** So that a failed delivery can be tried out, addresses that end in ".invalid" bounce. */
export function byEmail({ send }: Asked, address: string, text: string): Delivery {
  if (address.endsWith('.invalid')) return { ok: false, error: `No mailbox was found for ${address}` };
  send(address, text);
  return { ok: true };
}

export const isMobile = (mobile = '') => mobile.replace(/\D/g, '').length >= 10;

export function bySms({ send }: Asked, mobile: string | undefined, text: string): Delivery {
  if (!mobile || !isMobile(mobile)) return { ok: false, error: 'No usable mobile number' };
  send(mobile, text);
  return { ok: true };
}
