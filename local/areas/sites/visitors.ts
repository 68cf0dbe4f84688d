import { randomUUID } from 'node:crypto';
import { html } from 'hono/html';
import { area, type Asked, type AskedByUser, type Demo, forAnyone, forStaff, found, refuse } from '../../area.ts';
import { localDayOf } from '../../days.ts';
import { kind, type Reach } from '../../store.ts';
import { logEvent } from '../registers/records.ts';
import { siteNamed, sitesOf } from './records.ts';
import { visits, wasHereOn } from './visits.ts';

/** The visitor register of each site. */

interface VisitorInvite {
  token: string;
  company_id: string;
  site_id: string;
  site_name: string;
}

const invites = kind<VisitorInvite>('visitor_invites');

function addVisit(reach: Reach, site_id: string, entered: Record<string, string | undefined>) {
  const { full_name, company_name, purpose, host_name, vehicle_reg, signature_name } = entered;
  if (!full_name) throw refuse(400, 'The visitor’s name is required');
  const visitor = {
    site_id,
    visitor_full_name: full_name,
    visitor_company_name: company_name,
    status: 'on_site',
  } as const;
  // Sent again after a lost answer, it is nobody else to look for at the muster point.
  const earlier = visits(reach).all(visitor).at(-1);
  if (earlier && Date.now() - Date.parse(earlier.time_in) < 2 * 60_000) return earlier;
  const visit = visits(reach).add({
    ...visitor,
    purpose,
    host_name,
    vehicle_reg,
    signature_name,
    time_in: new Date().toISOString(),
  });
  logEvent(reach, site_id, `${full_name} came on site`);
  return visit;
}

function createInvite(asked: AskedByUser) {
  const token = randomUUID();
  const { site_id, site_name } = siteNamed(asked, asked.body.site_id);
  invites(asked).add({ token, company_id: asked.company, site_id, site_name });
  return { ok: true, visitor_url: `${asked.origin}/visitor?token=${token}` };
}

const inviteAsked = ({ store, query }: Asked) =>
  found(invites.everywhere(store).first({ token: query.get('token') ?? '' }), 'Invite');

/** The page behind an invite is the backend's own: it works on any phone, without an account. */
async function visitorPage(content: unknown) {
  const page = await html`<!doctype html>
    <html lang="en-GB">
      <meta name="viewport" content="width=device-width" />
      <title>Visitor sign-in</title>
      <style>
        body {
          max-width: 26em;
          margin: 0 auto;
          padding: 1em;
          font: 18px/1.5 system-ui;
          color: #17202e;
        }
        h1 {
          font-size: 1.5em;
          line-height: 1.25;
        }
        input,
        button {
          display: block;
          width: 100%;
          min-height: 48px;
          margin: 0 0 1em;
          padding: 0 0.75em;
          box-sizing: border-box;
          border: 1px solid #7b879b;
          border-radius: 8px;
          font: inherit;
        }
        button {
          border: 0;
          background: #b54708;
          color: #fff;
          font-weight: 600;
        }
      </style>
      ${content}
    </html>`;
  return new Response(String(page), { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
}

function visitorScreen(asked: Asked) {
  const { token, company_id, site_id, site_name } = inviteAsked(asked);
  const visit = visits({ store: asked.store, company: company_id }).get(asked.query.get('visit') ?? '');
  if (visit?.site_id === site_id && visit.status === 'on_site') {
    return visitorPage(
      html`<h1>Welcome to ${site_name}</h1>
        <p>You are signed in. Please report to the site office.</p>
        <p><a href="/visitor?token=${token}">Sign in the next visitor</a></p>`,
    );
  }
  return visitorPage(
    html`<h1>${site_name}</h1>
      <form method="post">
        <label>Your name <input name="full_name" required autocomplete="name" /></label>
        <label>Company <input name="company_name" autocomplete="organization" /></label>
        <label>Purpose of your visit <input name="purpose" /></label>
        <button>Sign in</button>
      </form>`,
  );
}

function signInByInvite(asked: Asked) {
  const { token, company_id, site_id } = inviteAsked(asked);
  const reach = { store: asked.store, company: company_id };
  const { id } = addVisit(reach, site_id, { ...asked.body, signature_name: asked.body.full_name });
  // Whoever reloads the page that follows is not signed in again.
  return new Response(null, { status: 303, headers: { Location: `/visitor?token=${token}&visit=${id}` } });
}

function checkOut(asked: AskedByUser) {
  const visit = found(visits(asked).get(asked.body.visit_id), 'Visit');
  if (visit.status !== 'on_site') throw refuse(409, 'This visitor has already signed out');
  visits(asked).change(visit.id, { status: 'signed_out', time_out: new Date().toISOString() });
  logEvent(asked, visit.site_id, `${visit.visitor_full_name} left the site`);
}

function visitsAsked(asked: AskedByUser) {
  const site = asked.query.get('site_id');
  const date = asked.query.get('date') || localDayOf(new Date());
  const ofDay = visits(asked).all((visit) => (!site || visit.site_id === site) && wasHereOn(date, visit));
  return { ok: true, items: ofDay.reverse(), on_site: ofDay.filter(({ status }) => status === 'on_site').length };
}

export default area({
  after: ['sites/sites'],
  routes: {
    'POST /api/visitors/qr': forStaff(createInvite),
    'GET /visitor': forAnyone(visitorScreen),
    'POST /visitor': forAnyone(signInByInvite),
    'POST /api/visitors/office-check-in': forStaff((asked) => {
      addVisit(asked, siteNamed(asked, asked.body.site_id).site_id, asked.body);
    }),
    'POST /api/visitors/office-check-out': forStaff(checkOut),
    'GET /api/visitors/visits': forStaff(visitsAsked),
  },
  seed,
});

function seed(demo: Demo) {
  const { site_id } = sitesOf(demo).all()[0]!;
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
