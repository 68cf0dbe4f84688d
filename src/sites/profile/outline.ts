import type { PanelName } from './panels.ts';

/** The tabs of the site profile: markup, address and loading follow these tables. */

export interface Tab {
  key: string;
  label: string;
  intro: string;
  /** Drawn by modules of their own, from top to bottom. */
  panels?: readonly PanelName[];
}

export const tabs = [
  {
    key: 'overview',
    label: 'Overview',
    intro: 'This is the home page of the site: details, people, compliance and quick links.',
    panels: ['recent'],
  },
  {
    key: 'operatives',
    label: 'Operatives',
    intro: 'Assign operatives quickly using the company directory.',
    panels: ['operatives'],
  },
  {
    key: 'inductions',
    label: 'Inductions',
    intro: 'Generate an induction invite QR and review completions (certificates are stored in Kestrelbox).',
    panels: ['inductions'],
  },
  {
    key: 'visitors',
    label: 'Visitors',
    intro: 'Generate a visitor invite QR and view today’s visitor register for this site.',
    panels: ['visitors'],
  },
  {
    key: 'safety',
    label: 'Safety',
    intro: 'Safety hub: RAMS, toolbox talks, permits, incidents, inspections, alerts.',
  },
  {
    key: 'plant',
    label: 'Plant & equipment',
    intro: 'Plant & equipment register: track active items, compliance and defects.',
    panels: ['plant'],
  },
  {
    key: 'subcontractors',
    label: 'Subcontractors',
    intro: 'Link subcontractors to this site for access and reporting.',
    panels: ['subcontractors'],
  },
  {
    key: 'materials',
    label: 'Materials & deliveries',
    intro: 'Site logistics area: deliveries, PODs, tickets and exports (coming soon in this build).',
  },
  {
    key: 'commercial',
    label: 'Commercial',
    intro: 'Commercial hub: early warnings, technical queries, CVIs, variations and dayworks.',
  },
  { key: 'documents', label: 'Documents / Kestrelbox', intro: 'Document gateway for this site.' },
  { key: 'diary', label: 'Daily diary', intro: 'Daily diary / progress (coming soon in this build).' },
  {
    key: 'activity',
    label: 'Activity log',
    intro: 'Live feed of everything happening on the site.',
    panels: ['activity'],
  },
] as const satisfies readonly Tab[];

export const safetySubTabs = [
  { key: 'rams', label: 'RAMS', panels: ['rams'] },
  { key: 'toolbox', label: 'Toolbox talks', panels: ['toolbox'] },
  { key: 'permits', label: 'Permits', panels: ['permits'] },
  { key: 'incidents', label: 'Incidents / near misses', panels: ['incidents'] },
  { key: 'inspections', label: 'Inspections' },
  { key: 'alerts', label: 'Alerts / non-conformances', panels: ['alerts'] },
] as const satisfies readonly Omit<Tab, 'intro'>[];

export const commercialSubTabs = [
  { key: 'early_warnings', label: 'Early warnings' },
  { key: 'technical_queries', label: 'Technical queries' },
  { key: 'cvis', label: 'CVIs' },
  { key: 'variations', label: 'Variations' },
  { key: 'dayworks', label: 'Dayworks' },
] as const satisfies readonly Omit<Tab, 'intro'>[];
