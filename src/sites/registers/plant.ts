import { asText } from '../../runtime/text.ts';
import { openKestrelboxPlantFolder } from '../profile/drive-folders.ts';
import { site } from '../profile/open-site.ts';
import { type Change, ownName } from './changes.ts';
import type { Register, RegisterItem } from './definition.ts';
import { firstOf, statusText } from './entries.ts';
import { mountRegister } from './register.ts';

/** Plant and equipment on the site, with its certificates and defects. */

interface PlantItem extends RegisterItem {
  plant_name?: string;
  name?: string;
  plant_number?: string;
  plant_type?: string;
  location_zone?: string;
  assigned_operative?: string;
  defects_open_count?: number | string;
  has_certificates_attention?: boolean;
  defects?: { id: number | string; status?: string }[];
}

const plantRegisterAddPrompt: Change<undefined> = {
  label: 'Add plant',
  path: 'create',
  prompts: () => [
    { field: 'plant_name', text: 'Plant name:', required: 'Plant name is required' },
    { field: 'plant_number', text: 'Plant ID / number (optional):' },
    { field: 'serial_number', text: 'Serial number (optional):' },
  ],
  fields: () => ({ status: 'ACTIVE' }),
  progress: 'Creating…',
  done: 'Plant added.',
  failure: 'Create failed:',
};

const plantRegisterAssignPrompt: Change<PlantItem> = {
  label: 'Assign',
  isRare: true,
  path: 'assign',
  prompts: ({ assigned_operative, location_zone }) => [
    { field: 'assigned_operative', text: 'Assign to operative (optional):', answer: asText(assigned_operative) },
    { field: 'location_zone', text: 'Location / zone (optional):', answer: asText(location_zone) },
  ],
  progress: 'Saving…',
  done: 'Assigned.',
  failure: 'Assign failed:',
};

const plantRegisterUploadCertPrompt: Change<PlantItem> = {
  label: 'Upload cert',
  path: 'certificate/upload',
  prompts: () => [
    {
      field: 'certificate_type',
      text: 'Certificate type (e.g. LOLER / PUWER):',
      answer: 'LOLER',
      required: 'Certificate type is required',
    },
    { field: 'issue_date', text: 'Issue date (optional, YYYY-MM-DD):' },
    { field: 'expiry_date', text: 'Expiry date (optional, YYYY-MM-DD):' },
  ],
  file: {
    accept: [
      'application/pdf',
      'application/msword',
      'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
      'image/*',
      '.pdf,.doc,.docx,.png,.jpg,.jpeg',
    ].join(','),
    fromCamera: true,
  },
  fields: () => ({ company_id: site.companyId }),
  progress: 'Uploading…',
  done: 'Certificate uploaded.',
  failure: 'Upload failed:',
};

const plantRegisterReportDefectPrompt: Change<PlantItem> = {
  label: 'Report defect',
  path: 'defect/report',
  prompts: () => [
    { field: 'description', text: 'Defect description:', required: 'Description is required' },
    { field: 'reported_by', text: 'Reported by (optional):', answer: ownName() },
  ],
  progress: 'Reporting…',
  done: 'Defect reported.',
  failure: 'Report failed:',
};

const plantRegisterCloseDefectPrompt: Change<PlantItem> = {
  label: 'Close defect',
  isRare: true,
  path: 'defect/status',
  prompts: ({ defects = [] }) => {
    const open = defects.filter(({ status }) => statusText(status) !== 'CLOSED');
    const [first, ...others] = open.map(({ id }) => asText(id));
    if (first === undefined) return 'No open defects to close.';
    const isOnlyOne = others.length === 0;
    return [
      {
        field: 'defect_id',
        text: 'Defect ID to close:',
        answer: first,
        required: 'Missing defect id',
        isGiven: isOnlyOne,
      },
    ];
  },
  confirm: 'Close this defect?',
  fields: () => ({ status: 'CLOSED' }),
  progress: 'Closing…',
  done: 'Defect closed.',
  failure: 'Close failed:',
};

const plantRegisterOffHire: Change<PlantItem> = {
  label: 'Off hire',
  isRare: true,
  path: 'status',
  confirm: 'Set this plant to OFF HIRE?',
  fields: () => ({ status: 'OFF_HIRE', date_off_hired: new Date().toISOString() }),
  progress: 'Updating…',
  done: 'Off hire.',
  failure: 'Update failed:',
};

const plantRegisterActivate: Change<PlantItem> = {
  label: 'Activate',
  isRare: true,
  path: 'status',
  fields: () => ({ status: 'ACTIVE' }),
  progress: 'Updating…',
  done: 'Active.',
  failure: 'Update failed:',
};

const openDefects = (item: PlantItem) => Number(item.defects_open_count ?? 0) || 0;

const plant: Register<PlantItem> = {
  path: 'plant',
  title: 'Plant & equipment register',
  id: 'modulePlantRegister',
  prefix: 'plantRegister',
  filter: {
    key: 'plant_filter',
    selectId: 'plant_register_filter',
    options: {
      all: 'All',
      active: 'Active',
      off_hire: 'Off hire',
      defects_open: 'Defects open',
      certificates_attention: 'Certificates attention',
    },
    matches: (item, filter) => {
      if (filter === 'defects_open') return openDefects(item) > 0;
      if (filter === 'certificates_attention') return item.has_certificates_attention === true;
      return filter === 'all' || statusText(item.status, 'ACTIVE') === filter.toUpperCase();
    },
  },
  limit: 200,
  emptyText: 'No plant register items found for this site.',
  missingRef: 'Missing plant ref',
  folder: { label: 'Open Plant folder', open: openKestrelboxPlantFolder },
  counters: {
    plant_active: 'active',
    plant_off_hire: 'off hire',
    plant_defects_open: 'defects open',
    plant_certificates_expiring: 'cert attention',
  },
  create: plantRegisterAddPrompt,
  viewLabel: 'View',
  buttons: [
    plantRegisterAssignPrompt,
    plantRegisterUploadCertPrompt,
    plantRegisterReportDefectPrompt,
    plantRegisterCloseDefectPrompt,
    plantRegisterOffHire,
    plantRegisterActivate,
  ],
  entryText: (item) => ({
    title: firstOf(item.plant_name, item.name),
    status: statusText(item.status, 'ACTIVE'),
    facts: [
      [
        `No ${firstOf(item.plant_number)}`,
        `Type ${firstOf(item.plant_type)}`,
        `Location ${firstOf(item.location_zone)}`,
        `Assigned ${firstOf(item.assigned_operative)}`,
      ],
      [`Defects open ${openDefects(item)}`, `Certificates ${item.has_certificates_attention ? 'attention' : 'ok'}`],
    ],
  }),
};

export const mount = mountRegister(plant);
