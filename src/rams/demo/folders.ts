/** How the demonstration's vault is laid out. */

type FolderGroups = Record<string, readonly string[]>;

/**
 * The group names are also the first part of every path, so a group renamed here must be renamed
 * too where a path is written out by hand: safetyFolder below, and drawingsFolder and
 * contractsFolder in rules.ts.
 */
const ISO_FOLDERS_DEFAULT: FolderGroups = {
  '1. Project Admin': ['Contracts', 'Programme', 'Stakeholders'],
  '2. Design & Drawings': ['Issued for Construction', 'Revisions', 'Utilities'],
  '3. Commercial': ['Valuations', 'Variations', 'Notices'],
  '4. Health & Safety': ['RAMS', 'Briefings', 'Inductions', 'Permits', 'Incidents'],
  '5. Quality (ISO 9001)': ['ITPs', 'Check Sheets', 'NCRs'],
  '6. Environment (ISO 14001)': ['Waste', 'Spill Kits', 'Aspects & Impacts'],
  '7. OH&S (ISO 45001)': ['Competence', 'Plant', 'LOLER/PUWER'],
};

/**
 * The groups in more are spread over the default ones: a new name goes to the end, while a name
 * already in use would replace that group's subfolders where it stands. An unknown preset key
 * leaves the defaults alone.
 */
export const ISO_PRESETS: Record<string, { label: string; more?: FolderGroups }> = {
  default: { label: 'Default (ISO 9001 / 14001 / 45001)' },
  chass: { label: 'CHAS + ISO', more: { '8. CHAS': ['Policies', 'Evidence', 'Audit'] } },
  constructionline: {
    label: 'Constructionline Gold + ISO',
    more: { '8. Constructionline Gold': ['Evidence', 'Policies', 'Audit'] },
  },
};

export const safetyFolder = '/4. Health & Safety';
export const ramsFolder = `${safetyFolder}/RAMS`;

/** Every folder of a preset, each group before its subfolders. */
export const flattenFolders = (preset: string) =>
  Object.entries({ ...ISO_FOLDERS_DEFAULT, ...ISO_PRESETS[preset]?.more }).flatMap(([group, subfolders]) => [
    { name: group, path: `/${group}`, isGroup: true },
    ...subfolders.map((name) => ({ name, path: `/${group}/${name}`, isGroup: false })),
  ]);
