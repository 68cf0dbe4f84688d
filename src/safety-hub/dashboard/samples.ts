import type { DashboardFeedItem, DashboardSite, SafetyDashboard } from './records.ts';

/** What the dashboard shows, marked as sample data, when the backend gives it nothing. */

export const demoSites: DashboardSite[] = [
  { id: 'SITE-001', name: 'Active Travel Scheme, Area 3' },
  { id: 'SITE-002', name: 'Southern Gyratory' },
  { id: 'SITE-003', name: 'Station Road Footway Package' },
];

export const seedDemoFeed = (): DashboardFeedItem[] => [
  {
    title: 'RAMS issued',
    detail: 'Excavation & Reinstatement RAMS • v3 • sent to operatives for signing',
    at: '2026-01-09',
    doc_id: 'DOC-101',
  },
  {
    title: 'New operative added',
    detail: 'Operative added to site • Brontavel requested RAMS signatures automatically',
    at: '2026-01-10',
    doc_id: 'DOC-101',
  },
  {
    title: 'Toolbox talk created',
    detail: 'Daily Brief / Pre-start • filed to Safety → Toolbox Talks',
    at: '2026-01-10',
    doc_id: 'DOC-103',
  },
];

const summaryOfSite = `• 2 documents missing signatures
• 1 review due in 7 days
• 1 ISO evidence gap (toolbox talk not filed)

Next:
1) Run “AI Scan Site” to auto-check drawings, plant list, and operatives
2) Click “Chase Signatures” to notify new operatives / supervisors
3) Generate Evidence Pack for audits`;

const summaryOfAll = `Select a site to see live compliance, pending signatures, due reviews, and evidence gaps.

This dashboard is designed to be the “single truth” for H&S + Environment + ISO evidence.`;

const alerts = [
  ['AL-1', 'ISO', 'medium', 'ISO evidence gap', 'Toolbox Talk minutes not filed to Safety folder', '2026-01-14'],
  ['AL-2', 'RAMS', 'high', 'RAMS review due', 'Traffic management change – addendum needed', '2026-01-11'],
  ['AL-3', 'Environment', 'low', 'Env control check', 'Silt control photo evidence missing', '2026-01-16'],
] as const;

const documents = [
  ['DOC-101', 'RAMS', 'Excavation & Reinstatement RAMS', 'issued', 3, 2, true],
  ['DOC-102', 'CPP', 'Construction Phase Plan', 'draft', 1, 0, false],
  ['DOC-103', 'Toolbox Talk', 'Daily Brief / Pre-start', 'issued', 1, 1, false],
  ['DOC-104', 'Temporary Works', 'TW Register — v1', 'live', 1, 0, false],
] as const;

export function demoDashboard(site: string, feed: DashboardFeedItem[]): SafetyDashboard {
  const site_name = demoSites.find(({ id }) => id === site)?.name ?? 'All Sites';
  return {
    ai_headline: site ? `AI Scan ready for: ${site_name}` : 'All Sites overview',
    ai_summary: site ? summaryOfSite : summaryOfAll,
    alerts: alerts.map(([id, type, severity, title, detail, due_date]) => ({
      id,
      type,
      severity,
      title,
      detail,
      due_date,
      site_name,
    })),
    documents: documents.map(([id, type, title, status, version, pending_signatures, review_due]) => ({
      id,
      type,
      title,
      status,
      version,
      pending_signatures,
      review_due,
      site_name,
    })),
    feed,
  };
}
