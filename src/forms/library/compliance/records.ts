interface FormCounts {
  forms_required: number;
  forms_completed: number;
  forms_on_time: number;
  forms_late: number;
}

export interface ComplianceDailyStat extends FormCounts {
  date: string;
  forms_incomplete: number;
  /** Per cent. */
  completion_rate: number;
}

export interface OperativeCompliance extends FormCounts {
  user_name?: string;
  /** Per cent. */
  compliance_score?: number;
}

const bands = [
  { from: 90, filter: 'compliant', text: 'Compliant', tone: 'good' },
  { from: 70, filter: 'at-risk', text: 'At Risk', tone: 'warn' },
  { from: -Infinity, filter: 'non-compliant', text: 'Non-Compliant', tone: 'bad' },
] as const;

type Scored = Pick<OperativeCompliance, 'compliance_score'>;

export const scoreOf = ({ compliance_score }: Scored) => Number(compliance_score) || 0;

/** By the exact score: 89.6 is shown as 90% and is at risk. */
export const bandOf = (row: Scored) => bands.find(({ from }) => scoreOf(row) >= from)!;

export const filterPerformance = (rows: readonly OperativeCompliance[], filter: string) =>
  rows.filter((row) => filter === 'all' || bandOf(row).filter === filter);
