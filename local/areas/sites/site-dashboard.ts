import { area, forStaff } from '../../area.ts';
import { registerCounters } from '../registers/records.ts';
import { siteAsked } from './records.ts';
import { peopleCounters } from './visits.ts';
import { commercialReports } from './quick-reports.ts';

/** One site at a glance. Every figure counts the records that the screens show behind it. */
export default area({
  routes: {
    'GET /api/sites/:id{[0-9]+}/dashboard': forStaff((asked) => {
      const site = siteAsked(asked);
      const { site_name, site_id, status, client_name, contract_manager, start_date, end_date, meta } = site;
      const openReports = (type: 'early_warning' | 'technical_query') =>
        commercialReports(asked).all({ site_id, type, status: 'OPEN' }).length;
      return {
        ok: true,
        generated_at: new Date().toISOString(),
        overview: {
          site_name,
          site_id,
          status,
          client_name,
          contract_manager,
          start_date,
          end_date,
          contract_no: meta.contract_no,
          principal_contractor: meta.principal_contractor,
          site_manager: {
            name: meta.site_manager_name,
            phone: meta.site_manager_phone,
            email: meta.site_manager_email,
          },
          project_value: meta.project_value,
        },
        counters: {
          ...peopleCounters(asked, site),
          ...registerCounters(asked, site_id),
          early_warnings_open: openReports('early_warning'),
          technical_queries_open: openReports('technical_query'),
        },
      };
    }),
  },
});
