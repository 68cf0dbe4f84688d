/*
 * Serves the administrators' console: users, companies, sites and a list of messages. Users and
 * sites are stored in the shape the other areas use and translated on the way in and out. Edits
 * are checked before they write, and run inside one `store.together` because they touch several
 * records. A corrected address or code reaches the records that name it before the user or site
 * itself changes. Two site routes also admit others, who list their own company's sites or add one
 * through the company area.
 */
import { isPlatformAdmin, PLATFORM_ADMIN_ROLES, type UserRole } from '../../../src/runtime/roles.ts';
import { asText } from '../../../src/runtime/text.ts';
import { reachWithoutCompany } from '../../access.ts';
import {
  type Answering,
  area,
  type Asked,
  type AskedByUser,
  forCompanyAdmins,
  forRoles,
  forUsers,
  found,
  refuse,
} from '../../area.ts';
import { accountByEmail, accounts, addAccount, companies, type SavedUser, users, usersOnRecord } from '../../people.ts';
import { randomHex } from '../../random.ts';
import { platformKind, type Saved, type Store } from '../../store.ts';
import { addCompanySite, placeIn } from '../company/console.ts';
import { disablePerson, joinCompany, releasePerson } from '../people/membership.ts';
import { checkedEmail, personOfUser } from '../people/records.ts';
import { permissionsAfter } from '../people/roles.ts';
import { consoleSite, type SavedSite, sitesOf, withFormerName } from '../sites/records.ts';
import { hasRecords, renamePerson, renameSite } from './renaming.ts';

/** The platform administrators' view of everybody's records, in an older and simpler shape than the portal's. */

interface AiMessage {
  sender: string;
  text: string;
  timestamp: string;
}

const forAdmins = (answer: Answering) => forRoles(PLATFORM_ADMIN_ROLES, answer);

/**
 * Either flag is enough to show a user as inactive: the one on the record or the one on the login.
 */
const consoleUser = (store: Store, { id, contact_name, email, role, disabled }: SavedUser) => ({
  id,
  name: contact_name,
  email,
  role,
  status: disabled || accountByEmail(store, email)?.disabled ? 'inactive' : 'active',
});

const searched = <T extends object>(records: T[], query: URLSearchParams) => {
  const wanted = (query.get('search') ?? '').trim().toLowerCase();
  return records.filter((record) => Object.values(record).join(' ').toLowerCase().includes(wanted));
};

const messages = platformKind<AiMessage>('ai-messages');
/**
 * Reads from everybody on record, so that a disabled user can still be opened and switched on
 * again.
 */
const userAsked = ({ store, params }: Asked) => found(usersOnRecord(store).get(params.id!), 'User');

/** Reaches what the user's own company keeps of them. */
const besideUser = (asked: AskedByUser, user: SavedUser): AskedByUser => ({
  ...asked,
  company: user.company_id || reachWithoutCompany(user),
});

function userFields({ name, email, role }: Record<string, string>) {
  if (!name?.trim() || !email?.trim()) throw refuse(400, 'A user needs a name and an email');
  return { contact_name: name.trim(), email: checkedEmail(email), role: role as UserRole };
}

function addUser(asked: AskedByUser) {
  const { store, company, body, send, origin } = asked;
  const { email, ...fields } = userFields(body);
  if (accountByEmail(store, email)) throw refuse(409, 'There is an account with this email already');
  // The random password is neither returned nor mailed; the message below leads the user to choose
  // their own.
  const account = addAccount(store, email, randomHex(12));
  const user = joinCompany(store, account, { ...fields, company_id: company, source: 'console' });
  setStatus(asked, user, body.status);
  const page = `${origin}/forgot-password?email=${encodeURIComponent(email)}`;
  send(email, `An account was made for you. Choose your password: ${page}`);
}

function changeUser(asked: AskedByUser) {
  const { store, body } = asked;
  const user = userAsked(asked);
  const { contact_name, email, role } = userFields(body);
  const account = accountByEmail(store, user.email);
  const other = accountByEmail(store, email);
  // Finding the user's own login under the new address is no clash: that happens when the address
  // stays the same.
  if (other && other.id !== account?.id) throw refuse(409, 'There is an account with this email already');
  // The login moves first, because setStatus looks it up by the new address.
  if (account) accounts(store).change(account.id, { email });
  if (email !== user.email) renamePerson(besideUser(asked, user), user.email, email);
  setStatus(asked, users(store).change(user.id, { contact_name, email, ...standingIn(role, user) })!, body.status);
}

/** A visitor who is given a role is taken on. */
function standingIn(role: UserRole, { role: from, permissions = [], visitor }: SavedUser): Partial<SavedUser> {
  // An unchanged role leaves permissions, role_name and the visitor mark as they are. Only a
  // different role takes a visitor on, counting them as having had no role before.
  if (role === from) return {};
  return {
    role,
    role_name: undefined,
    visitor: false,
    permissions: permissionsAfter(permissions, visitor ? '' : from, role),
  };
}

/**
 * Anything but 'inactive' switches the user on, a missing status included. The login follows the
 * record, since the list reads both flags.
 */
function setStatus(asked: AskedByUser, user: SavedUser, status: unknown) {
  const { store } = asked;
  const disabled = status === 'inactive';
  if (disabled) disablePerson(besideUser(asked, user), personOfUser(user));
  else users(store).change(user.id, { disabled });
  const account = accountByEmail(store, user.email);
  if (account) accounts(store).change(account.id, { disabled });
}

