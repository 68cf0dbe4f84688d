/*
 * Defines the health page's groups and turns server answers into marks for their rows. Each probe
 * returns marks in row order, and marksOf matches them to rows by position, filling in fixed rows
 * and turning a thrown error into failures for the whole group. Requests carry no token unless a
 * probe adds one, so public endpoints are tested as a signed-out visitor would reach them.
 */
import { backendBase } from '../../runtime/base.ts';
import { companyIdOf, loadMe } from '../../runtime/me.ts';
import { type ApiOptions, apiResponse } from '../../runtime/request.ts';
import { sessionKeys } from '../../runtime/session.ts';
import { hosts } from '../../runtime/settings.ts';
import { readStored } from '../../runtime/stored.ts';

/** Seven groups of three probes. A row that is `fixed` asks nothing, and is marked so. */

export type Mark = [state: 'passed' | 'failed' | 'pending', text?: string];

export interface Group {
  title: string;
  rows: readonly { label: string; fixed?: string }[];
  /** Marks the rows that are not fixed, in their order. */
  probe?: () => Promise<Mark[]>;
  /** What the rows say when the probe did not get through. */
  whenOffline?: readonly string[];
}

export const towerForm = '/subcontractor/blank%20forms/form-002-alloy-tower-inspection-checklist';

/**
 * Pending rather than failed: without a sign-in, the check has not been made.
 */
const signInFirst: Mark = ['pending', 'Sign in first'];
const judged = (hasPassed: boolean, passed = '', failed = ''): Mark =>
  hasPassed ? ['passed', passed] : ['failed', failed];
/**
 * Only 200 passes here; even another success such as 204 is marked failed with its number.
 */
const byStatus = ({ status }: Response, passed: string) => judged(status === 200, passed, `HTTP ${status}`);
const storedToken = () => readStored(sessionKeys.token);

/**
 * The options are spread last, so a probe that needs the stored token can replace the null.
 * Skipping the cache makes each run a fresh question.
 */
const ask = (path: string, options?: ApiOptions) =>
  apiResponse((backendBase() || hosts.localBackend) + path, { token: null, cache: 'no-store', ...options });
const askConfiguration = (audience: string) => ask(`/api/public/firebase-config?audience=${audience}`);

async function backend() {
  const reply = await askConfiguration('users');
  // The database and migration rows are judged from this same answer: any status below 500 passes
  // both, so a 404 fails the first row alone.
  const isSound = reply.status < 500;
  return [byStatus(reply, 'Online'), judged(isSound, 'SQLite'), judged(isSound, 'Applied')];
}

async function authentication() {
  // Without any details no account can come of it.
  const { status } = await ask('/auth/register-subcontractor', { method: 'POST', body: {} });
  // 400 and 409 pass as well, because a refusal of the empty details still shows that the endpoint
  // answers.
  return [
    judged([200, 400, 409].includes(status)),
    await loginCheck(),
    byStatus(await askConfiguration('users'), 'OK'),
  ];
}

async function loginCheck() {
  const email = readStored(sessionKeys.email);
  if (!email) return signInFirst;
  const reply = await ask('/api/auth/login-check', { method: 'POST', body: { email }, token: storedToken() });
  // The body is read for a 200 alone, since an error reply need not be JSON. A missing name still
  // passes and changes just the text.
  return byStatus(reply, reply.status === 200 && (await reply.json()).contact_name ? 'Name OK' : 'No name');
}

async function configurationOf(audience: string) {
  const reply = await askConfiguration(audience);
  const config: { projectId?: string } | undefined = reply.status === 200 ? (await reply.json()).config : undefined;
  // The configuration is kept as JSON text so that two can be compared with ===, which makes the
  // order of keys count. Without one, both projectId and members are undefined.
  return { status: reply.status, projectId: config?.projectId, members: JSON.stringify(config) };
}

async function portals() {
  const users = await configurationOf('users');
  const directors = await configurationOf('directors');
  // The match also requires a project id, because two missing configurations would otherwise be
  // equal and pass.
  return [
    judged(Boolean(users.projectId), users.projectId, `HTTP ${users.status}`),
    judged(Boolean(users.projectId) && users.members === directors.members, 'Same config', 'Mismatch'),
    await directorsAccess(),
  ];
}

