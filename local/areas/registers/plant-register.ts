import { area, type AskedByUser, type Demo, forStaff, refuse } from '../../area.ts';
import { sitesOf } from '../sites/records.ts';
import {
  authorOf,
  certificateGaps,
  entryAsked,
  fileEntry,
  fileEvidence,
  logEvent,
  openDefects,
  plantCalled,
  type PlantItem,
  register,
} from './records.ts';

/** The plant on a site, with its certificates and defects. */

const needsCertificate = (item: PlantItem) => certificateGaps(item).length > 0;

function list(asked: AskedByUser) {
  const { query } = asked;
  const plant = register(asked, 'plant').all({ site_id: query.get('site_id') ?? '' });
  const having = (status: string) => plant.filter((item) => item.status === status).length;
  return {
    ok: true,
    items: plant
      .map((item) => ({
        ...item,
        defects_open_count: openDefects(item).length,
        has_certificates_attention: needsCertificate(item),
      }))
      .reverse()
      .slice(0, Number(query.get('limit')) || 200),
    counters: {
      plant_active: having('ACTIVE'),
      plant_off_hire: having('OFF_HIRE'),
      plant_defects_open: plant.reduce((sum, item) => sum + openDefects(item).length, 0),
      plant_certificates_expiring: plant.filter(needsCertificate).length,
    },
  };
}

function change(asked: AskedByUser, changes: Partial<PlantItem>, event: string) {
  const item = entryAsked(asked, 'plant');
  register(asked, 'plant').change(item.id, changes);
  logEvent(asked, item.site_id, `${plantCalled(item)}: ${event}`);
}

export default area({
  after: ['sites/sites'],
  routes: {
    'GET /api/plant/register': forStaff(list),
    'POST /api/plant/register/create': forStaff((asked) => {
      if (!asked.body.plant_name) throw refuse(400, 'Plant needs a name');
      const item = fileEntry(asked, 'plant', { ...asked.body, status: 'ACTIVE' });
      logEvent(asked, item.site_id, `${plantCalled(item)}: added by ${authorOf(asked)}`);
      return { ok: true, ref: item.ref };
    }),
    'POST /api/plant/register/assign': forStaff((asked) => {
      const { assigned_operative = null, location_zone = null } = asked.body;
      change(asked, { assigned_operative, location_zone }, `assigned to ${assigned_operative ?? 'nobody'}`);
    }),
    'POST /api/plant/register/status': forStaff((asked) => {
      const { status, date_off_hired = null } = asked.body;
      if (!['ACTIVE', 'OFF_HIRE'].includes(status)) throw refuse(400, 'This status cannot be set');
      change(asked, { status, date_off_hired }, status === 'ACTIVE' ? 'on hire' : 'off hire');
    }),
    'POST /api/plant/register/certificate/upload': forStaff(async (asked) => {
      const { certificate_type, issue_date, expiry_date } = asked.body;
      const item = entryAsked(asked, 'plant');
      const { certificates = [] } = item;
      await fileEvidence(asked, item, 'plant');
      // A new certificate takes the place of the one that ran out.
      const others = certificates.filter((certificate) => certificate.certificate_type !== certificate_type);
      const added = { certificate_type, issue_date, expiry_date };
      change(asked, { certificates: [...others, added] }, `${certificate_type} certificate uploaded`);
    }),
    'POST /api/plant/register/defect/report': forStaff((asked) => {
      const { description, reported_by = null } = asked.body;
      if (!description) throw refuse(400, 'A defect needs a description');
      const { defects = [] } = entryAsked(asked, 'plant');
      const id = 1 + Math.max(0, ...defects.map((defect) => defect.id));
      const defect = { id, description, reported_by, reported_at: new Date().toISOString(), status: 'OPEN' };
      change(asked, { defects: [...defects, defect] }, `defect reported: ${description}`);
    }),
    'POST /api/plant/register/defect/status': forStaff((asked) => {
      const { defects = [] } = entryAsked(asked, 'plant');
      const closed = defects.find(({ id }) => String(id) === String(asked.body.defect_id));
      if (!closed) throw refuse(404, 'There is no such defect');
      const { status } = asked.body;
      const changed = defects.map((defect) => (defect === closed ? { ...defect, status } : defect));
      change(asked, { defects: changed }, `defect ${String(status).toLowerCase()}: ${closed.description}`);
    }),
  },
  seed(demo: Demo) {
    const { site_id } = sitesOf(demo).first({})!;
    const reported_by = demo.person('supervisor').contact_name;
    const add = (days: number, item: Pick<PlantItem, 'plant_name'> & Partial<PlantItem>) =>
      fileEntry(demo, 'plant', { site_id, status: 'ACTIVE', saved_at: demo.inDays(days), ...item });
    const loler = (days: number) => [{ certificate_type: 'LOLER', expiry_date: demo.inDays(days).slice(0, 10) }];
    add(-90, {
      plant_name: '13 t excavator',
      plant_number: 'EX-14',
      plant_type: 'Excavator',
      location_zone: 'Grid C',
      assigned_operative: 'Chidi Eze',
      certificates: loler(120),
    });
    add(-60, {
      plant_name: 'Tower crane',
      plant_number: 'TC-2',
      plant_type: 'Crane',
      location_zone: 'West core',
      assigned_operative: 'Ewa Kowalska',
      certificates: loler(12),
    });
    add(-30, {
      plant_name: 'Dumper',
      plant_number: 'DU-7',
      plant_type: 'Dumper',
      location_zone: 'Haul road',
      defects: [
        {
          id: 1,
          description: 'Reversing alarm silent',
          reported_by,
          reported_at: demo.inDays(-1),
          status: 'OPEN',
        },
      ],
    });
    add(-80, { plant_name: 'Road plates', plant_number: 'RP-3', status: 'OFF_HIRE', date_off_hired: demo.inDays(-9) });
  },
});
