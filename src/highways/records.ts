/*
 * Holds the shapes of highways jobs, packs and templates, with the functions that build, complete
 * and rate them; none of them touches storage. A new job comes from newJob, a stored one passes
 * through completed, and a template through withRequirements. After that packStatus can compare
 * the two without checking for missing parts, and packTone turns its percentage into a colour.
 */
import type { Tone } from '../ui/badge.ts';

/** Short reactive jobs on the highway, each with the pack of evidence that its client asks for. */

export const workTypes = [
  'Lighting fault repair',
  'Sign fault repair',
  'Cable pull / jointing',
  'Feeder pillar works',
  'Column installation',
  'Reactive maintenance',
];
export const priorities = ['Normal', 'Urgent', 'Emergency'];
export const jobStatuses = ['Open', 'In Progress', 'Ready', 'Closed'];
export const teamRoles = ['Operative', 'Supervisor', 'Tester', 'Driver'];

export interface HighwaysJob extends JobOrder {
  id: string;
  createdAt: string;
  status: string;
  pack: WorksPack;
  team: JobTeamMember[];
}

export interface JobOrder {
  workType: string;
  client: string;
  orderText: string;
  locationText: string;
  priority: string;
  templateId: string;
}

export interface WorksPack {
  rams: { text: string; signedBy: string; signedAt: string };
  qa: { pre: string[]; post: string[]; notes: string };
  photos: { before: PackPhoto[]; after: PackPhoto[] };
  kit: { plant: string[]; tools: string[]; materials: string[] };
  /** References into the picture store; older jobs hold the pictures themselves. */
  sigs: { supervisor: string; operative: string };
}

export interface PackPhoto {
  /** Like a signature: a reference, or in older jobs a data URL. */
  data: string;
  ts: string;
  lat: number | null;
  lng: number | null;
}

export interface JobTeamMember {
  name: string;
  role: string;
  ts: string;
}

export interface PackTemplate {
  id: string;
  name: string;
  photos_before: number;
  photos_after: number;
  qa_pre: number;
  qa_post: number;
}

export interface PackLibraryEntry {
  id: string;
  jobId: string;
  createdAt: string;
  pct: number;
}

export interface JobSuggestion {
  work_type?: string;
  client?: string;
  locations?: string[];
}

export const defaultTemplate: PackTemplate = {
  id: 'T-DEFAULT',
  name: 'Default (Highways)',
  photos_before: 3,
  photos_after: 3,
  qa_pre: 1,
  qa_post: 1,
};

/**
 * A function and not a constant, because completed writes into the result: each job needs its own
 * lists and objects.
 */
export const defaultPack = (): WorksPack => ({
  rams: { text: '', signedBy: '', signedAt: '' },
  qa: { pre: [], post: [], notes: '' },
  photos: { before: [], after: [] },
  kit: { plant: [], tools: [], materials: [] },
  sigs: { supervisor: '', operative: '' },
});

export function uid(prefix = 'JOB', randomDigits = 5) {
  // The slice drops the leading "0." of the fraction. With the usual five digits, uid('HW') gives
  // HW-, the clock in base 36, a dash and up to five random characters, all in capitals.
  const random = Math.random()
    .toString(36)
    .slice(2, 2 + randomDigits);
  return `${prefix}-${Date.now().toString(36)}-${random}`.toUpperCase();
}

/**
 * The order is spread before status, pack and team, so a new job starts open and empty whatever
 * else the order object carries.
 */
export const newJob = (order: JobOrder): HighwaysJob => ({
  id: uid('HW'),
  createdAt: new Date().toISOString(),
  ...order,
  status: 'Open',
  pack: defaultPack(),
  team: [],
});

/** A stored job may lack any of its parts. */
export function completed(stored: Partial<HighwaysJob>): HighwaysJob {
  const texts = { id: '', createdAt: '', workType: '', client: '', orderText: '', locationText: '' };
  // Stored values come last and win; the empty texts fill only the keys that are absent.
  const job = { ...texts, priority: '', templateId: '', status: '', ...stored };
  const pack = defaultPack();
  // Fills in one level down: a stored rams with nothing but a text still gets an empty signedBy.
  // Object.assign ignores undefined, so a part that is absent keeps its defaults.
  for (const part of Object.keys(pack) as (keyof WorksPack)[]) Object.assign(pack[part], stored.pack?.[part]);
  // Parts of a stored pack that defaultPack does not know are kept, while the completed parts
  // replace their stored forms.
  return { ...job, pack: { ...stored.pack, ...pack }, team: stored.team ?? [] };
}

export function withRequirements(template: Partial<PackTemplate> = defaultTemplate): PackTemplate {
  // A count that is absent, zero or not a number takes the default: photos_before of 0 becomes 3,
  // while the text '4' becomes 4.
  const needs = (what: keyof PackTemplate) => Number(template[what]) || Number(defaultTemplate[what]);
  return {
    id: template.id ?? '',
    name: template.name || 'Default',
    photos_before: needs('photos_before'),
    photos_after: needs('photos_after'),
    qa_pre: needs('qa_pre'),
    qa_post: needs('qa_post'),
  };
}

export function packStatus({ pack: { photos, rams, qa } }: HighwaysJob, template: PackTemplate) {
  const met = {
    beforeOk: photos.before.length >= template.photos_before,
    afterOk: photos.after.length >= template.photos_after,
    ramsOk: Boolean(rams.signedBy),
    qaOk: qa.pre.length >= template.qa_pre && qa.post.length >= template.qa_post,
  };
  // The four conditions weigh the same. A job that lacks one after photo but meets the rest has
  // done 3 and pct 75.
  const done = Object.values(met).filter(Boolean).length;
  // The total of 4 must match the number of conditions in met; a fifth condition needs both fours
  // changed, or pct could pass 100.
  return { ...met, done, total: 4, pct: Math.round((done / 4) * 100), template };
}

/**
 * Of the possible values, 100 is good, 50 and 75 are warn, and 0 and 25 take the tone given as
 * below.
 */
export const packTone = (pct: number, below: Tone = 'bad'): Tone => (pct === 100 ? 'good' : pct >= 50 ? 'warn' : below);
export const priorityTone = (priority: string): Tone =>
  priority === 'Emergency' ? 'bad' : priority === 'Urgent' ? 'warn' : 'good';

/** Zero is a place too: the meridian runs through London. */
export const coordinatesOf = ({ lat, lng }: PackPhoto) =>
  typeof lat === 'number' && typeof lng === 'number' ? `${lat.toFixed(5)}, ${lng.toFixed(5)}` : '';

/**
 * Collects the pictures of both photo lists and both signatures, so that deleting a job can forget
 * them all. Signatures not yet given are empty texts and drop out.
 */
export const picturesOf = ({ pack: { photos, sigs } }: HighwaysJob) =>
  [...photos.before, ...photos.after]
    .map(({ data }) => data)
    .concat(sigs.supervisor, sigs.operative)
    .filter(Boolean);

export const jobsAddress = '/subcontractor/highways/mobile-works-jobs';
export const jobAddress = (id: string) => `/subcontractor/highways/job?id=${encodeURIComponent(id)}`;
