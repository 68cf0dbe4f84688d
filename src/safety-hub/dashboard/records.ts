export interface DashboardAlert {
  id?: string;
  type?: string;
  severity?: string;
  title?: string;
  detail?: string;
  site_name?: string;
  due_date?: string | null;
}

export interface DashboardDocument {
  id?: string;
  type?: string;
  title?: string;
  site_name?: string;
  status?: string;
  version?: string | number;
  pending_signatures?: number | string;
  review_due?: boolean;
}

export interface DashboardFeedItem {
  title?: string;
  detail?: string;
  at?: string;
  doc_id?: string;
}

export interface SafetyDashboard {
  ai_headline?: string;
  ai_summary?: string;
  alerts: DashboardAlert[];
  documents: DashboardDocument[];
  feed: DashboardFeedItem[];
}

export interface DashboardSite {
  id: string | number;
  name: string;
  code?: string;
}

const lower = (text?: string) => String(text ?? '').toLowerCase();

export const counters = ({ documents, alerts }: SafetyDashboard) => ({
  documents: documents.length,
  signatures: documents.reduce((sum, { pending_signatures }) => sum + (Number(pending_signatures) || 0), 0),
  reviews: documents.filter(({ review_due }) => review_due).length,
  gaps: alerts.filter(({ type }) => ['iso', 'quality', 'environment', 'audit'].includes(lower(type))).length,
});

/** The first of these words that a type contains chooses its icon. */
export const typeIcons = {
  rams: 'file-badge',
  cpp: 'file-check',
  toolbox: 'megaphone',
  temp: 'tower-control',
  manual: 'hand-fist',
  audit: 'clipboard-check',
  '': 'file',
};

export const iconForType = (type?: string) =>
  Object.entries(typeIcons).find(([word]) => lower(type).includes(word))![1];

export function severityStyles(severity?: string) {
  if (['high', 'critical'].includes(lower(severity))) return { label: 'High', tone: 'bad' };
  return lower(severity) === 'medium' ? { label: 'Med', tone: 'warn' } : { label: 'Low', tone: 'good' };
}

/** Only ISO forms are read as dates: a browser would take "Area 3" for the first of March 2001. */
export function fmtDate(text?: string | null) {
  const isIso = /^\d{4}-\d\d-\d\d[T ]\d/.test(text ?? '');
  return (isIso && new Date(text!).toJSON()?.slice(0, 10)) || (text ?? '');
}

export function narrowedTo(search: string, { documents, alerts }: SafetyDashboard) {
  const holds = (...texts: (string | undefined)[]) => lower(texts.join(' ')).includes(lower(search.trim()));
  return {
    documents: documents.filter(({ type, title, site_name, status }) => holds(type, title, site_name, status)),
    alerts: alerts.filter(({ type, title, detail, site_name }) => holds(type, title, detail, site_name)),
  };
}
