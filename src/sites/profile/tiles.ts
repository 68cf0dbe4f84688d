import type { Destination } from './destinations.ts';

/** The figures of the dashboard and of the sidebar: what each counts, and where it leads. */
export interface Tile {
  id: string;
  label: string;
  /** The counter in the backend's reply; some backends give it under the second name. None: not counted yet. */
  counters?: readonly string[];
  leadsTo?: Destination;
  /** Somebody has to do something about it as soon as it is more than zero. */
  tone?: 'bad' | 'warn';
  /** Stays in sight on a phone, where the others wait behind a button. */
  isKey?: boolean;
}

export const dashboardTiles = [
  {
    id: 'dashOperatives',
    label: 'Operatives on site',
    counters: ['operatives_on_site'],
    leadsTo: 'dashNavSigninLive',
    isKey: true,
  },
  {
    id: 'dashInducted',
    label: 'Operatives inducted',
    counters: ['operatives_inducted'],
    leadsTo: 'dashNavOperativesInducted',
  },
  {
    id: 'dashOutstanding',
    label: 'Induction outstanding',
    counters: ['induction_outstanding'],
    leadsTo: 'dashNavInductionOutstanding',
    tone: 'warn',
    isKey: true,
  },
  {
    id: 'dashVisitors',
    label: 'Visitors today',
    counters: ['visitors_today'],
    leadsTo: 'dashNavVisitorsToday',
  },
  {
    id: 'dashVisitorsIn',
    label: 'Visitors checked in',
    counters: ['visitors_checked_in'],
    leadsTo: 'dashNavVisitorsCheckedIn',
    isKey: true,
  },
  {
    id: 'dashPlant',
    label: 'Plant active',
    counters: ['plant_active', 'plant_assigned'],
    leadsTo: 'dashNavPlantAssigned',
  },
  {
    id: 'dashPlantDefects',
    label: 'Plant defects open',
    counters: ['plant_defects_open'],
    leadsTo: 'dashNavPlantDefectsOpen',
    tone: 'bad',
    isKey: true,
  },
  {
    id: 'dashRamsOpen',
    label: 'Open RAMS signatures',
    counters: ['open_rams'],
    leadsTo: 'dashNavRAMSSignaturesOpen',
    tone: 'warn',
    isKey: true,
  },
  {
    id: 'dashToolboxOpen',
    label: 'Open toolbox talks',
    counters: ['open_toolbox_talks'],
    leadsTo: 'dashNavToolboxOpen',
  },
  {
    id: 'dashToolboxUnsigned',
    label: 'Outstanding toolbox signatures',
    counters: ['toolbox_signatures_outstanding'],
    leadsTo: 'dashNavToolboxSignaturesOutstanding',
    tone: 'warn',
    isKey: true,
  },
  {
    id: 'dashPermitsOpen',
    label: 'Open permits',
    counters: ['open_permits', 'permits_open'],
    leadsTo: 'dashNavPermitsOpen',
    isKey: true,
  },
  {
    id: 'dashSafety',
    label: 'Incidents / near misses',
    counters: ['open_incidents', 'incidents_open'],
    leadsTo: 'dashNavIncidentsOpen',
    tone: 'bad',
    isKey: true,
  },
  {
    id: 'dashEw',
    label: 'Early warnings open',
    counters: ['early_warnings_open'],
    leadsTo: 'dashNavEarlyWarningsOpen',
  },
  {
    id: 'dashTq',
    label: 'Technical queries open',
    counters: ['technical_queries_open'],
    leadsTo: 'dashNavTechnicalQueriesOpen',
  },
  { id: 'dashCviOpen', label: 'CVIs open', leadsTo: 'dashNavCvisOpen' },
  { id: 'dashVarsOpen', label: 'Variations open', leadsTo: 'dashNavVariationsOpen' },
  { id: 'dashCompliance', label: 'Compliance score', leadsTo: 'dashNavCompliance' },
] as const satisfies readonly Tile[];

/** The most urgent stand first: a tablet has room for two or three. */
export const alertTiles = [
  {
    id: 'sideIncidentsOpen',
    label: 'Incidents open',
    counters: ['open_incidents', 'incidents_open'],
    leadsTo: 'dashNavIncidentsOpen',
    tone: 'bad',
  },
  {
    id: 'sidePermitsExpiring',
    label: 'Permits expiring',
    counters: ['permits_expiring_soon'],
    leadsTo: 'dashNavPermitsExpiring',
    tone: 'warn',
  },
  { id: 'sideTraining', label: 'Training expiring', leadsTo: 'dashNavTrainingExpiring' },
  {
    id: 'sideUnsignedRams',
    label: 'Unsigned RAMS',
    counters: ['rams_signatures_outstanding'],
    leadsTo: 'dashNavRAMSSignaturesOpen',
    tone: 'warn',
  },
  {
    id: 'sideUnsignedToolbox',
    label: 'Unsigned toolbox talks',
    counters: ['toolbox_signatures_outstanding'],
    leadsTo: 'dashNavToolboxSignaturesOutstanding',
    tone: 'warn',
  },
  { id: 'sideInspections', label: 'Missing inspections', leadsTo: 'dashNavInspectionsMissing' },
  { id: 'sideDocs', label: 'Docs valid %', leadsTo: 'dashNavDocsValid' },
] as const satisfies readonly Tile[];

/** Not measured yet, and shown as such. */
export const complianceTiles = [
  { id: 'sideCompliance', label: 'Compliance score' },
  { id: 'sideSafety', label: 'Safety %' },
  { id: 'sideInductions', label: 'Inductions %' },
  { id: 'sidePlantChecks', label: 'Plant checks %' },
] as const satisfies readonly Tile[];
