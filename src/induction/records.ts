import { asRecord } from '../runtime/text.ts';

export interface ChecklistItem {
  id: string;
  text: string;
}

/** Some are stored as plain texts. */
export type Checklist = (ChecklistItem | string)[];

export interface InductionTemplate {
  company_id: string;
  /** Null for the whole company. */
  site_id: string | null;
  title: string;
  video_url: string | null;
  content_html: string | null;
  checklist: Checklist;
  active: boolean;
}

export interface InductionCompletion {
  token: string;
  operative_name: string;
  signature_name: string;
  answers: { idx: number; checked: boolean }[];
}

export interface CompletionRow {
  completed_at?: string;
  operative_name?: string;
  site_id?: string;
  site_name?: string;
  template_id?: number | string;
}

export const DEFAULT_CHECKLIST: ChecklistItem[] = [
  { id: 'ppe', text: 'I understand required PPE on this site.' },
  { id: 'emergency', text: 'I know emergency arrangements and muster point.' },
  { id: 'reporting', text: 'I know how to report near-misses and incidents.' },
  { id: 'rams', text: 'I will not start work until RAMS/Toolbox are signed where required.' },
];

const isFilled = (value: unknown) => typeof value === 'string' && value.trim() !== '';

const isItem = ({ id, text }: Record<string, unknown>) => isFilled(id) && isFilled(text);

export const isChecklist = (value: unknown): value is Checklist =>
  Array.isArray(value) && value.every((item) => isFilled(item) || isItem(asRecord(item)));

/** An empty list asks for no promises; what is no list must not stop a whole site's inductions. */
export const checklistOf = (template?: { checklist?: unknown } | null): Partial<ChecklistItem>[] =>
  Array.isArray(template?.checklist)
    ? template.checklist.map((item) => (typeof item === 'string' ? { text: item } : asRecord(item)))
    : DEFAULT_CHECKLIST;

/** A code holds an induction link or the bare token. Another link gives empty text. */
export function tokenIn(code: string): string {
  try {
    return new URL(code.trim()).searchParams.get('token')?.trim() ?? '';
  } catch {
    return code.trim();
  }
}
