import {
  categoryOf,
  findToolById,
  keyOf,
  type LearnedToolOverride,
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
  /** Who put the magnitude there, and which tool was chosen at that moment. */
  origin?: { by: 'person' | 'library'; toolKey: string };
  controls: string;
  rotation: string;
}

/** What to remember about a tool for the next time. */
export interface Lesson {
  key: string;
  magnitude: number;
  category: string;
  /** What the library said at that time. */
  libraryMagnitude: number | null;
}

const isUnset = (magnitude: string) => magnitude === '' || magnitude === '0';

export function autoFill(
  use: ToolUse,
  tools: readonly ToolLibraryEntry[],
  learned: Record<string, Partial<LearnedToolOverride>>,
) {
  const tool = findToolById(tools, use.toolKey) ?? { id: use.toolKey, name: use.toolLabel };
  const libraryMagnitude = magnitudeOf(tool);
  const remembered = use.toolKey ? stillTrue(learned[keyOf(tool)], libraryMagnitude) : undefined;
  const known = { ...tool, ...remembered };
  const category = categoryOf(known);
  const profile = profileOf(category);

  const filled = { ...use };
  let toast: string | undefined;
  if (isUnset(use.magnitude) || isLeftFromAnotherTool(use)) {
    const magnitude = magnitudeOf(known);
    filled.magnitude = String(magnitude ?? suggestedMagnitude(profile));
    filled.origin = { by: 'library', toolKey: use.toolKey };
    toast = magnitude
      ? 'AI: filled magnitude from tool library.'
      : 'AI: suggested magnitude based on tool type (edit if needed).';
  }
  // A value typed before any tool was chosen belongs to the first one.
  if (filled.origin?.toolKey === '') filled.origin = { ...filled.origin, toolKey: use.toolKey };
  if (!use.controls.trim()) filled.controls = profile.controls.map((control) => `- ${control}`).join('\n');
  if (!use.rotation.trim()) filled.rotation = profile.rotation;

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

/** A breaker that kept the 3.3 m/s² filled in for a saw would read as harmless. */
const isLeftFromAnotherTool = ({ origin, toolKey }: ToolUse) => origin?.by === 'library' && origin.toolKey !== toolKey;

/** A value that was typed for one tool teaches nothing about the next. */
function lessonOf(
  { toolKey, magnitude, origin }: ToolUse,
  category: string,
  libraryMagnitude: number | null,
): Lesson | undefined {
  const isOwnValue = !origin || origin.toolKey === toolKey;
  return toolKey && isOwnValue && Number(magnitude) > 0
    ? { key: toolKey, magnitude: Number(magnitude), category, libraryMagnitude }
    : undefined;
}
