/*
 * Supplies the list of tools, answers questions about a single entry, and remembers magnitudes in
 * the browser's storage. The list comes from the backend, from the copy stored last time or from
 * the built-in tools, in that order. Entries may lack fields, so key, label, magnitude and
 * category are read through small functions that fill the gaps; the category then leads to a
 * profile with advice and a typical range. Lessons are stored under the same key that keyOf gives,
 * so a change to keyOf would lose them.
 */
import { apiFetch } from '../../runtime/request.ts';
import { readStoredRecord, readStoredRecords, writeStored } from '../../runtime/stored.ts';

/** The tools that a record sheet offers, what is known of them, and what this device has learned about them. */

export interface ToolLibraryEntry {
  id?: string | number;
  name?: string;
  /**
   * Free text that a company may choose itself; profileOf copes with names it does not know.
   */
  category?: string;
  /** Missing, null or 0: the library does not know the tool's vibration magnitude. */
  vibration_ms2?: number | null;
  is_key_tool?: boolean;
}

/**
 * A new category also needs a profile below, as the record there must cover them all, and a check
 * in classifyToolByName to be found by name.
 */
export type ToolCategory = 'breaker' | 'grinder' | 'sds' | 'cutoff_saw' | 'poker' | 'unknown';

/**
 * The general tools have no magnitude, so a row gets the middle of their category's range: 13 for
 * the breaker, 5.5 for the grinder and 8.5 for the SDS.
 */
const builtInTools: readonly ToolLibraryEntry[] = [
  {
    id: 'stihl_ts410',
    name: 'Stihl TS 410 Cut Off Saw',
    category: 'cutoff_saw',
    vibration_ms2: 3.3,
    is_key_tool: true,
  },
  { id: 'hf_poker_57', name: '2” (57mm) HF Poker', category: 'poker', vibration_ms2: 4.0, is_key_tool: true },
  {
    id: 'makita_235',
    name: 'Makita 235 Circular Saw',
    category: 'cutoff_saw',
    vibration_ms2: 3.0,
    is_key_tool: true,
  },
  { id: 'breaker_gen', name: 'Breaker (general)', category: 'breaker', vibration_ms2: null, is_key_tool: false },
  { id: 'grinder_gen', name: 'Angle Grinder (general)', category: 'grinder', vibration_ms2: null, is_key_tool: false },
  { id: 'sds_gen', name: 'SDS Combi (general)', category: 'sds', vibration_ms2: null, is_key_tool: false },
];

export interface CategoryProfile {
  controls: readonly string[];
  rotation: string;
  /** Typical magnitudes in m/s², lowest and highest. */
  range: readonly [number, number];
}

/**
 * The texts also serve to recognise advice: the auto-fill replaces a row's advice only if it is
 * empty or equals one of these word for word. After a rewording, advice filled in with the old
 * words counts as a person's own and stays.
 */
export const HAVS_CATEGORY_PROFILES: Record<ToolCategory, CategoryProfile> = {
  breaker: {
    controls: [
      'Use lowest vibration model available',
      'Keep chisels sharp and correct for material',
      'Reduce trigger time, rotate tasks',
      'Warm gloves, keep hands warm/dry',
      'Maintain tool (bearings/anti-vibration mounts)',
    ],
    rotation: 'Rotate every 10-15 minutes, swap to non-vibrating tasks.',
    range: [8, 18],
  },
  grinder: {
    controls: [
      'Use correct disc and avoid excessive pressure',
      'Check guards and handles fitted',
      'Maintain tool, replace worn bearings',
      'Take micro-breaks, rotate tasks',
    ],
    rotation: 'Rotate every 20-30 minutes depending on exposure.',
    range: [3, 8],
  },
  sds: {
    controls: [
      'Use sharp bits and correct mode (hammer/drill)',
      'Avoid over-pressure; let tool do the work',
      'Regular breaks and task rotation',
      'Maintain tool and reduce idle vibration',
    ],
    rotation: 'Rotate every 15-25 minutes.',
    range: [5, 12],
  },
  cutoff_saw: {
    controls: [
      'Correct blade selection and RPM',
      'Keep blades sharp and avoid binding',
      'Use wet cutting where possible to reduce effort',
      'Rotate tasks, micro-breaks',
    ],
    rotation: 'Rotate every 20-30 minutes.',
    range: [2.5, 6],
  },
  poker: {
    controls: [
      'Select correct poker size and frequency',
      'Avoid excessive grip force',
      'Short bursts, rotate tasks',
      'Maintain equipment and cables',
    ],
    rotation: 'Rotate every 15-20 minutes (trigger time).',
    range: [3.5, 8],
  },
  unknown: {
    controls: [
      'Reduce trigger time and rotate tasks',
      'Maintain tool and use correct accessories',
      'Keep hands warm/dry and avoid tight grip',
    ],
    rotation: 'Rotate tasks regularly (monitor exposure).',
    range: [2.5, 10],
  },
};

/**
 * Checks own keys, because a category called 'constructor' would otherwise find a member that
 * every object inherits. Case matters: 'Breaker' gets the profile of 'unknown'.
 */
export const profileOf = (category: string): CategoryProfile =>
  Object.hasOwn(HAVS_CATEGORY_PROFILES, category)
    ? HAVS_CATEGORY_PROFILES[category as ToolCategory]
    : HAVS_CATEGORY_PROFILES.unknown;

