import { asRecord, asText } from '../../runtime/text.ts';
import type { PortalUser } from '../records.ts';

/** Which of the portal's modules each role may use. The matrix belongs to the browser and goes to no backend. */

// prettier-ignore
const moduleTable = [
  ['dashboard', 'Dashboard', 'Core', 'Access subcontractor dashboard & widgets.'],
  ['sites', 'Sites Hub + Geo-fence', 'Core', 'View/edit sites, tender/live/completed, upload drawings, nearest hospital.'],
  ['docs', 'Files Hub', 'Core', 'Site folders (ISO structure), upload/download, versioning, secure access.'],
  ['operatives', 'Operatives Hub', 'People', 'View assigned operatives, allocate to sites, emergency contacts.'],
  ['training_matrix', 'Competence', 'People', 'View competence records, expiry tracking, filters, reminders.'],
  ['card_scanner', 'Card Scanner + Upload', 'People', 'Camera/drag-drop upload of cards/certs, updates operative profiles.'],
  ['inductions', 'Inductions + Signatures', 'People', 'Create inductions, notify operatives, track signatures & reminders.'],
  ['ai_rams', 'AI RAMS Generator', 'Safety', 'Create RAMS from drawings + Q&A; add addendums; export PDF.'],
  ['toolbox_talks', 'AI Toolbox Talks', 'Safety', 'Generate toolbox talks from photos/notes; notify operatives to sign.'],
  ['near_miss', 'Near Miss & Observations', 'Safety', 'Report hazards, upload photos, actions, trends dashboard.'],
  ['audits', 'Safety / QA / Env Audits', 'Safety', 'ISO-aligned audits with evidence photos and action tracking.'],
  ['plant_manager', 'Plant Manager', 'Operations', 'Defects, inspections, reminders, LOLER/PUWER docs, assignment.'],
  ['forms_hub', 'Blank Forms Hub', 'Operations', 'Digital forms with autosave; upload attachments; routed approvals.'],
  ['finance', 'QS / Costs / Valuations', 'Commercial', 'Costs, labour/plant/materials, profit, forecasting (admin-only usually).'],
  ['buying', 'Buying / Procurement', 'Commercial', 'Requisitions, order numbers, POD/POC tracking, suppliers.'],
  ['admin', 'Administration', 'Admin', 'Company branding, users/invites, feature toggles, roles & access.'],
  ['export_backup', 'Export & Backup', 'Admin', 'Export configs, audit logs, compliance packs (demo button).'],
] as const;

export const MODULES = moduleTable.map(([key, name, section, desc]) => ({ key, name, section, desc }));
export type ModuleKey = (typeof MODULES)[number]['key'];

export interface MatrixRole {
  id: string;
  name: string;
  about: string;
  /** Opens for company administrators only. */
  requiresPassword?: boolean;
  perms: Record<ModuleKey, boolean>;
}

export interface RoleMatrix {
  roles: MatrixRole[];
}

const grants = (isGranted: (key: ModuleKey) => boolean) =>
  Object.fromEntries(MODULES.map(({ key }) => [key, isGranted(key)])) as MatrixRole['perms'];

const core: ModuleKey[] = ['dashboard', 'sites', 'docs'];
const coreAnd = (...keys: ModuleKey[]) => grants((key) => core.includes(key) || keys.includes(key));

const people = ['operatives', 'training_matrix'] as const;
const safety = ['inductions', 'ai_rams', 'toolbox_talks', 'near_miss', 'audits', 'forms_hub'] as const;
const commercial = [...people, 'finance', 'buying'] as const;

export const presets = {
  all: () => grants(() => true),
  none: () => grants(() => false),
  site: () => coreAnd(...people, ...safety, 'card_scanner', 'plant_manager'),
  safety: () => coreAnd(...people, ...safety, 'export_backup'),
  commercial: () => coreAnd(...commercial, 'export_backup'),
};

const contractWork = () => coreAnd(...commercial, 'ai_rams', 'toolbox_talks', 'audits', 'forms_hub');
const role = (id: string, name: string, about: string, perms: MatrixRole['perms']) => ({ id, name, about, perms });

export const defaultMatrix = (): RoleMatrix => ({
  roles: [
    {
      id: 'admin',
      name: 'Admin (Company Owner)',
      about: '🔐 Full access: configures roles, branding, ISO and tools. Company administrators only.',
      requiresPassword: true,
      perms: presets.all(),
    },
    role(
      'site_manager',
      'Site Manager',
      '👷 Sites, forms, inductions, RAMS requests, allocate operatives.',
      presets.site(),
    ),
    role(
      'site_supervisor',
      'Site Supervisor',
      '👔 Raise near misses, complete toolbox talks, supervise operatives, basic forms.',
      coreAnd(...people, 'card_scanner', 'toolbox_talks', 'near_miss', 'forms_hub'),
    ),
    role(
      'qs',
      'QS (Quantity Surveyor)',
      '📊 Costs, valuations, labour/plant/materials, profit, forecasting.',
      contractWork(),
    ),
    role('buyer', 'Buyer', '🛒 Procurement, POD/POC, order numbers, suppliers, requisitions.', coreAnd('buying')),
    role(
      'operative',
      'Site Operative',
      '👤 Sign forms, view assigned site info, upload certs if allowed.',
      coreAnd('training_matrix', 'card_scanner'),
    ),
    role(
      'safety',
      'Safety Manager',
      '🦺 Audits, toolbox talks, RAMS oversight, near miss analytics.',
      presets.safety(),
    ),
    role(
      'engineer',
      'Engineer',
      '⚙️ View drawings/docs, contribute method steps, site info.',
      coreAnd('ai_rams', 'forms_hub'),
    ),
    role(
      'contracts',
      'Contracts Manager',
      '📝 Commercial visibility, approvals, programme + compliance.',
      contractWork(),
    ),
    role(
      'plant',
      'Plant Manager',
      '🚜 Plant defects, inspections, LOLER/PUWER compliance.',
      coreAnd('plant_manager', 'forms_hub'),
    ),
  ],
});

/** A module that is newer than the stored matrix begins ungranted. Undefined for what is no matrix. */
export function repaired({ roles }: { roles?: unknown }): RoleMatrix | undefined {
  if (!Array.isArray(roles) || !roles.every((entry) => typeof entry === 'object' && entry !== null)) return undefined;
  return {
    roles: roles.map(({ id, name, about, requiresPassword, perms }) => ({
      id: asText(id),
      name: asText(name),
      about: asText(about),
      requiresPassword,
      perms: grants((key) => asRecord(perms)[key] === true),
    })),
  };
}

export const grantedCount = ({ perms }: MatrixRole) => Object.values(perms).filter(Boolean).length;

/** Users by their role, under the name of the first role of the matrix that holds it. */
export function groupsOf(users: readonly PortalUser[], { roles }: RoleMatrix) {
  const groups = new Map<string, PortalUser[]>();
  for (const user of users) {
    const value = user.role || 'unassigned';
    if (!groups.has(value)) groups.set(value, []);
    groups.get(value)!.push(user);
  }
  const nameOf = (value: string) => roles.find(({ name }) => name.toLowerCase().includes(value.toLowerCase()))?.name;
  return [...groups].map(([value, members]) => ({ heading: nameOf(value) ?? value, members }));
}
