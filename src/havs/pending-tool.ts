import { render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { isLocalDevelopment } from '../runtime/page.ts';
import { newestWins, reasonOf } from '../runtime/request.ts';
import { settings } from '../runtime/settings.ts';
import { counted, safeArray } from '../runtime/text.ts';
import { wireActions } from '../ui/actions.ts';
import { byId, input, typed } from '../ui/by-id.ts';
import { askYesNo } from '../ui/dialogs.ts';
import { markInvalid } from '../ui/field-error.ts';
import { emptyList, listContents } from '../ui/list-card.ts';
import { type ListState, recordList } from '../ui/record-list.ts';
import { growingList } from '../ui/table.ts';
import { pendingSession } from './pending-view.ts';
import type { ToolAssignment, ToolProfile, WearableSession } from './records.ts';
import { askWhoIsCalling, assignTool, havsData, havsResponse } from './requests.ts';
import { say, show } from './words.ts';

/** A session without a tool gives no exposure until somebody says here which tool it was. */

const access = () => ({ base: typed('backendBaseUrl'), token: typed('authorization') });
const confirmed = { succeedsBy: 'success' } as const;

let tools: ToolProfile[] = [];
let companyOfTools = '';
let list: ListState<WearableSession[]> = { is: 'loading' };
/** By session: what is chosen in one row stays while another is sent and the list comes anew. */
const chosen = new Map<number, string>();
const sending = new Set<number>();

function requiredCompany() {
  const company = typed('companyId');
  if (!company) {
    say('Company ID required', 'bad');
    markInvalid(input('companyId'));
  }
  return company;
}

async function pingApi() {
  const response = await havsResponse('/api/havs/ping', { credentials: 'same-origin' }, access()).catch(
    () => undefined,
  );
  if (response?.ok) show('apiPill', 'API: ok', 'good');
  else show('apiPill', response ? `API: HTTP ${response.status}` : 'API: error', 'bad');
}

const startToolRequest = newestWins();

async function loadTools() {
  const company_id = requiredCompany();
  if (!company_id) return;
  const isNewest = startToolRequest();
  if (company_id !== companyOfTools) [tools, companyOfTools] = [[], company_id];
  show('toolsState', 'Tools: loading…');
  try {
    const request = { ...confirmed, query: { company_id }, credentials: 'same-origin' } as const;
    const reply = await havsData<{ tools?: unknown }>('/api/havs/tools', request, access());
    if (!isNewest()) return;
    tools = safeArray(reply.tools);
    show('toolsState', `Tools: ${tools.length} loaded`);
    draw();
  } catch (error) {
    if (!isNewest()) return;
    show('toolsState', 'Tools: failed to load', 'bad');
    say(`Tool load failed: ${reasonOf(error)}`, 'bad');
  }
}

const filters = () => ({
  company_id: typed('companyId'),
  limit: typed('limit') || '50',
  operative_email: typed('operativeEmail') || undefined,
});

async function askForSessions(query = filters()) {
  void pingApi();
  const request = { ...confirmed, query };
  const reply = await havsData<{ items?: unknown }>('/api/wearables/sessions/pending-tool', request, access());
  return safeArray<WearableSession>(reply.items);
}

const loadSessions = recordList(
  () => askForSessions(),
  (state) => {
    list = state;
    if (state.is === 'failed') say(`Load failed: ${state.reason}`, 'bad');
    show('countPill', state.is === 'loaded' ? counted(state.reply.length, 'item') : '—');
    draw();
  },
  () => JSON.stringify(filters()),
);

/** The sessions of another company are named after its own tools, which may not have come with the first attempt. */
async function refresh() {
  const company = requiredCompany();
  const hasTools = company === companyOfTools && tools.length > 0;
  if (company) await Promise.all([hasTools ? undefined : loadTools(), loadSessions(true)]);
}

function draw() {
  const rows = (sessions: WearableSession[]) =>
    sessions.length === 0
      ? emptyList('No pending sessions found.')
      : growingList({
          length: sessions.length,
          view: (shown) => repeat(sessions.slice(0, shown), ({ id }) => id, row),
        });
  render(listContents(list, rows, start), byId('sessions'));
}

const row = (session: WearableSession) =>
  pendingSession({
    session,
    tools,
    chosen: chosen.get(session.id) ?? String(session.tool_id ?? ''),
    isSending: sending.has(session.id),
    choose: (toolId) => chosen.set(session.id, toolId),
    assign: (choice) => assign(session, choice),
    skip: () => skip(session),
  });

async function assign(session: WearableSession, choice: HTMLSelectElement) {
  const tool_id = Number(choice.value);
  if (tool_id) return send(session, { tool_id, tool_source: 'manual', tool_confidence: 1 });
  say('Pick a tool first', 'warn');
  markInvalid(choice);
}

async function skip(session: WearableSession) {
  const question = 'Mark as resolved without assigning a tool? (This clears needs_tool_confirm)';
  if (await askYesNo(question, { about: `Session #${session.id}`, verb: 'Mark as resolved' })) {
    await send(session, { tool_id: null, tool_source: 'skipped', tool_confidence: 0 });
  }
}

const mostSessions = 200;

/** Its wearer may have named the tool since the list was drawn, and must not lose the exposure again. */
async function isStillPending({ id, operative_email }: WearableSession) {
  const ofWearer = { ...filters(), operative_email: operative_email || undefined, limit: String(mostSessions) };
  const pending = await askForSessions(ofWearer);
  // A full list says nothing of what did not fit into it.
  return pending.length >= mostSessions || pending.some((session) => session.id === id);
}

async function send(session: WearableSession, assignment: Omit<ToolAssignment, 'company_id'>) {
  const company_id = requiredCompany();
  if (!company_id) return;
  const { id } = session;
  sending.add(id);
  draw();
  try {
    if (await isStillPending(session)) {
      await assignTool(id, { company_id, ...assignment }, access(), confirmed);
      say('Saved', 'good');
    } else say(`Session #${id} is no longer pending, so nothing was changed`, 'warn');
    await refresh();
  } catch (error) {
    say(`Assign failed: ${reasonOf(error)}`, 'bad');
  }
  sending.delete(id);
  draw();
}

async function devSessionLogin() {
  const body = { email: typed('operativeEmail') || settings.developmentEmail, role: 'admin' };
  try {
    const request = { ...confirmed, method: 'POST', body, errorFields: ['error', 'message'] };
    await havsData('/api/auth/session-login', request, access());
    say('Session ready', 'good');
    await refresh();
  } catch (error) {
    say(`Dev session failed: ${reasonOf(error)}`, 'bad');
  }
}

async function fillOwnCompany() {
  const field = input('companyId');
  const caller = await askWhoIsCalling().catch(() => undefined);
  if (caller?.company && field.value === field.defaultValue) field.value = caller.company;
}

async function start() {
  await fillOwnCompany();
  await refresh();
}

wireActions(byId('filters'), { refresh: { run: refresh }, reloadTools: { run: loadTools } });
byId('filters').addEventListener('keydown', ({ key, target }) => {
  if (key === 'Enter' && target instanceof HTMLInputElement) void refresh();
});
if (import.meta.env.DEV && settings.developmentLogin && isLocalDevelopment()) {
  byId('developmentSession').hidden = false;
  wireActions(byId('developmentSession'), { developmentSession: { run: devSessionLogin, busy: 'Signing in…' } });
}
draw();
void start();
