/** What a RAMS is made of, and how it is read from the lines that a foreman types. */

export const tradeTypes = [
  'General',
  'Groundworks',
  'Civils',
  'Utilities',
  'Highways',
  'Electrical',
  'Mechanical',
  'Steelwork',
  'Fit-out',
  'Demolition',
  'Scaffolding',
] as const;
export type TradeType = (typeof tradeTypes)[number];

/** Writing a document may take the backend's AI far longer than an ordinary request is given. */
export const patienceForAi = 180_000;

export interface RamsSequenceStep {
  title: string;
  detail: string;
}

export interface RamsHazardRow {
  activity: string;
  who: string;
  hazard: string;
  initial_risk: string;
  controls: string;
  residual_risk: string;
}

export interface RamsPackRequest extends PackSite {
  title: string;
  trade_type: string;
  scope: string;
  sequence: RamsSequenceStep[];
  hazards: RamsHazardRow[];
  operative_uids: string[];
  drawing_paths: string[];
}

export interface AreaPhotoSuggestions {
  trade_type?: string;
  scope?: string;
  sequence_lines?: string[];
  hazards_lines?: string[];
  toolbox_topic?: string;
  questions?: string[];
}

export interface RamsReview {
  /** Out of 100. */
  score: number;
  verdict: string;
  summary_text: string;
}

export type FindingSeverity = 'critical' | 'major' | 'minor';

export interface RamsReviewFinding {
  severity: FindingSeverity;
  category: string;
  title: string;
  detail: string;
  recommendation_text?: string;
}

const linesOf = (text: string) =>
  text
    .split(/\r\n?|\n/)
    .map((line) => line.trim())
    .filter(Boolean);

/**
 * "1)" and "2." count the steps. In "110V", "2.5 m", "600 mm", "2 banksmen" and "110 Volt tools" the figure is part of
 * the instruction. In doubt it stays: a spare number harms nobody.
 */
const stepNumber = /^\d+(\)\s*|(?=\.(?!\d)))/;
const bareNumber = /^(\d+)\s+(?=[A-Z][a-z])/;

/** A figure without a mark counts the steps only where every line has the next one. */
const areCounted = (lines: string[]) =>
  lines.length > 1 && lines.every((line, position) => Number(bareNumber.exec(line)?.[1]) === position + 1);

export function parseSequence(text: string): RamsSequenceStep[] {
  const lines = linesOf(text);
  const number = areCounted(lines) ? bareNumber : stepNumber;
  return lines.map((line) => ({ title: line.replace(number, ''), detail: '' }));
}

export const parseHazards = (text: string, trade: string): RamsHazardRow[] =>
  linesOf(text).map((line) => {
    const [hazard, ...controls] = line.split('|').map((part) => part.trim());
    return {
      activity: trade || 'Work activity',
      who: 'Operatives / others',
      hazard: hazard || line,
      initial_risk: 'Medium',
      controls: controls.join(' | '),
      residual_risk: 'Low',
    };
  });

export const drawingsFolder = 'DRAWINGS';

export interface PackSite {
  company_id: string;
  site_id: string;
  site_name: string;
}

export const belowDrawings = (folder: string) =>
  folder.startsWith(drawingsFolder) ? folder : [drawingsFolder, folder].filter(Boolean).join('/');

export const generatedEnding = '.rams.txt';

export const fileNameFor = (description: string) => description.replace(/[^A-Za-z0-9]+/g, '_').slice(0, 40);

/** One segment of a path. Dots alone survive the encoding, and would lead to the folder above. */
export const isFileName = (name: string) => !['', '.', '..'].includes(name);