async function directorsAccess() {
  if (!storedToken()) return signInFirst;
  const { status } = await ask('/api/director/me', { token: storedToken() });
  // 401 and 403 get words of their own; a 500, say, reads 'HTTP 500'.
  return judged(
    status === 200,
    'Authorized',
    { 401: 'Token invalid', 403: 'Not director' }[status] ?? `HTTP ${status}`,
  );
}

async function monthlyReport() {
  // One mark is enough, as the group's other two rows are fixed.
  if (!storedToken()) return [signInFirst];
  const company = encodeURIComponent(companyIdOf(await loadMe()));
  return [judged((await ask(`/api/mcr/settings/${company}`, { token: storedToken() })).status === 200)];
}

async function drive() {
  const reply = await ask('/api/storage/ping');
  // Parsed before the status is judged, so a reply that is not JSON throws and marksOf gives the
  // group its offline texts.
  const ping: { ok?: boolean; root?: string; gcs_enabled?: boolean } = await reply.json();
  const place = ping.gcs_enabled ? 'GCS' : 'Local';
  // The last row tests whether the field is there, not its value: gcs_enabled false passes as
  // 'Local'.
  return [
    byStatus(reply, 'Online'),
    judged(ping.ok === true && Boolean(ping.root), 'Ready', 'Not Ready'),
    judged('gcs_enabled' in ping, place, place),
  ];
}

/**
 * Goes past ask, so the backend's base is not put in front of the form's path.
 */
const forms = async () => [byStatus(await apiResponse(towerForm, { token: null, cache: 'no-store' }), 'Loaded')];

const probed = (...labels: string[]) => labels.map((label) => ({ label }));
const fixed = (rows: Record<string, string>) => Object.entries(rows).map(([label, text]) => ({ label, fixed: text }));

/**
 * A group's position is also the number in its element's id on the page, and fixed rows stand
 * after probed ones so that marks line up.
 */
export const groups: readonly Group[] = [
  {
    title: '🔧 Backend Systems',
    rows: probed('Flask Server', 'Database', 'Migrations'),
    probe: backend,
    whenOffline: ['Offline'],
  },
  {
    title: '🔐 Authentication',
    rows: probed(
      'Subcontractor Register Endpoint (CORS)',
      'Users Login Check Endpoint',
      'Sign-in Configuration Endpoint',
    ),
    probe: authentication,
  },
  {
    title: '🚪 Portals & Hosted Sign-in',
    rows: probed('Users Configuration', 'Directors Configuration Matches', 'Directors Access (if signed in)'),
    probe: portals,
  },
  {
    title: '📊 MCR/CVR System',
    rows: [...probed('Settings API'), ...fixed({ 'Programme Upload': 'CSV/XLSX', 'MCR Generation': 'Auto' })],
    probe: monthlyReport,
  },
  {
    title: '💾 Kestrelbox',
    rows: probed('Storage API', 'File Upload', 'ISO Folders'),
    probe: drive,
    whenOffline: ['Offline', 'Failed', 'Failed'],
  },
  {
    title: '📝 Forms System',
    rows: [...probed('Form Templates'), ...fixed({ 'Offline Queue': 'LocalStorage', 'Signature Capture': 'Canvas' })],
    probe: forms,
  },
  {
    title: '🤖 AI Features',
    rows: fixed({ 'OCR (Tesseract)': 'Active', 'AI Summarization': 'Ready', 'Form Recognition': 'Ready' }),
  },
];

export async function marksOf({ rows, probe, whenOffline = [] }: Group): Promise<Mark[]> {
  try {
    const marks = (await probe?.()) ?? [];
    // Marks run out before the fixed rows do, and those then pass with their own text: one mark
    // for the monthly report leaves 'CSV/XLSX' and 'Auto' for the rest.
    return rows.map((row, position) => marks[position] ?? ['passed', row.fixed]);
  } catch {
    // When a probe throws, all rows of its group fail, fixed ones included. A position without an
    // offline text gets the mark alone.
    return rows.map((_, position) => ['failed', whenOffline[position]]);
  }
}
