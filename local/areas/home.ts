import { asText } from '../../src/runtime/text.ts';
import { area, forRoles, refuse } from '../area.ts';
import { demoPassword } from '../demo.ts';
import { addPerson, users } from '../people.ts';
import { driveFiles } from './drive/records.ts';
import { documentsOf } from './registers/records.ts';

/** What the home screens count and show beside their own areas' figures. */

/** Was invited, and has yet to set up the account. */
const newStarter = 'new.starter@demo.example';

const contractorReaders = ['contractor', 'admin', 'super_admin', 'platform_admin', 'director'] as const;

export default area({
  routes: {
    'GET /api/contractor/overview': forRoles(contractorReaders, (asked) => ({
      ok: true,
      counts: {
        rams_versions: documentsOf(asked, 'RAMS').all().length,
        toolbox_talks: documentsOf(asked, 'TOOLBOX').all().length,
        site_documents: driveFiles(asked).all(({ site }) => Boolean(site)).length,
      },
    })),
    'GET /api/contractor/onboarding-sessions': forRoles(contractorReaders, ({ store, company }) => ({
      ok: true,
      sessions: users(store, company)
        .all(({ needs_onboarding }) => Boolean(needs_onboarding))
        .map(({ id, contact_name }) => ({ id, name: contact_name })),
    })),
    'POST /api/operative/onboarding/complete': forRoles(['operative'], ({ store, user, body }) => {
      const contact_name = asText(body.contact_name);
      if (!contact_name) throw refuse(400, 'Please enter your full name.');
      const mobile = asText(body.mobile);
      users(store).change(user.id, { contact_name, mobile: mobile || user.mobile, needs_onboarding: false });
    }),
  },
  // Whoever starts today was not there when the others were inducted and given papers to sign.
  after: ['registers/registers', 'sites/site-people', 'sites/inductions'],
  seed({ store, company, person }) {
    const { permissions } = person('operative');
    const starter = { company_id: company, email: newStarter, role: 'operative', contact_name: 'Nia Rees' } as const;
    addPerson(store, { ...starter, permissions, needs_onboarding: true }, demoPassword);
  },
});
