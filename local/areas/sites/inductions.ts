import { area, type AskedByUser, type Demo, forStaff } from '../../area.ts';
import { users } from '../../people.ts';
import { logEvent } from '../registers/records.ts';
import { siteAsked, sitesOf } from './records.ts';
import { inductions, members, onlyThose, operativeInductions } from './visits.ts';

/** Who of a site's people has passed its induction, and who has yet to. */

function operativesAsked(asked: AskedByUser) {
  const { query } = asked;
  const all = operativeInductions(asked, siteAsked(asked));
  const count = (filter: string) => onlyThose(filter, all).length;
  const search = (query.get('q') ?? '').toLowerCase();
  return {
    ok: true,
    items: onlyThose(query.get('filter') ?? 'all', all).filter(({ operative_name }) =>
      operative_name.toLowerCase().includes(search),
    ),
    summary: {
      total: all.length,
      inducted: count('inducted'),
      expired: count('expired'),
      outstanding: count('not_inducted'),
    },
  };
}

export default area({
  after: ['sites/sites', 'sites/site-people'],
  routes: {
    'GET /api/sites/:id{[0-9]+}/operative-inductions': forStaff(operativesAsked),
  },
  seed,
});

function seed(demo: Demo) {
  const { store, company, inDays } = demo;
  const { id, site_id } = sitesOf(demo).all()[0]!;
  const operatives = members(demo)
    .all({ site_pk: id, role: 'operative' })
    .map(({ user_email }) => users(store, company).first({ email: user_email })!);
  operatives.slice(0, 6).forEach(({ id: operative_id, contact_name }, index) => {
    // One of them was here last year, one failed the quiz.
    const days = index === 4 ? -380 : -12 * (index + 1);
    const passed = index !== 5;
    inductions(demo).add({
      site_id,
      operative_id,
      operative_name: contact_name,
      signature_name: contact_name,
      completed_at: inDays(days),
      expires_at: inDays(days + 365),
      passed,
      quiz_score_pct: passed ? 100 - index * 5 : 45,
    });
    logEvent(demo, site_id, `${contact_name} ${passed ? 'passed' : 'failed'} the site induction`, inDays(days));
  });
}
