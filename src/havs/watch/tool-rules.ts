import { asRecord, asText } from '../../runtime/text.ts';
import type { ToolProfile, ToolSuggestion } from '../records.ts';
import { armMovementOf, type MetricSnapshot } from './metrics.ts';

/** Which tool is this? What can be said from the vibration, from the site's list and from the backend's hints. */

/** Offered when the company's own tools are not known. */
export const TOOL_LIST: ToolProfile[] = [
  { id: 1, name: 'Stihl saw', havsClass: 'High' },
  { id: 2, name: 'Breaker', havsClass: 'High', vibrationMs2: 15 },
  { id: 3, name: 'Wacker plate', havsClass: 'Medium' },
  { id: 4, name: 'Angle grinder', havsClass: 'Medium', vibrationMs2: 5 },
  { id: 5, name: 'Drill', havsClass: 'Low', vibrationMs2: 2.5 },
];

export const normalised = (value: unknown) => asText(value).toLowerCase();

export const nameOf = (tool: ToolProfile) => tool.name || tool.toolName || '';

const words = { grinder: /grind/, drill: /drill/, breaker: /break|impact|hammer/, saw: /saw|cut/ };

const firstCategoryIn = (text: string, ...order: (keyof typeof words)[]) =>
  order.find((category) => words[category].test(text));

const mapGuessCategory = (category: unknown) =>
  firstCategoryIn(normalised(category), 'grinder', 'drill', 'breaker', 'saw') ?? normalised(category);

function ruleThatFits({ hpMg: hp, spike, hpFlat: flat }: MetricSnapshot, excess: number) {
  const guess = (category: string, confidence: number, reason: string) => ({ category, confidence, reason });
  const hpText = `hp=${hp.toFixed(1)}`;
  const spikeText = `spike=${spike.toFixed(1)}`;
  if (spike >= 12 && hp <= 35) return guess('breaker', 0.75, `impacty ${spikeText} ${hpText}`);
  if (hp >= 85 && flat <= 2.6 && excess <= 45) return guess('breaker', 0.7, `very_high_hp ${hpText}`);
  if (hp >= 45 && hp < 85 && spike <= 7 && flat <= 2.4 && excess <= 45) {
    return guess('grinder', 0.65, `steady_mid_hp ${hpText} ${spikeText}`);
  }
  if (hp >= 25 && hp < 65 && spike <= 10) return guess('drill', 0.6, `mid_hp ${hpText} ${spikeText}`);
  return guess('unknown', 0.45, 'default');
}

export function classifyToolLocally(figures: MetricSnapshot) {
  const excess = armMovementOf(figures);
  const guess = ruleThatFits(figures, excess);
  if (excess <= 60) return guess;
  const reason = `${guess.reason} dynMinusHp=${excess.toFixed(1)}`;
  return { ...guess, confidence: Math.min(0.45, guess.confidence), reason };
}

function byNameThenId(one: ToolProfile, other: ToolProfile) {
  const [first, second] = [normalised(one.name), normalised(other.name)];
  if (first !== second) return first < second ? -1 : 1;
  return Number(one.id ?? 0) - Number(other.id ?? 0);
}

export const isOfCategory = (tool: ToolProfile | undefined, category: string) =>
  mapGuessCategory(tool?.category) === mapGuessCategory(category);

export function pickAllowedToolForCategory(allowed: ToolProfile[], category: string) {
  if (!mapGuessCategory(category)) return undefined;
  return allowed.filter((tool) => isOfCategory(tool, category)).sort(byNameThenId)[0];
}

/** The backend's best hint, if it is sure enough, the session long enough and the tool allowed on the site. */
export function pickToolFromSuggestions(allowed: ToolProfile[], suggestions: ToolSuggestion[], seconds = Infinity) {
  const confidenceOf = (suggestion?: ToolSuggestion) => Number(suggestion?.confidence ?? 0);
  const [best] = [...suggestions].sort((one, other) => confidenceOf(other) - confidenceOf(one));
  const category = firstCategoryIn(normalised(best?.tool), 'drill', 'grinder', 'breaker', 'saw');
  const tool = category && pickAllowedToolForCategory(allowed, category);
  const confidence = confidenceOf(best);
  return tool && confidence >= 0.85 && seconds >= 20 ? { tool, confidence } : undefined;
}

/** In m/s². */
export function magnitudeOf({ default_vibration_ms2, vibrationMs2 }: ToolProfile): number | null {
  const magnitude = Number(default_vibration_ms2 ?? vibrationMs2 ?? NaN);
  return Number.isFinite(magnitude) ? magnitude : null;
}

/** The same number is another tool in another list, and two tools may share a name. */
export function sameToolIn(list: ToolProfile[], tool: ToolProfile): ToolProfile | undefined {
  const namesakes = list.filter((candidate) => normalised(nameOf(candidate)) === normalised(nameOf(tool)));
  const isOnlyOne = new Set(namesakes.map(({ id }) => Number(id))).size === 1;
  return namesakes.find(({ id }) => Number(id) === Number(tool.id)) ?? (isOnlyOne ? namesakes[0] : undefined);
}

export const isBuiltIn = (tool: ToolProfile) => sameToolIn(TOOL_LIST, tool)?.id === tool.id;

const lastToolLastsMs = 60 * 60_000;

/** The stored last tool, if it was used within the hour. */
export function recentTool(stored: unknown, now: number) {
  const { id, name, ts } = asRecord(stored);
  const age = now - Number(ts);
  return asText(id) && ts && age >= 0 && age <= lastToolLastsMs ? { id: Number(id), name: asText(name) } : undefined;
}
