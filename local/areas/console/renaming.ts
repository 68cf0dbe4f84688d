import type { Reach } from '../../store.ts';
import { siteFolders, siteOfFolder } from '../drive/records.ts';

/**
 * Records name a site by its code and a person by their address. When either is corrected, all of them have to follow:
 * a site without its registers or a person without today's exposure looks safe.
 */

const keptUnderSiteOrPerson = [
  'alerts_register',
  'commercial_reports',
  'corrective_actions',
  'daily-form-submissions',
  'drive-files',
  'expense-claims',
  'folder_packs',
  'form-signatures',
  'hazards',
  'incidents_register',
  'induction_invites',
  'induction_templates',
  'inductions',
  'location_pings',
  'mileage-trips',
  'permits_register',
  'plant_assets',
  'plant_register',
  'rams_register',
  'rams_reviews',
  'site_block_documents',
  'site_events',
  'site_members',
  'site_subcontractors',
  'temporary_works',
  'toolbox_talks_register',
  'training_records',
  'vault-files',
  'visitor_invites',
  'visits',
  'wearable-sessions',
];
const siteFields = ['site_id', 'siteId', 'site'];
const personFields = ['user_email', 'operative_email', 'reported_by'];

type Fields = Record<string, unknown>;

function recordsNaming({ store, company }: Reach, fields: readonly string[], name: string | number) {
  return keptUnderSiteOrPerson.flatMap((kind) => {
    const records = store.untyped<Fields>(kind, company);
    return records.all().flatMap((record) => {
      const naming = fields.filter((field) => record[field] === name);
      return naming.length > 0 ? { records, id: record.id, naming } : [];
    });
  });
}

function rename(reach: Reach, fields: readonly string[], from: string, to: string) {
  for (const { records, id, naming } of recordsNaming(reach, fields, from))
    records.change(id, Object.fromEntries(naming.map((field) => [field, to])));
}

export const renamePerson = (reach: Reach, from: string, to: string) => rename(reach, personFields, from, to);

/** To be called while the site still has its former code. */
export function renameSite(reach: Reach, from: string, to: string) {
  renameFolder(reach, 'hazard_attachments', 'stored_filename', from, to);
  renameFolder(reach, 'rams_files', 'path', from, to);
  rename(reach, siteFields, from, to);
}

/** A kept path leads through the site's folder, whose name begins with the code. */
function renameFolder({ store, company }: Reach, kind: string, field: string, from: string, to: string) {
  const sites = siteFolders({ store, company });
  const records = store.untyped<Fields>(kind, company);
  for (const record of records.all()) {
    const [owner, folder = '', ...rest] = String(record[field]).split('/');
    if (siteOfFolder(sites, folder) === from)
      records.change(record.id, { [field]: [owner, to + folder.slice(from.length), ...rest].join('/') });
  }
}

export const hasRecords = (reach: Reach, site: { id: number; site_id: string }) =>
  recordsNaming(reach, siteFields, site.site_id).length > 0 || recordsNaming(reach, ['site_pk'], site.id).length > 0;
