import { render } from 'lit-html';
import { newestWins, reasonOf } from '../runtime/request.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input, typed } from '../ui/by-id.ts';
import { options } from '../ui/choices.ts';
import { markInvalid } from '../ui/field-error.ts';
import { emptyList, failedLoad } from '../ui/list-card.ts';
import { whenSubmitted } from '../ui/submit.ts';
import { type Column, headline, recordTable } from '../ui/table.ts';
import type { ToolProfile, WearableMapping } from './records.ts';
import { askWhoIsCalling, havsData, havsItems } from './requests.ts';
import { show, storedTime } from './words.ts';

/** Which sensor is mounted on which tool. */

const columns: Column<WearableMapping>[] = [
  { heading: 'Device', cell: (mapping) => headline(mapping.device_identifier || '—') },
  { heading: 'Tool', cell: ({ tool_name, tool_id }) => tool_name || (tool_id ? `Tool #${tool_id}` : '—') },
  { heading: 'Active', cell: ({ active }) => (active === false ? 'No' : 'Yes') },
  { heading: 'Created', cell: (mapping) => storedTime(mapping.created_at) },
];

const toolList = () => byId<HTMLSelectElement>('toolProfile');

function offerTools(tools: ToolProfile[]) {
  const choices = tools.map(({ id, name }) => ({ value: String(id ?? ''), label: name || `Tool ${id}` }));
  render(options([{ value: '', label: '— Select tool —' }, ...choices], toolList().value), toolList());
}

async function loadTools(company_id: string) {
  try {
    offerTools(await havsItems<ToolProfile>('/api/tools', { company_id }));
  } catch (error) {
    offerTools([]);
    throw error;
  }
}

const startRequest = newestWins();

async function loadMappings(company_id: string) {
  const isNewest = startRequest();
  const draw = (view: unknown) => isNewest() && render(view, byId('mappings'));
  try {
    const rows = await havsItems<WearableMapping>('/api/wearables/mappings/list', { company_id });
    draw(rows.length > 0 ? recordTable({ label: 'Mappings', columns, rows }) : emptyList('No mappings yet.'));
  } catch (error) {
    draw(failedLoad(reasonOf(error), refreshMappings));
    throw error;
  }
}

export async function loadMappingWidgets(company: string) {
  try {
    await Promise.all([loadTools(company), loadMappings(company)]);
    show('mappingStatus', 'Ready.');
  } catch (error) {
    show('mappingStatus', `Load failed: ${reasonOf(error)}`, 'bad');
  }
}

/** Without the company nothing is asked for, and "Loading tools…" would stand there for ever. */
export function showMappingFailure(reason: string) {
  offerTools([]);
  show('mappingStatus', `Load failed: ${reason}`, 'bad');
  render(failedLoad(reason, refreshMappings), byId('mappings'));
}

async function refreshMappings() {
  try {
    const { company } = await askWhoIsCalling();
    const hasTools = toolList().length > 1;
    await Promise.all([hasTools ? undefined : loadTools(company), loadMappings(company)]);
    show('mappingStatus', 'Refreshed.', 'good');
  } catch (error) {
    show('mappingStatus', `Refresh failed: ${reasonOf(error)}`, 'bad');
  }
}

function askAgainFor(field: HTMLInputElement | HTMLSelectElement, text: string) {
  show('mappingStatus', text, 'bad');
  markInvalid(field);
}

async function saveMapping() {
  const device_identifier = typed('deviceIdentifier').toUpperCase();
  const tool_id = Number(toolList().value);
  if (!device_identifier) return askAgainFor(input('deviceIdentifier'), 'Enter a device identifier (MAC).');
  if (!(tool_id > 0 && Number.isFinite(tool_id))) return askAgainFor(toolList(), 'Select a tool profile.');
  show('mappingStatus', 'Saving…');
  try {
    const { company } = await askWhoIsCalling();
    const body = { company_id: company, device_identifier, tool_id, purpose: 'vibration_to_havs', active: true };
    await havsData('/api/wearables/mapping/set', { method: 'POST', body });
    show('mappingStatus', 'Saved.', 'good');
    // The list says itself when it did not come; the mapping is saved all the same.
    await loadMappings(company).catch(() => {});
  } catch (error) {
    show('mappingStatus', `Save failed: ${reasonOf(error)}`, 'bad');
  }
}

export function wireMapping() {
  render(options([{ value: '', label: 'Loading tools…' }]), toolList());
  whenSubmitted(byId('mapping'), () => void whileBusy(byId('saveMapping'), 'Save mapping', saveMapping));
  byId('refreshMappings').addEventListener('click', refreshMappings);
}
