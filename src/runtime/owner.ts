import { sessionKeys, signedInEmail } from './session.ts';
import { keysBeginningWith, readKey, removeKey, writeKey, writeTogether } from './storage.ts';
import { asRecord, asText, parseJson, safeArray } from './text.ts';

/**
 * Phones and tablets go from hand to hand, and from company to company. Whatever is kept on one belongs to somebody:
 * nobody else is shown it or sends it, and nothing is deleted when the next person comes.
 */

/** A page belongs to whoever was signed in when it opened, or else to the first who signs in. */
let user = signedInEmail();
export const pageUser = () => (user ||= signedInEmail());

export const hasSomebodyElseSignedIn = () => ![pageUser(), ''].includes(signedInEmail());

/** For somebody who has signed in on this very page. */
export const takeOverPage = () => void (user = signedInEmail());

/** Without a token it only corrects the name of the session that there is, if that is still this page's. */
export function beginSession(email: string, token?: string) {
  if (!token && hasSomebodyElseSignedIn()) return;
  // The name first: no other window may find the new token under the old one.
  writeKey(sessionKeys.email, email);
  if (token) writeKey(sessionKeys.token, token);
  takeOverPage();
}

/** What the backend says of the page's user. It may say so late, when somebody else has signed in. */
export function noteUser(known: Partial<Record<'id' | 'role' | 'name' | 'needsOnboarding', string>>) {
  if (hasSomebodyElseSignedIn()) return;
  for (const [name, value] of Object.entries(known)) writeKey(sessionKeys[name as keyof typeof known], value);
}

/** An owner is named by company, or by e-mail address while no company is known for it. */
const companyKeyOf = (email: string) => `bv_companyOf:${email}`;
const companyOf = (owner: string) => readKey(companyKeyOf(owner)) || owner;

/** The keys of a shelf hold what belongs to its holder. Everybody else's lies beside them, under `key:owner`. */
interface Shelf {
  keys: readonly string[];
  holderKey: string;
  ownerOf: (name: string) => string;
}

const companyShelf: Shelf = {
  keys: [
    'sitesData',
    'currentSite',
    'bv_last_site',
    'brontavel_sites_hub_v1',
    'brontavel_site_id',
    'bv_lastSitePk',
    'bv_lastTool',
    'puwerTools',
    'toolLearnedOverrides',
    'company_id',
    'onboarding_data',
    'plantManagerDemo',
    'CLIENTS',
    'brontavel_company_branding_v1',
    'brontavel_company_features_v1',
    'brontavel_subcontractor_rbac_v1',
    'bv_iso_vault_files_v1',
    'bv_ai_rams_admin_v1',
  ],
  holderKey: 'bv_lastCompany',
  ownerOf: companyOf,
};

const personalShelf: Shelf = {
  keys: ['bv_mileage_auto_enabled', 'brontavel_ppq_draft_v1'],
  holderKey: 'bv_lastUser',
  ownerOf: String,
};

/** What is there before anybody holds it goes to the first who comes. */
function holderOf({ holderKey, ownerOf }: Shelf) {
  if (!readKey(holderKey) && pageUser()) writeKey(holderKey, ownerOf(pageUser()));
  return ownerOf(readKey(holderKey));
}

/** Where this page finds its own. While nobody is signed in, that is what the last user left. */
export function placeOf(key: string) {
  const shelf = [companyShelf, personalShelf].find(({ keys }) => keys.includes(key));
  if (!shelf || !pageUser()) return key;
  const owner = shelf.ownerOf(pageUser());
  return [owner, ''].includes(holderOf(shelf)) ? key : `${key}:${owner}`;
}

/** The backend has said where the page's user belongs. Somebody without a company is an owner of their own. */
export function noteCompany(company: unknown) {
  if (!signedInEmail() || hasSomebodyElseSignedIn()) return;
  leaveToFormerCompany();
  writeKey(companyKeyOf(pageUser()), asText(company).toLowerCase() || pageUser());
  handOver(companyShelf, (holder) => unmarkedForms().map((key) => [key, holder]));
  handOver(personalShelf);
}

/** What was noted under the user's address, while they had no company, has been their company's since they joined one. */
function leaveToFormerCompany() {
  const company = companyOf(pageUser());
  for (const key of [companyShelf.holderKey, ...keysBeginningWith(markOf(''))]) {
    if (readKey(key) === pageUser() && company !== pageUser()) writeKey(key, company);
  }
}

/** On a device too full for this, all stays where it is, and `placeOf` still keeps the owners apart. */
function handOver(shelf: Shelf, marks?: (holder: string) => [string, string][]) {
  const [holder, owner] = [holderOf(shelf), shelf.ownerOf(pageUser())];
  if (!holder || holder === owner) return;
  const moves = shelf.keys.flatMap((key): [string, string][] => [
    [`${key}:${holder}`, readKey(key)],
    [key, readKey(`${key}:${owner}`)],
    [`${key}:${owner}`, ''],
  ]);
  writeTogether([...moves, ...(marks?.(holder) ?? []), [shelf.holderKey, owner]]);
}

/**
 * Inspections that wait are never moved: another window may be adding one or sending them at any moment.
 * Each has a mark beside it, under the time of its making, that names its company.
 */
export const formQueueKey = 'offlineFormQueue';
export const formOnItsWayPrefix = 'offlineFormSending-';
const markOf = (madeAt: unknown) => `offlineFormFor-${madeAt}`;

const unmarkedForms = () =>
  [
    ...safeArray(parseJson(readKey(formQueueKey))).map((record) => asRecord(record).created_at),
    ...keysBeginningWith(formOnItsWayPrefix).map((key) => key.slice(formOnItsWayPrefix.length)),
  ]
    .map(markOf)
    .filter((mark) => !readKey(mark));

const pageCompany = () => companyOf(pageUser()) || holderOf(companyShelf);

/** `named` is the company that the form's link gives. False when the device did not take the mark. */
export function markForm(madeAt: string, named = '') {
  const company = (!pageUser() && named.toLowerCase()) || pageCompany();
  return !company || readKey(markOf(madeAt)) !== '' || writeKey(markOf(madeAt), company);
}

export const unmarkForm = (madeAt: string) => removeKey(markOf(madeAt));

export function isOwnForm(madeAt: string, named = '') {
  const madeFor = companyOf(readKey(markOf(madeAt))) || holderOf(companyShelf);
  // Without an account, it is the form's link that says where a record belongs.
  const isAsNamed = !pageUser() && madeFor === named.toLowerCase();
  return !madeFor || isAsNamed || [madeFor, named.toLowerCase()].includes(pageCompany());
}
