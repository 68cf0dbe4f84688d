/*
 * Connects the sheet's rows with the tool library, the auto-fill and the exposure figures. A
 * loaded list goes into each row's picker and may fill that row again; choosing a tool or pressing
 * a button fills a single row. Values live in the row's fields, while the origin of its magnitude
 * is kept beside them in `origins`. A change to a magnitude, to minutes or to a name leads to
 * showExposures for all rows, because one person's rows are judged together. Origins have to be
 * stored before that call, which reads them.
 */
import { newestWins } from '../../runtime/request.ts';
import { readStored } from '../../runtime/stored.ts';
import { tell } from '../../ui/dialogs.ts';
import { badge, type BoundBadge } from '../blocks/badge.ts';
import { evidence } from '../blocks/evidence.ts';
import { type BoundRows, rows } from '../blocks/rows.ts';
import type { FormPage, Row } from '../engine/definition.ts';
import { autoFill, isTypedForAnotherTool, type ToolUse, typedForAnotherTool } from './auto-fill.ts';
import { exposureLabels, exposureOf, exposureTogether } from './exposure.ts';
import {
  categoryOf,
  findToolById,
  getLearned,
  getToolsFromLocalStorage,
  keyOf,
  labelOf,
  learnToolOverride,
  loadTools,
  magnitudeOf,
  type ToolLibraryEntry,
} from './tools.ts';

/** The record sheet's rows: one operative's use of one tool, with its exposure worked out while it is typed. */

let tools: readonly ToolLibraryEntry[] = [];
/**
 * Keyed by the row itself, so an origin goes when its row does and is not part of the entry. A row
 * without an origin keeps the magnitude it has, unless that is empty or '0'.
 */
const origins = new WeakMap<Row, ToolUse['origin']>();
const startLoad = newestWins();

/**
 * Empty or unreadable text becomes 0, which the exposure takes as an unknown magnitude or as no
 * trigger time.
 */
const number = (row: Row, name: string) => Number.parseFloat(row.value(name)) || 0;

const rowsOn = (page: FormPage) => page.block<BoundRows>('rows').rows();

export async function refreshTools(page: FormPage) {
  // Taken before the wait: if a second load starts meanwhile, the first one's answer is dropped
  // even when it arrives last.
  const isWanted = startLoad();
  // While the signal is weak, the tools of last time do.
  if (tools.length === 0) showTools(page, getToolsFromLocalStorage());
  const loaded = await loadTools(page.value('company_id'), page.value('site'));
  // A site that was chosen later has tools of its own.
  if (isWanted()) showTools(page, loaded);
}

/**
 * The list is replaced first, since offerTools and the auto-fill read it from the module. The
 * exposures are shown once more at the end because a row without a tool, or one being typed in,
 * skips the auto-fill that would have done it.
 */
function showTools(page: FormPage, offered: typeof tools) {
  tools = offered;
  for (const row of rowsOn(page)) offerTools(row, page);
  showExposures(rowsOn(page));
}

export async function reloadTools(page: FormPage) {
  await refreshTools(page);
  page.toast('Tools reloaded.');
}

function offerTools(row: Row, page: FormPage) {
  const picker = row.field('tool_id') as HTMLSelectElement;
  // Read before the options are replaced, as the selection goes with them.
  const chosen = picker.value;
  // Sorting works in place, so it is done on a copy and the shared list keeps its order.
  const sorted = [...tools].sort((one, other) => (one.name ?? '').localeCompare(other.name ?? ''));
  picker.replaceChildren(
    new Option('Select tool...', ''),
    ...sorted.map((tool) => new Option(labelOf(tool), keyOf(tool))),
  );
  // A tool that is no longer offered leaves the picker without a choice.
  picker.value = chosen;
  // Nothing is filled in under somebody's fingers, nor is half a number learned.
  const isBeingTyped = document.activeElement === row.field('vibration_ms2');
  // Setting the picker from code raises no change event, so the auto-fill is called here. That is
  // how a row picks up a magnitude that the library has changed since.
  if (picker.value && !isBeingTyped) aiAutoFillRow(row, page);
}

const toolTime = (row: Row) => ({ magnitude: number(row, 'vibration_ms2'), minutes: number(row, 'usage_minutes') });
/**
 * Makes "Ann  Lee" and "ann lee" the same person.
 */