/** The middle of the typical range, to one decimal place. */
export const suggestedMagnitude = ({ range: [low, high] }: CategoryProfile) => Math.round(((low + high) / 2) * 10) / 10;

/**
 * The first match wins, so the order decides for names that fit several categories: 'Angle cutting
 * saw' is a grinder.
 */
export function classifyToolByName(toolName: string): ToolCategory {
  const name = toolName.toLowerCase();
  // Looks for parts of words, not whole words, so a short one such as 'ts' also matches inside a
  // longer word. That is why it counts only together with 'stihl'.
  const has = (...words: string[]) => words.some((word) => name.includes(word));
  if (has('breaker', 'kango', 'jackhammer')) return 'breaker';
  if (has('grinder', 'angle')) return 'grinder';
  if (has('sds', 'combi', 'rotary hammer')) return 'sds';
  if (has('cut') && has('saw')) return 'cutoff_saw';
  if (has('stihl') && has('ts', 'cut-off')) return 'cutoff_saw';
  if (has('poker', 'vibrator', 'hf')) return 'poker';
  return 'unknown';
}

/**
 * With `||` an id of 0 or '' gives way to the name. Numbers become text, as pickers and stored
 * records hold keys as text.
 */
export const keyOf = (tool: ToolLibraryEntry) => String(tool.id || tool.name || '');
export const labelOf = (tool: ToolLibraryEntry) => String(tool.name || tool.id || 'Tool');
export const magnitudeOf = (tool: ToolLibraryEntry) => {
  // null becomes 0 and a missing value NaN, and neither is above 0, so both end as null. A numeric
  // text such as "3.3" is accepted.
  const magnitude = Number(tool.vibration_ms2);
  return magnitude > 0 ? magnitude : null;
};
/**
 * The entry's own category goes before its name; with neither name nor id, the label 'Tool' gives
 * 'unknown'.
 */
export const categoryOf = (tool: ToolLibraryEntry) => tool.category || classifyToolByName(labelOf(tool));

export const findToolById = (tools: readonly ToolLibraryEntry[], key: string) =>
  tools.find((tool) => keyOf(tool) === key);

/** `runtime/owner` keeps these apart for each company: its "tool 7" is another company's breaker. */
const toolsKey = 'puwerTools';
const learnedKey = 'toolLearnedOverrides';

/**
 * Drops whatever is not an object, so that reading a field of an entry cannot throw. The fields
 * themselves are not checked.
 */
const toolsIn = (list: unknown): ToolLibraryEntry[] =>
  Array.isArray(list) ? list.filter((tool) => tool && typeof tool === 'object') : [];

export const getToolsFromLocalStorage = () => readStoredRecords<ToolLibraryEntry>(toolsKey);

/** Empty when the backend has none, refuses or cannot be reached. */
async function fetchToolsFromAPI(companyId: string, site: string): Promise<ToolLibraryEntry[]> {
  try {
    const query = new URLSearchParams({ company_id: companyId, site });
    const { ok, data } = await apiFetch<{ success?: boolean; tools?: unknown }>(`/api/tools?${query}`, {
      patience: 10_000,
    });
    return ok && data.success === true ? toolsIn(data.tools) : [];
  } catch {
    // A failed request looks like an empty list, which sends loadTools on to the tools it has
    // kept.
    return [];
  }
}

/** The backend's tools, else those it gave last time, else the built-in ones. */
export async function loadTools(companyId: string, site: string): Promise<readonly ToolLibraryEntry[]> {
  const current = navigator.onLine ? await fetchToolsFromAPI(companyId, site) : [];
  if (current.length > 0) {
    // Written only when there are tools, so a failed or empty answer does not wipe the stored
    // copy.
    writeStored(toolsKey, JSON.stringify(current));
    return current;
  }
  const kept = getToolsFromLocalStorage();
  // The built-in tools are not stored, so they give way as soon as the backend has delivered a
  // list.
  return kept.length > 0 ? kept : builtInTools;
}

/**
 * Spread over the library's entry by the auto-fill, so the magnitude and category here take the
 * place of the library's.
 */
export interface LearnedToolOverride {
  vibration_ms2: number;
  category: string;
  learned_at: string;
  /** The library's own magnitude when this was learned. */
  library_ms2?: number | null;
}

export const getLearned = () => readStoredRecord<Record<string, LearnedToolOverride>>(learnedKey);

/** What to remember about a tool for the next time. */
export interface Lesson {
  key: string;
  magnitude: number;
  category: string;
  /** What the library said at that time. */
  libraryMagnitude: number | null;
}

/**
 * A breaker typed as 9.5 while the library has no magnitude is stored with library_ms2 null. It
 * applies as long as the library still has none; once that says 12, the two differ and the lesson
 * is passed over.
 */
export function learnToolOverride({ key, magnitude, category, libraryMagnitude }: Lesson) {
  const learned = getLearned();
  const entry = {
    ...learned[key],
    vibration_ms2: magnitude,
    category,
    learned_at: new Date().toISOString(),
    library_ms2: libraryMagnitude,
  };
  // The whole record is written back, with the other tools' lessons taken from the copy read just
  // before.
  writeStored(learnedKey, JSON.stringify({ ...learned, [key]: entry }));
}
