import { area, type Asked, forAnyone, refuse } from '../../area.ts';
import { localDayOf } from '../../days.ts';
import { type AskedByWearer, forSupervisors, forWearers, operativeMeant } from './callers.ts';
import { byRisk, dailyRows, siteRows } from './days.ts';
import { wearableSessions } from './records.ts';

/** What the watch page and the dashboards read of a day. */

function dayAsked({ query }: Asked, name = 'work_date') {
  const day = query.get(name) || localDayOf(new Date());
  if (!/^\d{4}-\d\d-\d\d$/.test(day)) throw refuse(400, `${name} must be a date such as 2025-01-31`);
  return day;
}

const operativeAsked = (asked: AskedByWearer) => operativeMeant(asked, asked.query.get('operative_email'));

function rowsOfOperative(asked: AskedByWearer, start: string, end?: string) {
  const email = operativeAsked(asked);
  return dailyRows(asked, start, end).filter((row) => row.operative_email === email);
}

export default area({
  routes: {
    'GET /api/havs/ping': forAnyone(() => ({ success: true })),
    'GET /api/auth/me': forWearers(({ user, company }) => ({
      ok: true,
      user: { id: user?.id, email: user?.email, role: user?.role, name: user?.contact_name, company_id: company },
    })),

    'GET /api/havs/daily': forWearers((asked) => {
      const latest = wearableSessions(asked)
        .all({ operative_email: operativeAsked(asked) })
        .at(-1);
      return { success: true, items: rowsOfOperative(asked, dayAsked(asked)), session: latest && { id: latest.id } };
    }),
    'GET /api/havs/daily/range': forWearers((asked) => ({
      success: true,
      items: rowsOfOperative(asked, dayAsked(asked, 'start'), dayAsked(asked, 'end')),
    })),

    'GET /api/havs/daily/sites': forSupervisors((asked) => ({
      success: true,
      items: siteRows(dailyRows(asked, dayAsked(asked))),
    })),
    'GET /api/havs/supervisor/summary': forSupervisors((asked) => ({
      success: true,
      items: dailyRows(asked, dayAsked(asked)).sort(byRisk),
    })),
  },
});