const operativeIn = (row: Row) => row.text('operative_name').replace(/\s+/g, ' ').toLowerCase();

/** Each use is judged by all that the same person has made. Rows without a name may be anybody's. */
function showExposures(all: readonly Row[]) {
  for (const row of all) {
    const name = operativeIn(row);
    // Two rows of 5 m/s² for 88 minutes under one name both show 147 % of the action value, though
    // each alone would show 73 %.
    showExposure(row, name ? all.filter((other) => operativeIn(other) === name) : [row]);
  }
}

function showExposure(row: Row, ofOperative: readonly Row[]) {
  const { magnitude, minutes } = toolTime(row);
  const { eavLimit, elvLimit, ...alone } = exposureOf(magnitude, minutes);
  // A row whose own magnitude is missing keeps its request to enter one, instead of showing the
  // person's total. The two limit fields stay those of this row's tool alone, also when the
  // verdict is for several.
  const isOneOfSeveral = ofOperative.length > 1 && eavLimit !== '';
  const { state, text } = isOneOfSeveral ? exposureTogether(ofOperative.map(toolTime)) : alone;
  row.set('eav_limit_text', eavLimit);
  row.set('elv_limit_text', elvLimit);
  const exposure = row.block<BoundBadge>('exposure');
  const isDoubtful = isTypedForAnotherTool({ origin: origins.get(row), toolKey: row.value('tool_id') });
  // A breaker must not read as harmless because a grinder's magnitude was typed before it was chosen.
  if (isDoubtful && state === 'ok') exposure.show(exposureLabels.warn, 'warn', typedForAnotherTool);
  else
    exposure.show(
      exposureLabels[state],
      state === 'ok' ? 'good' : state,
      isDoubtful ? `${text} | ${typedForAnotherTool}` : text,
    );
}

/**
 * A picker without a choice has no selected option, hence the empty text.
 */
const toolLabel = (row: Row) => (row.field('tool_id') as HTMLSelectElement).selectedOptions[0]?.text ?? '';

function aiAutoFillRow(row: Row, page: FormPage) {
  const given: ToolUse = {
    toolKey: row.value('tool_id'),
    toolLabel: toolLabel(row),
    magnitude: row.value('vibration_ms2'),
    origin: origins.get(row),
    controls: row.value('controls'),
    rotation: row.value('rotation'),
  };
  // What was learned is read anew for each row, so a lesson from one row already serves the next:
  // 4.1 typed for a saw is offered in another empty row with that saw.
  const { use, toast, profileLine, lesson } = autoFill(given, tools, getLearned());
  row.set('vibration_ms2', use.magnitude);
  row.set('controls', use.controls);
  row.set('rotation', use.rotation);
  row.block<BoundBadge>('profile').show('', undefined, profileLine);
  // Must come before showExposures, or the row would be judged by the origin of its former
  // magnitude.
  origins.set(row, use.origin);
  if (toast) page.toast(toast);
  if (lesson) learnToolOverride(lesson);
  showExposures(rowsOn(page));
}

/**
 * Unlike the AI auto-fill, this replaces a typed magnitude too, leaves the advice alone and
 * suggests nothing when the library has no magnitude.
 */
async function fillFromSelectedTool(row: Row, page: FormPage) {
  const key = row.value('tool_id');
  const tool = findToolById(tools, key);
  if (!key || !tool) return tell('Select a tool first.');
  const magnitude = magnitudeOf(tool);
  if (magnitude) {
    row.set('vibration_ms2', String(magnitude));
    origins.set(row, { by: 'library', toolKey: key, libraryMagnitude: magnitude });
    page.toast('Filled magnitude from tool library.');
    // Replaces what was learned for this tool before, so the library's figure is also the one
    // remembered.
    learnToolOverride({ key, magnitude, category: categoryOf(tool), libraryMagnitude: magnitude });
  }
  // Shown before the dialog is awaited, so the badges are up to date while it is open.
  showExposures(rowsOn(page));
  if (!magnitude) {
    await tell('No magnitude set in tool library yet. Use AI Auto-Fill or enter manually once, then it will learn.');
  }
}

async function importFromHavsBand(row: Row, page: FormPage) {
  const minutes = readStored('havs_band_last_minutes');
  if (!minutes) return tell('HAVS band link not connected yet.\n\nNext step: link a band service.');
  // Stored text that is not a number is entered as 0 minutes.
  row.set('usage_minutes', String(Number.parseFloat(minutes) || 0));
  page.toast('Imported minutes from HAVS band (demo data from local storage)');
  showExposures(rowsOn(page));
}

