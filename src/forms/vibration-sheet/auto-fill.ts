import {
  type CategoryProfile,
  categoryOf,
  findToolById,
  HAVS_CATEGORY_PROFILES,
  keyOf,
  type LearnedToolOverride,
  type Lesson,
  magnitudeOf,
  profileOf,
  suggestedMagnitude,
  type ToolLibraryEntry,
} from './tools.ts';

/** Fills a row of the record sheet from what is known about its tool. What a person typed stays. */

export interface ToolUse {
  /** Empty while no tool is chosen. */
  toolKey: string;
  toolLabel: string;
  magnitude: string;
  origin?: MagnitudeOrigin;
  controls: string;
  rotation: string;
}

/** Who put the magnitude there, and which tool was chosen at that moment. */
export type MagnitudeOrigin =
  { by: 'person'; toolKey: string } | { by: 'library'; toolKey: string; libraryMagnitude: number | null };

const isUnset = (magnitude: string) => magnitude === '' || magnitude === '0';

export function autoFill(
  use: ToolUse,
  tools: readonly ToolLibraryEntry[],
  learned: Partial<Record<string, Partial<LearnedToolOverride>>>,
) {
  const tool = findToolById(tools, use.toolKey) ?? { id: use.toolKey, name: use.toolLabel };
  const libraryMagnitude = magnitudeOf(tool);
  const remembered = use.toolKey ? stillTrue(learned[keyOf(tool)], libraryMagnitude) : undefined;
  const known = { ...tool, ...remembered };
  const category = categoryOf(known);
  const profile = profileOf(category);

  const filled = { ...use };
  let toast: string | undefined;
  if (isUnset(use.magnitude) || isOutdated(use, libraryMagnitude)) {
    const magnitude = magnitudeOf(known);
    filled.magnitude = String(magnitude ?? suggestedMagnitude(profile));
    filled.origin = { by: 'library', toolKey: use.toolKey, libraryMagnitude };
    toast = magnitude
      ? 'AI: filled magnitude from tool library.'
      : 'AI: suggested magnitude based on tool type (edit if needed).';
  } else if (isTypedForAnotherTool(use)) {
    toast = typedForAnotherTool;
  }
  // A value typed before any tool was chosen belongs to the first one.
  if (filled.origin?.toolKey === '') filled.origin = { ...filled.origin, toolKey: use.toolKey };
  if (isNobodysOwn(use.controls, controlsOf)) filled.controls = controlsOf(profile);
  if (isNobodysOwn(use.rotation, rotationOf)) filled.rotation = rotationOf(profile);

  const profileLine = [
    `AI profile: ${category.toUpperCase()}`,
    `magnitude: ${filled.magnitude ? `${filled.magnitude} m/s²` : 'unset'}`,
    ...(remembered ? ['learned'] : []),
  ].join(' | ');
  return { use: filled, toast, profileLine, lesson: lessonOf(filled, category, libraryMagnitude) };
}

/** Once the company has measured a tool anew, what this device remembers about it is out of date. */
const stillTrue = (remembered: Partial<LearnedToolOverride> | undefined, libraryMagnitude: number | null) =>
  remembered?.library_ms2 === undefined || remembered.library_ms2 === libraryMagnitude ? remembered : undefined;

/**
 * A breaker that kept the 3.3 m/s² filled in for a saw would read as harmless,
 * and so would a tool for which the library has a higher magnitude by now.
 */
const isOutdated = ({ origin, toolKey }: ToolUse, libraryMagnitude: number | null) =>
  origin?.by === 'library' && (origin.toolKey !== toolKey || origin.libraryMagnitude !== libraryMagnitude);

const controlsOf = ({ controls }: CategoryProfile) => controls.map((control) => `- ${control}`).join('\n');
const rotationOf = ({ rotation }: CategoryProfile) => rotation;

/** Advice as it was suggested goes with its tool: a saw's half hour is too long for a breaker. */
const isNobodysOwn = (advice: string, suggested: (profile: CategoryProfile) => string) =>
  !advice.trim() || Object.values(HAVS_CATEGORY_PROFILES).some((profile) => suggested(profile) === advice);

export const typedForAnotherTool = 'Check the magnitude: it was typed for another tool.';

export const isTypedForAnotherTool = ({ origin, toolKey }: Pick<ToolUse, 'origin' | 'toolKey'>) =>
  Boolean(origin?.toolKey && toolKey && origin.toolKey !== toolKey);

/** A value that was typed for one tool teaches nothing about the next. */
const lessonOf = (use: ToolUse, category: string, libraryMagnitude: number | null): Lesson | undefined =>
  use.toolKey && !isTypedForAnotherTool(use) && Number(use.magnitude) > 0
    ? { key: use.toolKey, magnitude: Number(use.magnitude), category, libraryMagnitude }
    : undefined;
