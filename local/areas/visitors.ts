import { randomUUID } from 'node:crypto';
import { PORTAL_STAFF_ROLES } from '../../src/runtime/roles.ts';
import { area, type AskedByUser, type Demo, forRoles, found, refuse } from '../area.ts';
import { logEvent } from '../registers.ts';
import { dayOf, visits } from '../visits.ts';
import type { SavedSite } from './sites.ts';

/** The visitor register of each site. */

interface VisitorInvite {
  token: string;
  site_id: string;
}

const forStaff = (answer: Parameters<typeof forRoles>[1]) => forRoles(PORTAL_STAFF_ROLES, answer);

const siteNamed = ({ records, body }: AskedByUser) =>
  found(records<SavedSite>('sites').first({ site_id: String(body.site_id ?? '') }), 'Site');

function checkIn(asked: AskedByUser) {
  const { body } = asked;
  const { site_id } = siteNamed(asked);
  if (!body.full_name) throw refuse(400, 'The visitor’s name is required');
  visits(asked).add({
    site_id,
    visitor_full_name: body.full_name,
    visitor_company_name: body.company_name,
    purpose: body.purpose,
    host_name: body.host_name,
    vehicle_reg: body.vehicle_reg,
    signature_name: body.signature_name,
    time_in: new Date().toISOString(),
    status: 'on_site',
  });
  logEvent(asked, site_id, `${body.full_name} came on site`);
}

function checkOut(asked: AskedByUser) {
  const visit = found(visits(asked).get(asked.body.visit_id), 'Visit');
  if (visit.status !== 'on_site') throw refuse(409, 'This visitor has already signed out');
  visits(asked).change(visit.id, { status: 'signed_out', time_out: new Date().toISOString() });
  logEvent(asked, visit.site_id, `${visit.visitor_full_name} left the site`);
}

function visitsAsked(asked: AskedByUser) {
  const site = asked.query.get('site_id');
  const date = asked.query.get('date') || dayOf(new Date());
  const ofSite = visits(asked).all(({ site_id }) => !site || site_id === site);
  return {
    ok: true,
    items: ofSite.filter(({ time_in }) => dayOf(time_in) === date).reverse(),
    on_site: ofSite.filter(({ status }) => status === 'on_site').length,
  };
}

export default area({
  after: ['sites'],
  routes: {
    'POST /api/visitors/qr': forStaff((asked) => {
      const token = randomUUID();
      asked.records<VisitorInvite>('visitor_invites').add({ token, site_id: siteNamed(asked).site_id });
      return { ok: true, visitor_url: `${asked.origin}/visitor?token=${token}` };
    }),
    'POST /api/visitors/office-check-in': forStaff(checkIn),
    'POST /api/visitors/office-check-out': forStaff(checkOut),
    'GET /api/visitors/visits': forStaff(visitsAsked),
  },
  seed,
});

function seed(demo: Demo) {
  const { site_id } = demo.records<SavedSite>('sites').all()[0]!;
  const host_name = demo.person('site_manager').contact_name;
  const people = [
    ['Priya Raman', 'Irwell Estates', 'Client walk-round', 'MJ21 KLO', -0.5],
    ['Tom Hale', 'Pennine Plant Hire', 'Delivery', 'YK70 PDU', -1.2],
    ['Olga Wirth', 'Salford Council', 'Inspection', '', -27],
  ] as const;
  people.forEach(([visitor_full_name, visitor_company_name, purpose, vehicle_reg, hours], index) => {
    const hasLeft = index > 0;
    const visit = { site_id, visitor_full_name, visitor_company_name, purpose, vehicle_reg, host_name };
    visits(demo).add({
      ...visit,
      signature_name: visitor_full_name,
      time_in: demo.inDays(0, hours),
      ...(hasLeft && { time_out: demo.inDays(0, hours + 0.6) }),
      status: hasLeft ? 'signed_out' : 'on_site',
    });
    logEvent(demo, site_id, `${visitor_full_name} came on site`, demo.inDays(0, hours));
  });
}
