import { scryptSync, timingSafeEqual } from 'node:crypto';
import type { UserRole } from '../src/runtime/roles.ts';
import { randomHex } from './random.ts';
import { kind, platformKind, type Records, type Saved, type Store } from './store.ts';

/** Who can sign in. Users and companies are the two kinds of record that every area needs. */

export interface Company {
  company_id: string;
  company_name: string;
  /** What its owner gave on registering it. */
  registration?: { number: string; address: string; email: string; mobile: string; landline: string };
}

export interface User {
  /** Empty for an operative whom no company has taken on yet. */
  company_id: string;
  /** The hosted sign-in service's id of the account. Empty in the record that a company keeps of somebody who left. */
  uid: string;
  email: string;
  role: UserRole | '';
  contact_name: string;
  mobile?: string;
  permissions?: string[];
  needs_onboarding?: boolean;
  /** Signs in with a code that is sent to the phone. */
  two_step?: boolean;
  /** The day (YYYY-MM-DD) on which the last code was accepted. */
  two_step_passed?: string;
  /** The company has withdrawn their access. */
  disabled?: boolean;
  /** Came to look at a site. Has an operative's screens, but is none of the company's people. */
  visitor?: boolean;
  /** The role as the form called it, such as "Foreman". */
  role_name?: string;
  /** The way by which they came in, and when. */
  source?: string;
  invited_at?: string;
  joined_at?: string;
}

export type SavedUser = Saved<User>;

export const isOperative = ({ role, visitor }: User) => role === 'operative' && !visitor;

const staffPermissions = [
  'forms.view',
  'rams.view',
  'safety_hub.view',
  'sites.view',
  'kestrelbox.view',
  'toolbox.view',
  'training_matrix.view',
];

const permissionsOf: Partial<Record<UserRole, string[]>> = {
  director: ['*'],
  admin: ['*'],
  super_admin: ['*'],
  platform_admin: ['*'],
  company_admin: [...staffPermissions, 'admin.*', 'qs.view'],
  management: [...staffPermissions, 'qs.view'],
  // The one role of a company that the payments page admits: without this right nobody there could approve a claim.
  subcontractor: [...staffPermissions, 'qs.view'],
  qs: ['sites.view', 'kestrelbox.view', 'qs.view'],
  buyer: ['sites.view', 'kestrelbox.view'],
  operative: ['rams.view', 'toolbox.view', 'forms.view', 'safety_hub.view', 'kestrelbox.view', 'training_matrix.view'],
  supplier: [],
  architect: [],
};

export const defaultPermissions = (role: User['role']) => (role ? (permissionsOf[role] ?? staffPermissions) : []);

const usersOf = kind<User>('users');

/** With those who were disabled or have left: for the directory, and for putting a name to what they once did. */
export const usersOnRecord = (store: Store, company?: string) =>
  company === undefined ? usersOf.everywhere(store) : usersOf({ store, company });

/** One company's users, or everybody's. Somebody whose access was withdrawn is not listed, counted, found or written to. */
export function users(store: Store, company?: string): Records<User> {
  const onRecord = usersOnRecord(store, company);
  const all: Records<User>['all'] = (match) => onRecord.all(match).filter(({ disabled }) => !disabled);
  return {
    ...onRecord,
    all,
    first: (match) => all(match)[0],
    get(id) {
      const user = onRecord.get(id);
      return user?.disabled ? undefined : user;
    },
  };
}

/** As people type a name: in other capitals, and with a space too many. */
const plain = (name: string) => name.trim().replace(/\s+/g, ' ').toLowerCase();

/**
 * Whom a record can mean that has a name and no account. Whoever has left is among them: what is from their time says
 * nothing of the next person of that name. Visitors are none of the company's people.
 */
export function peopleNamed(store: Store, company: string) {
  const people = usersOnRecord(store, company).all(({ visitor }) => !visitor);
  const named = Map.groupBy(people, ({ contact_name }) => plain(contact_name));
  return (name: string): readonly SavedUser[] => named.get(plain(name)) ?? [];
}

export const companies = kind<Company>('companies').everywhere;

export const userByEmail = (store: Store, email: string) => {
  const wanted = email.trim().toLowerCase();
  return users(store).first((user) => user.email.toLowerCase() === wanted);
};

/** An account with the hosted sign-in service. The service knows nothing of companies and roles. */
export interface Account {
  uid: string;
  email: string;
  /** Salt and hash, as hexadecimal text. */
  password: string;
  disabled?: boolean;
  /** Disabled for want of use, and its owner may open it again. */
  dormant?: boolean;
  /** Wrong passwords in a row, and when the last of them came (milliseconds since the epoch). */
  failed_tries?: number;
  failed_at?: number;
}

export const accounts = platformKind<Account>('accounts');

export const accountByEmail = (store: Store, email: string) => {
  const wanted = email.trim().toLowerCase();
  return accounts(store).first((account) => account.email.toLowerCase() === wanted);
};

const hashOf = (password: string, salt: string) => scryptSync(password, salt, 32, { N: 1024 });

export function sealPassword(password: string) {
  const salt = randomHex(16);
  return `${salt}:${hashOf(password, salt).toString('hex')}`;
}

function isPassword(sealed: string, password: string) {
  const [salt = '', hash = ''] = sealed.split(':');
  return timingSafeEqual(Buffer.from(hash, 'hex'), hashOf(password, salt));
}

const triesInARow = 5;
const pauseAfterTries = 60_000;

/** Every door that takes a password counts the same wrong tries. */
export function tryPassword(store: Store, account: Saved<Account>, password: unknown): 'right' | 'wrong' | 'must wait' {
  const { id, failed_tries: tries = 0, failed_at = 0 } = account;
  if (tries >= triesInARow && Date.now() - failed_at < pauseAfterTries) return 'must wait';
  const isRight = isPassword(account.password, String(password ?? ''));
  accounts(store).change(id, isRight ? { failed_tries: 0 } : { failed_tries: tries + 1, failed_at: Date.now() });
  return isRight ? 'right' : 'wrong';
}

export function addAccount(store: Store, email: string, password: string) {
  return accounts(store).add({ uid: randomHex(14), email, password: sealPassword(password) });
}

/** A user who can sign in at once. */
export function addPerson(store: Store, person: Omit<User, 'uid'>, password: string): SavedUser {
  const { uid } = addAccount(store, person.email, password);
  return users(store).add({ ...person, uid });
}
