import { getStoredToken } from '../../runtime/session.ts';
import { readStored } from '../../runtime/stored.ts';
import { input } from '../../ui/by-id.ts';
import type { Access } from '../requests.ts';

/** What stands in the page's fields. They are read when they are needed: the user may change them at any time. */

const typedInto = (id: string) => () => input(id).value.trim();

export const companyId = typedInto('companyId');
export const operativeEmail = typedInto('operativeEmail');
/** Empty while the address is half typed: a session that began just then would be booked to nobody. */
export const namedOperative = () => (/@\S+\.\w{2}/.test(operativeEmail()) ? operativeEmail() : '');
export const siteReference = typedInto('sitePk');
export const ingestKey = typedInto('ingestKey');

export const isAutoToolDetectEnabled = () => input('autoToolDetect').checked;

export const linkIdentifiers = () => ({
  service: typedInto('serviceUuid')(),
  notify: typedInto('notifyUuid')(),
  write: typedInto('writeUuid')(),
});

/** A key under which some app shells leave the token. */
const shellToken = () => (getStoredToken() ? '' : readStored('FIREBASE_ID_TOKEN'));

export const hasCredentials = () => Boolean(ingestKey() || getStoredToken() || shellToken());

/** Where the page's requests go, and as whom. */
export function access(): Access {
  const base = typedInto('backendBaseUrl')();
  const key = ingestKey();
  return {
    base: base.toLowerCase() === 'auto' ? '' : base,
    token: shellToken(),
    keyHeaders: key ? { 'X-Ingest-Key': key, 'X-Brontavel-Ingest-Key': key } : {},
  };
}