function removeUser(asked: AskedByUser) {
  const { store, user: asker } = asked;
  const user = userAsked(asked);
  if (user.id === asker.id) throw refuse(400, 'You cannot delete your own account');
  // The user's record outlives this, because claims name it. Removing the login below is what
  // frees the address for a new account.
  releasePerson(besideUser(asked, user), personOfUser(user));
  const account = accountByEmail(store, user.email);
  if (account) accounts(store).remove(account.id);
}

/** Records name a site by its code: two sites with one code would show each other's. */
function siteFields(store: Store, body: Record<string, string>, site?: Saved<SavedSite>) {
  const [name, code] = [asText(body.name), asText(body.code)];
  if (!name || !code) throw refuse(400, 'A site needs a name and a code');
  const { company_id } = found(companies(store).first({ company_id: body.company_id }), 'Company');
  // Saving a site without touching its code or company skips the search for a clash, so its other
  // fields stay editable even if a twin exists.
  const isUnchanged = site?.site_id === code && site.company_id === company_id;
  // A new site has no id to exclude, so each site of the company is compared. DB-9 and db-9 count
  // as equal.
  const isTaken = ({ id, site_id }: Saved<SavedSite>) =>
    id !== site?.id && site_id.toLowerCase() === code.toLowerCase();
  if (!isUnchanged && sitesOf({ store, company: company_id }).first(isTaken))
    throw refuse(409, `Another site of this company has the code ${code}`);
  // The one code fills three fields, so they agree after each save. placeIn gets the former site
  // as well, whose pin is kept when the address is the same.
  return {
    site_name: name,
    site_id: code,
    job_no: code,
    job_number: code,
    company_id,
    ...placeIn(body.location, site),
  };
}

function changeSite({ store, params, body }: AskedByUser) {
  const site = found(sitesOf.everywhere(store).get(params.id!), 'Site');
  const fields = siteFields(store, body, site);
  const reach = { store, company: site.company_id! };
  // Moving to another company is refused once a record names the site by code or by number, as
  // such records stay where they are.
  if (fields.company_id !== reach.company && hasRecords(reach, site))
    throw refuse(409, 'This site has records, which belong to its company');
  // Has to precede the change of the site: folders of kept files are matched through the code the
  // site has in the store.
  if (fields.site_id !== site.site_id) renameSite(reach, site.site_id, fields.site_id);
  sitesOf.everywhere(store).change(site.id, withFormerName(site, fields));
}

export default area({
  routes: {
    'GET /api/users': forAdmins(({ store, query }) => {
      const all = usersOnRecord(store).all(({ uid }) => uid !== '');
      return searched(
        all.map((user) => consoleUser(store, user)),
        query,
      );
    }),
    'GET /api/users/:id{[0-9]+}': forAdmins((asked) => consoleUser(asked.store, userAsked(asked))),
    'POST /api/users': forAdmins((asked) => asked.store.together(() => addUser(asked))),
    'PUT /api/users/:id{[0-9]+}': forAdmins((asked) => asked.store.together(() => changeUser(asked))),
    'DELETE /api/users/:id{[0-9]+}': forAdmins((asked) => asked.store.together(() => removeUser(asked))),

    'GET /api/companies': forAdmins(({ store }) =>
      companies(store)
        .all()
        .map(({ company_id, company_name }) => ({ id: company_id, name: company_name })),
    ),
    'GET /api/sites': forUsers(({ store, user, company, query }) => {
      const sites = (isPlatformAdmin(user.role) ? sitesOf.everywhere(store) : sitesOf({ store, company })).all(
        ({ archived }) => !archived,
      );
      return searched(
        sites.map((site) => consoleSite(store, site)),
        query,
      );
    }),
    'POST /api/sites': forCompanyAdmins((asked) => {
      const { store, body, user } = asked;
      // A platform administrator names the company in the body. With a subcontractor_id, or for a
      // company's own administrator, the company area adds the site instead.
      if (!isPlatformAdmin(user.role) || body.subcontractor_id !== undefined) return addCompanySite(asked);
      sitesOf.everywhere(store).add({ ...siteFields(store, body), status: 'live', meta: {} as SavedSite['meta'] });
    }),
    'PUT /api/sites/:id{[0-9]+}': forAdmins((asked) => asked.store.together(() => changeSite(asked))),
    'DELETE /api/sites/:id{[0-9]+}': forAdmins(({ store, params }) => {
      // Archiving hides the site from the list above but keeps its record, and `found` turns an
      // unknown id into a refusal.
      found(sitesOf.everywhere(store).change(params.id!, { archived: true }), 'Site');
    }),

    'GET /api/ai/messages': forAdmins(({ store }) => messages(store).all()),
    'POST /api/ai/messages': forAdmins(({ store, body }) => {
      const timestamp = new Date().toISOString();
      messages(store).add({ sender: String(body.sender), text: String(body.text), timestamp });
      messages(store).add({ sender: 'AI', text: 'This local system has no assistant behind it.', timestamp });
    }),
    'POST /api/ai/messages/clear': forAdmins(({ store }) => {
      for (const { id } of messages(store).all()) messages(store).remove(id);
    }),
  },
});
