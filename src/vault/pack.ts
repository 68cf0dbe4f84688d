/** The folder pack. A main folder's title is also its id and its segment in folder paths. */

export interface VaultFolder {
  id: string;
  iso: string;
  icon: string;
  sub: string[];
  color?: string;
  fg?: string;
}

const DEFAULT_SITE_PACK: readonly VaultFolder[] = [
  {
    id: '1.0 SITE ADMINISTRATION',
    iso: 'ADMIN',
    icon: 'AD',
    sub: ['Site Setup', 'Inductions', 'Competence', 'Permits & Licences', 'Meeting Minutes', 'Correspondence'],
  },
  {
    id: '2.0 HEALTH & SAFETY (ISO 45001)',
    iso: 'ISO_45001',
    icon: 'HS',
    sub: [
      'RAMS',
      'Toolbox Talks',
      'Safety Briefings',
      'Near Miss',
      'Accidents / Incidents',
      'Permits',
      'Inspections',
      'Emergency',
    ],
  },
  {
    id: '3.0 QUALITY ASSURANCE (ISO 9001)',
    iso: 'ISO_9001',
    icon: 'QA',
    sub: [
      'ITPs',
      'Inspection Records',
      'NCRs',
      'Permits to Proceed',
      'Test Certificates',
      'Before & After Photos',
      'Sign-Offs',
    ],
  },
  {
    id: '5.0 TEMPORARY WORKS',
    iso: 'ISO_9001',
    icon: 'TW',
    sub: ['Designs', 'Checks', 'Permits', 'Briefings', 'Inspections', 'Registers'],
  },
  {
    id: '6.0 PLANT & EQUIPMENT',
    iso: 'ISO_45001',
    icon: 'PE',
    sub: ['Plant Register', 'LOLER', 'PUWER', 'Pre-Use Checks', 'Service Records', 'Defects', 'Handover'],
  },
  {
    id: '8.0 COMMUNICATION & COORDINATION',
    iso: 'ADMIN',
    icon: 'CC',
    sub: ['RFIs', 'Technical Queries', 'Stakeholder', 'Utilities', 'Programme', 'Daily Briefs'],
  },
  {
    id: '9.0 COMMERCIAL & CONTRACTUAL',
    iso: 'COMMERCIAL',
    icon: '£',
    sub: ['Orders', 'Variations', 'Applications', 'Invoices', 'Delivery Notes', 'Timesheets', 'Dayworks'],
  },
  {
    id: '10.0 FINAL DOCUMENTATION',
    iso: 'FINAL',
    icon: 'FD',
    sub: ['As-Builts', 'O&M Manuals', 'Handover Pack', 'Final Sign-Off', 'Archive'],
  },
  {
    id: 'DRAWINGS',
    iso: '',
    icon: 'DW',
    sub: ['Issued for Construction', 'Revisions', 'Marked-Up', 'Specs', 'Photos / Surveys'],
  },
];

export function packFrom(stored: Partial<VaultFolder>[]): VaultFolder[] {
  const folders = stored
    .filter(({ id }) => id && typeof id === 'string')
    .map((folder) => ({
      iso: '',
      icon: '',
      ...folder,
      id: folder.id!,
      sub: Array.isArray(folder.sub) ? folder.sub : [],
    }));
  return folders.length > 0 ? folders : structuredClone([...DEFAULT_SITE_PACK]);
}

const colourOr = (usual: string, stored = '') => (/^#[\da-f]{6}$/i.test(stored) ? stored : usual);

export const coloursOf = ({ color, fg }: VaultFolder) => ({
  background: colourOr('#f1f5f9', color),
  color: colourOr('#0f172a', fg),
});

export const nameWithoutNumber = (id: string) => id.replace(/^[\d.\s]+/, '');

export function renamed(id: string, entry: string) {
  const name = entry.trim();
  return name ? [/^[\d.]+/.exec(id)?.[0], name].filter(Boolean).join(' ') : id;
}
