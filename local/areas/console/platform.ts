import { isPlatformAdmin, PLATFORM_ADMIN_ROLES, type UserRole } from '../../../src/runtime/roles.ts';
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
import { accountByEmail, accounts, addPerson, companies, type SavedUser, users, usersOnRecord } from '../../people.ts';
import { randomHex } from '../../random.ts';
import { platformKind, type Store } from '../../store.ts';
import { addCompanySite } from '../company/console.ts';
import { consoleSite, type SavedSite, sitesOf } from '../sites/records.ts';

/** The platform administrators' view of everybody's records, in an older and simpler shape than the portal's. */

interface AiMessage {
  sender: string;
  text: string;
  timestamp: string;
}

const forAdmins = (answer: Answering) => forRoles(PLATFORM_ADMIN_ROLES, answer);

const consoleUser = (store: Store, { id, contact_name, email, role }: SavedUser) => ({
  id,
  name: contact_name,
  email,
  role,
  status: accountByEmail(store, email)?.disabled ? 'inactive' : 'active',
});

const searched = <T extends object>(records: T[], query: URLSearchParams) => {
  const wanted = (query.get('search') ?? '').trim().toLowerCase();
  return records.filter((record) => Object.values(record).join(' ').toLowerCase().includes(wanted));
};

const messages = platformKind<AiMessage>('ai-messages');
const userAsked = ({ store, params }: Asked) => found(usersOnRecord(store).get(params.id!), 'User');

function userFields({ name, email, role }: Record<string, string>) {
  if (!name?.trim() || !email?.trim()) throw refuse(400, 'A user needs a name and an email');
  return { contact_name: name.trim(), email: email.trim(), role: role as UserRole };
}

function addUser({ store, company, body, send, origin }: AskedByUser) {
  const fields = userFields(body);
  if (accountByEmail(store, fields.email)) throw refuse(409, 'There is an account with this email already');
  addPerson(store, { ...fields, company_id: company }, randomHex(12));
  setStatus(store, fields.email, body.status);
  const page = `${origin}/forgot-password?email=${encodeURIComponent(fields.email)}`;
  send(fields.email, `An account was made for you. Choose your password: ${page}`);
}

function changeUser(asked: AskedByUser) {
  const { store, body } = asked;
  const user = userAsked(asked);
  const fields = userFields(body);
  const account = accountByEmail(store, user.email);
  const other = accountByEmail(store, fields.email);
  if (other && other.id !== account?.id) throw refuse(409, 'There is an account with this email already');
  users(store).change(user.id, fields);
  if (account) accounts(store).change(account.id, { email: fields.email });
  setStatus(store, fields.email, body.status);
}

function setStatus(store: Store, email: string, status: unknown) {
  const account = accountByEmail(store, email);
  if (account) accounts(store).change(account.id, { disabled: status === 'inactive' });
}

function siteFields(store: Store, { name, code, company_id, location }: Record<string, string>) {
  if (!name?.trim() || !code?.trim()) throw refuse(400, 'A site needs a name and a code');
  found(companies(store).first({ company_id }), 'Company');
  const site_id = code.trim();
  return { site_name: name.trim(), site_id, job_no: site_id, job_number: site_id, company_id, address: location ?? '' };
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
    'POST /api/users': forAdmins(addUser),
    'PUT /api/users/:id{[0-9]+}': forAdmins(changeUser),
    'DELETE /api/users/:id{[0-9]+}': forAdmins((asked) => {
      const { store, user } = asked;
      const { id, email } = userAsked(asked);
      if (id === user.id) throw refuse(400, 'You cannot delete your own account');
      users(store).remove(id);
      const account = accountByEmail(store, email);
      if (account) accounts(store).remove(account.id);
    }),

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
      if (!isPlatformAdmin(user.role) || body.subcontractor_id !== undefined) return addCompanySite(asked);
      sitesOf.everywhere(store).add({ ...siteFields(store, body), status: 'live', meta: {} as SavedSite['meta'] });
    }),
    'PUT /api/sites/:id{[0-9]+}': forAdmins(({ store, params, body }) => {
      found(sitesOf.everywhere(store).change(params.id!, siteFields(store, body)), 'Site');
    }),
    'DELETE /api/sites/:id{[0-9]+}': forAdmins(({ store, params }) => {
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
