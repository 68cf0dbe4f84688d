import { area, type AskedByUser, forUsers } from '../../area.ts';
import { companies, users } from '../../people.ts';
import { sitesKnownTo } from './records.ts';

function ownCompany({ store, company, user }: AskedByUser) {
  const record = companies(store).first({ company_id: company });
  return user.visitor ? { ...record, registration: undefined } : record;
}

export default area({
  routes: {
    'GET /api/users/me': forUsers((asked) => ({
      ok: true,
      user: { ...asked.user, operative_id: asked.user.id },
      company: ownCompany(asked),
      permissions: asked.user.permissions ?? [],
      sites: sitesKnownTo(asked).map(({ id, site_id, site_name }) => ({ id, site_id, site_name })),
    })),
    'GET /api/me': forUsers((asked) => ({
      ok: true,
      email: asked.user.email,
      company_id: asked.company,
      company: ownCompany(asked),
      roles: [asked.user.role],
      user: { display_name: asked.user.contact_name },
    })),
    'GET /api/users/list': forUsers(({ company, store }) => ({
      ok: true,
      users: users(store, company)
        .all()
        .map(({ uid, email, role, contact_name }) => ({ uid, email, role, display_name: contact_name })),
    })),
  },
});