/**
 * The functions above reach the fields by these names, and the buttons' names must be keys of
 * `rowActions`; renaming one means renaming both.
 */
export const exposureRows = rows({
  name: 'rows',
  rowName: 'Tool use',
  add: {},
  remove: 'removeHAVSRow',
  lastRowAlert: 'At least one row must remain.',
  parts: [
    { name: 'operative_name', label: 'Operative Name', placeholder: 'Full name', required: true },
    {
      name: 'operative_signature_flag',
      label: 'Operative Signature',
      type: 'choice',
      options: [
        ['', 'Select...'],
        ['signed', 'Signed'],
      ],
      required: true,
      hint: 'Master sign-off below.',
    },
    {
      name: 'tool_id',
      label: 'Tool Used',
      type: 'choice',
      options: [['', 'Select tool...']],
      required: true,
      width: 12,
    },
    {
      kind: 'buttons',
      items: [
        ['fillFromSelectedTool', 'Auto-fill'],
        ['importFromHavsBand', 'HAVS Band'],
        ['aiAutoFillRow', 'AI Auto-Fill'],
      ],
    },
    badge({ name: 'profile', text: '' }),
    {
      name: 'vibration_ms2',
      label: 'Magnitude (m/s²)',
      type: 'number',
      min: 0,
      step: 0.1,
      placeholder: 'e.g. 3.3',
      required: true,
      hint: 'Auto-fills from tool library / AI.',
    },
    {
      name: 'usage_minutes',
      label: 'Usage (mins)',
      type: 'number',
      min: 0,
      max: 720,
      step: 1,
      placeholder: 'mins',
      required: true,
      hint: 'Enter trigger time today.',
    },
    badge({ name: 'exposure', label: 'Exposure', text: 'OK', tone: 'good', detail: 'Pick tool + minutes.', width: 6 }),
    { name: 'eav_limit_text', label: 'EAV Limit', readonly: true, width: 3, hint: 'Action value (A(8)=2.5).' },
    { name: 'elv_limit_text', label: 'ELV Limit', readonly: true, width: 3, hint: 'Limit value (A(8)=5.0).' },
    {
      name: 'controls',
      label: 'Controls (AI suggested)',
      type: 'textarea',
      placeholder: 'AI will suggest controls...',
      lines: 5,
    },
    {
      name: 'rotation',
      label: 'Job Rotation (AI suggested)',
      type: 'textarea',
      placeholder: 'AI will suggest rotation...',
      lines: 5,
    },
    evidence('Evidence'),
  ],
  // Numbers are sent as numbers, with 0 for an empty field, and the tool's label goes along with
  // its key.
  entry: (row) => ({
    ...row.pick('operative_name', 'operative_signature_flag', 'tool_id'),
    tool_name: toolLabel(row),
    vibration_ms2: number(row, 'vibration_ms2'),
    usage_minutes: number(row, 'usage_minutes'),
    ...row.pick('eav_limit_text', 'elv_limit_text', 'controls', 'rotation'),
    ...row.block('evidence').collect(),
  }),
  added: offerTools,
  changed(row, name, page, { type }) {
    // The auto-fill shows the exposures itself, which is why 'tool_id' is missing from the list at
    // the end.
    if (name === 'tool_id' && type === 'change') aiAutoFillRow(row, page);
    // Nobody has signed for the next person, whose name is typed over that of the one before.
    if (name === 'operative_name' && type === 'input') row.set('operative_signature_flag', '');
    // Typing makes the value a person's, for the tool chosen at that moment. With no tool yet the
    // key is '', and autoFill later gives the value to the first one chosen.
    if (name === 'vibration_ms2') origins.set(row, { by: 'person', toolKey: row.value('tool_id') });
    if (['operative_name', 'vibration_ms2', 'usage_minutes'].includes(name)) showExposures(rowsOn(page));
  },
  counted: showExposures,
  rowActions: { fillFromSelectedTool, importFromHavsBand, aiAutoFillRow },
});

export function addHAVSRow(page: FormPage) {
  page.block<BoundRows>('rows').add();
  page.toast('Row added.');
}
