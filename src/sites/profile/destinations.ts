/*
 * Names the places in the site profile that a figure, quick action or "View all" button can lead
 * to. Each entry is a piece of address state (tab, sub-tab, filters, scroll place), at times with
 * a note, a field to focus or a forced load. Entries that share a place are built from the
 * constants above the table, and viewAll makes a button that carries an entry's name.
 */
import { html } from 'lit-html';
import type { SiteProfileUrlState } from './address.ts';

/** Where the figures, quick actions and "View all" links of the site profile lead. */

/** Stands for the day on which the link is followed. */
export const today = 'today';

/**
 * Uses the keys of the page address, so a key that the address does not have is a type error here.
 */
export type Target = Partial<SiteProfileUrlState>;

export interface Way extends Target {
  /** The field that takes the cursor. */
  focus?: string;
  /** Also loads what the tab loads only when it is asked to. */
  isForced?: boolean;
  /** Told after the tab is open, or instead of opening one. */
  note?: string;
}

/**
 * The empty texts matter: setUrlState removes a key whose value is empty but leaves alone a key
 * that is not named. Without them, an earlier filter or search could stay in the address and
 * narrow the list.
 */
const allInductions = { tab: 'inductions', op_filter: '', op_q: '', scroll: 'moduleOperativeInductions' };
/**
 * Holds the word and not a date, because this object is made once, when the module loads, and the
 * page may stay open past midnight.
 */
const visitorsToday = { tab: 'visitors', visits_filter: '', visits_date: today, scroll: 'moduleVisitorRegister' };
const earlyWarnings = { tab: 'commercial', comm_subtab: 'early_warnings', scroll: 'moduleCommercialEarlyWarnings' };
const technicalQueries = { tab: 'commercial', comm_subtab: 'technical_queries', scroll: 'moduleCommercialTQ' };
const cvis = { tab: 'commercial', comm_subtab: 'cvis', scroll: 'moduleCommercialCVI' };
const rams = { tab: 'safety', safety_subtab: 'rams' };
const operatives = { tab: 'operatives', scroll: 'moduleOperatives' };
/**
 * Names no permits_filter; the entries that need one add it, "active" or "expiring_soon".
 */
const permits = { tab: 'safety', safety_subtab: 'permits', scroll: 'modulePermitsRegister' };

/**
 * In the entries built by spreading, the later key wins: dashNavInductionOutstanding takes
 * op_filter '' from allInductions and then sets it to "not_inducted". Entries with nothing but a
 * note open no tab. satisfies checks each entry against Way and still keeps the exact names, which
 * Destination is made from.
 */
export const destinations = {
  dashNavSigninLive: { tab: 'operatives', scroll: 'moduleSignin', isForced: true },
  dashNavOperativesInducted: allInductions,
  dashNavInductionOutstanding: { ...allInductions, op_filter: 'not_inducted' },
  dashNavVisitorsToday: visitorsToday,
  dashNavVisitorsCheckedIn: { ...visitorsToday, visits_filter: 'checked_in' },
  dashNavPlantAssigned: { tab: 'plant', scroll: 'modulePlantRegister' },
  dashNavPlantDefectsOpen: { tab: 'plant', plant_filter: 'defects_open', scroll: 'modulePlantRegister' },
  dashNavRAMSSignaturesOpen: rams,
  dashNavToolboxOpen: { tab: 'safety', safety_subtab: 'toolbox' },
  dashNavToolboxSignaturesOutstanding: {
    tab: 'safety',
    safety_subtab: 'toolbox',
    toolbox_filter: 'outstanding_signatures',
    scroll: 'moduleToolboxRegister',
  },
  dashNavPermitsOpen: { ...permits, permits_filter: 'active' },
  dashNavPermitsExpiring: { ...permits, permits_filter: 'expiring_soon' },
  dashNavIncidentsOpen: { tab: 'safety', safety_subtab: 'incidents', scroll: 'moduleIncidentsRegister' },
  dashNavInspectionsMissing: { tab: 'safety', safety_subtab: 'inspections' },
  dashNavEarlyWarningsOpen: earlyWarnings,
  dashNavTechnicalQueriesOpen: technicalQueries,
  dashNavCvisOpen: cvis,
  dashNavVariationsOpen: { tab: 'commercial', comm_subtab: 'variations', scroll: 'moduleCommercialVariations' },
  dashNavDocsValid: { tab: 'documents' },
  dashNavCompliance: { note: 'Compliance scoring is coming soon in this build.' },
  dashNavTrainingExpiring: { note: 'Training expiry tracking is coming soon in this build.' },

  actionAddVisitor: visitorsToday,
  actionAddOperative: operatives,
  actionRaiseEarlyWarning: { ...earlyWarnings, focus: 'ew_title' },
  actionAddRAMS: rams,
  actionAddPermit: { tab: 'safety', safety_subtab: 'permits' },
  actionAddTQ: { ...technicalQueries, focus: 'tq_title' },
  actionAddCVI: cvis,
  actionAddDelivery: { tab: 'materials', note: 'Deliveries register is coming soon in this build.' },

  viewAllActivity: { tab: 'activity', scroll: 'moduleSiteTimeline' },
  viewAllOperatives: operatives,
  viewAllSignin: { tab: 'operatives', scroll: 'moduleSignin' },
  viewAllSubcontractors: { tab: 'subcontractors', scroll: 'moduleSubcontractors' },
  viewAllInductionCompletions: { tab: 'inductions', scroll: 'moduleInductionCompletions' },
  viewAllOperativeInductions: allInductions,
  viewAllVisitors: { tab: 'visitors', visits_filter: '', scroll: 'moduleVisitorRegister' },
} as const satisfies Record<string, Way>;

/**
 * Follows the table by itself: once an entry is renamed or removed, a viewAll call with the old
 * name no longer passes the type check.
 */
export type Destination = keyof typeof destinations;

/**
 * The button holds the entry's name alone, in data-go, so a change to the table needs no change to
 * the markup.
 */
export const viewAll = (destination: Destination) =>
  html`<button class="bv-btn ghost" data-go=${destination}>View all</button>`;
