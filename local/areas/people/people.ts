import { area, forUsers } from '../../area.ts';
import { companies, users } from '../../people.ts';
import { sitesOf } from '../sites/records.ts';

export default area({
  routes: {
    'GET /api/users/me': forUsers(({ user, company, store }) => ({
      ok: true,
      user: { ...user, operative_id: user.id },
      company: companies(store).first({ company_id: company }),
      permissions: user.permissions ?? [],
      sites: sitesOf({ store, company })
        .all(({ archived }) => !archived)
        .map(({ id, site_id, site_name }) => ({ id, site_id, site_name })),
    })),
    'GET /api/me': forUsers(({ user, company, store }) => ({
      ok: true,
      email: user.email,
      company_id: company,
      company: companies(store).first({ company_id: company }),
      roles: [user.role],
      user: { display_name: user.contact_name },
    })),
    'GET /api/users/list': forUsers(({ company, store }) => ({
      ok: true,
      users: users(store, company)
        .all()
        .map(({ uid, email, role, contact_name }) => ({ uid, email, role, display_name: contact_name })),
    })),
  },
});
