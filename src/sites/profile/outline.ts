import type { PanelName } from './panels.ts';

/** The tabs of the site profile: markup, address and loading follow these tables. */

export interface Tab {
  key: string;
  label: string;
  intro: string;
  /** Drawn by modules of their own, from top to bottom. */
  panels?: readonly PanelName[];
  /** Said in place of what is yet to come. */
  plans?: { id?: string; title: string; caption?: string; text: string };
}

export const tabs: readonly Tab[] = [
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
];

export const safetySubTabs: readonly Omit<Tab, 'intro'>[] = [
  { key: 'rams', label: 'RAMS', panels: ['rams'] },
  { key: 'toolbox', label: 'Toolbox talks', panels: ['toolbox'] },
  { key: 'permits', label: 'Permits', panels: ['permits'] },
  { key: 'incidents', label: 'Incidents / near misses', panels: ['incidents'] },
  {
    key: 'inspections',
    label: 'Inspections',
    plans: {
      title: 'Inspections',
      caption: 'Daily checks · site audits · temporary works · plant inspections',
      text: 'Coming soon: inspection schedules, check sheets and close-outs.',
    },
  },
  { key: 'alerts', label: 'Alerts / non-conformances', panels: ['alerts'] },
];

export const commercialSubTabs: readonly Omit<Tab, 'intro'>[] = [
  { key: 'early_warnings', label: 'Early warnings', panels: ['earlyWarnings'] },
  { key: 'technical_queries', label: 'Technical queries', panels: ['technicalQueries'] },
  {
    key: 'cvis',
    label: 'CVIs',
    plans: {
      id: 'moduleCommercialCVI',
      title: 'CVIs',
      text: 'Coming soon: CVI register (instruction ref, description, cost impact, linked docs).',
    },
  },
  {
    key: 'variations',
    label: 'Variations',
    plans: {
      id: 'moduleCommercialVariations',
      title: 'Variations',
      text: 'Coming soon: variations / compensation events register.',
    },
  },
  {
    key: 'dayworks',
    label: 'Dayworks',
    plans: { title: 'Dayworks', text: 'Coming soon: dayworks and valuation links.' },
  },
];
