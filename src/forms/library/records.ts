export { BRONTAVEL_FORMS } from './checklists.ts';

/**
 * The one table of blank forms and their pages. Each catalogue keeps its own codes and titles, for they clash
 * (FORM_034 is a deck in one and a net in another), and names its forms by their keys here.
 */

interface BlankForm {
  /** What the page sends as `form_id`, or prints at its head. */
  code: string;
  /**
   * The wording of this table alone. The role library calls the same excavator form "Excavator
   * Daily/Weekly", without "Inspection", so match forms across catalogues by key and not by title.
   */
  title: string;
  /**
   * The name of the page's file without folder or `.astro`. It has to repeat the file name letter
   * by letter, odd spellings such as "checkswbk" or "form--34" included, because `formPath` puts
   * it into the path unchanged and the test looks for exactly that file.
   */
  page: string;
  /** The paper original that the page was made from. */
  document?: string;
}

/**
 * Keeps the entries below short. The order of the arguments matters, since all four are strings
 * and the compiler would not notice a title and a page that had changed places. Without a fourth
 * argument `document` is undefined.
 */
const form = (code: string, title: string, page: string, document?: string): BlankForm => ({
  code,
  title,
  page,
  document,
});

/**
 * The keys are what other catalogues store to name a form, so renaming one means changing each
 * catalogue that uses it. Codes must stay unique within this table: the net is FORM_034_NET
 * because the fixed deck holds FORM_034, and the permit is FORM_033_PERMIT beside the toolbox
 * talk's FORM_033. The last nine entries name no paper original. The object has no type annotation
 * on purpose of its keys: declared as a record of strings, it would lose them, and `FormKey` would
 * accept any text.
 */
export const blankForms = {
  alloyTower: form(
    'FORM_002',
    'Alloy Tower Inspection',
    'form-002-alloy-tower-inspection-checklist',
    'FORM 002 Alloy Tower Inspection Checklist.docx',
  ),
  scaffoldTube: form(
    'FORM_003',
    'Basic Scaffold Tube Inspection',
    'form-003-basic-scaffold-tube-and-fittings-inspection',
    'FORM 003 Basic Scaffold Tube and Fittings Inspection.docx',
  ),
  ladder: form('FORM_004', 'Ladder Inspection', 'form-004-ladder-inspection', 'FORM 004 Ladder Inspection.docx'),
  mewp: form(
    'FORM_005',
    'MEWP Daily/Weekly',
    'form-005-mewp-daily-weekly-service-checks',
    'FORM 005 MEWP Daily Weekly Service Checks.docx',
  ),
  craneRegister: form(
    'FORM_006',
    'Crane/Lifting Register',
    'form-006-register-of-crane-lifting-equipment',
    'FORM 006 Register of Crane LiftIng Equipment.docx',
  ),
  puwerRegister: form('FORM_011', 'PUWER Register', 'form-011-puwer-register', 'FORM 011 PUWER Register.docx'),
  havs: form(
    'FORM_012',
    'HAVS Record Sheet',
    'form-012-havs-record-sheet-and-guidance',
    'FORM 012 HAVs Record Sheet and Guidance.docx',
  ),
  addendum: form(
    'FORM_013',
    'Addendum to Sequence / RAMS',
    'form-013-addendum-to-sequence-of-works-with-dynamic-ra',
    'FORM 013 Addendum to Sequence of Works with Dynamic RA.docx',
  ),
  workpoint: form(
    'FORM_014',
    'Workpoint Risk Assessment',
    'form-014-workpoint-risk-assessment',
    'FORM 014 Workpoint Risk Assessment.docx',
  ),
  excavator: form(
    'FORM_018',
    'Excavator Daily/Weekly Inspection',
    'form-018-excavator-daily-weekly-checkswbk',
    'FORM 018 Excavator Daily & Weekly Checks.wbk.docx',
  ),
  telehandler: form(
    'FORM_019_DAILY',
    'Telehandler Daily Inspection',
    'form-019-telehandler-daily-inspection-formwbk',
    'FORM 019 Telehandler Daily Inspection Form.wbk.docx',
  ),
  ramax: form(
    'FORM_020',
    'Ramax Daily and Weekly Checksheet',
    'form-020-ramax-daily-and-weekly-checksheetwbk',
    'FORM 020 RAMAX Daily and Weekly Checksheet.wbk.docx',
  ),
  lolerRegister: form(
    'FORM_021',
    'LOLER Excavator Lifting Equipment',
    'form-021-loler-excavator-lifting-equipment',
    'FORM 021 LOLER Excavator Lifting Equipment.docx',
  ),
  roller: form(
    'FORM_022',
    'Roller Daily Inspection Sheet',
    'form-022-roller-daily-inspection-sheetwbk',
    'FORM 022 Roller Daily Inspection Sheet.wbk.docx',
  ),
  pumpBoom: form(
    'FORM_023',
    'Static Pump Boom Check Daily',
    'form-023-static-pump-boom-check-daily',
    'FORM 023 Static Pump Boom Check Daily.docx',
  ),
  harness: form(
    'FORM_024',
    'Harness Inspection',
    'form-024-harness-inspection-daily',
    'FORM 024 Harness Inspection Forms.xlsx',
  ),
  propping: form(
    'FORM_025',
    'H20 Propping and Beam Inspection',
    'form-025-h20-propping-and-beam-inspection---end-of-shift',
    'FORM 025 H20 Propping and Beam Inspection - End of Shift.docx',
  ),
  access: form(
    'FORM_027',
    'Access Uniscaff Haki and Staircases Inspection',
    'form-027-access-uniscaff-haki-and-staircases-inspection',
    'FORM 027 Access (Uniscaff Haki and Staircases) Inspection.docx',
  ),
  toolboxAttendance: form(
    'FORM_033',
    'Toolbox Talk Attendance',
    'form-033-toolbox-talk-attendance',
    'FORM 033 Toolbox Talk Attendance.docx',
  ),
  fixedDeck: form(
    'FORM_034',
    'Fixed Deck Inspection Sheet',
    'form-034-fixed-deck-inspection-sheet',
    'FORM 034 Fixed Deck Inspection Sheet.docx',
  ),
  catchFan: form(
    'FORM_035',
    'Catch Fan Inspection Sheet',
    'form-035-catch-fan-inspection-sheet',
    'FORM 035 Catch-Fan Inspection Sheet.docx',
  ),
  briefing: form(
    'FORM_036',
    'Daily Activity Briefing',
    'form-036-daily-activity-briefing',
    'FORM 036 Daily Activity Briefing.docx',
  ),
  generator: form(
    'FORM_037',
    'Generator Weekly Inspection Checklist',
    'form-037-generator-weekly-inspection-checklist',
    'FORM 037 Generator Weekly Inspection Checklist.docx',
  ),
  edgeProtection: form(
    'FORM_039',
    'Edge Protection Inspection Checklist',
    'form-039-edge-protection-inspection-checklist',
    'FORM 039 Edge protection Inspection Checklist.docx',
  ),
  safetyNet: form(
    'FORM_034_NET',
    'Safety Net Inspection',
    'form--34-safety-net-inspection',
    'FORM -34 Safety net Inspection.docx',
  ),
  accident: form('FORM_031', 'Accident Report', 'form-031-accident-report', 'FORM-031 Accident Report.docx'),
  permitToLoad: form(
    'FORM_033_PERMIT',
    'Permit to Load or Strike',
    'form-33-permit-to-load-or-strike',
    'FORM-33 Permit to Load or Strike.docx',
  ),

  electricalInstallation: form(
    'FORM-E01',
    'Electrical Installation Certificate',
    'form-e01-electrical-installation-certificate',
  ),
  coshh: form('ISO-02-004', 'COSHH Assessment', 'iso-02-004-coshh-assessment'),
  concretePour: form('ISO-07-004', 'Concrete Pour Quality Record', 'iso-07-004-concrete-pour-quality-record'),
  electricalTest: form(
    'ISO-08-002',
    'Electrical Installation Test Certificate',
    'iso-08-002-electrical-installation-test-certificate',
  ),
  highway: form('ISO-09-001', 'Highway Quality Inspection', 'iso-09-001-highway-quality-inspection'),
  materialDelivery: form('ISO-13-001', 'Material Delivery Inspection', 'iso-13-001-material-delivery-inspection'),
  dailyQuality: form('ISO-13-002', 'Daily Quality Inspection', 'iso-13-002-daily-quality-inspection'),
  snagList: form('ISO-13-003', 'Snag List with Markup', 'iso-13-003-snag-list-with-markup'),
  nonConformance: form('ISO-13-005', 'Non-Conformance Report', 'iso-13-005-non-conformance-report'),
};

/**
 * Derived from the table, so a new entry extends the type by itself, and a removed one turns its
 * remaining uses in typed catalogues into compile errors.
 */
export type FormKey = keyof typeof blankForms;

/**
 * `Object.keys` is typed as plain strings, hence the cast; it holds because the table is a literal
 * that nothing here adds to. The keys come in the order in which the entries are written, so
 * moving an entry moves it for whoever walks this list.
 */
export const formKeys = Object.keys(blankForms) as FormKey[];

/** As people read it. In a link the blank has to be encoded: see `formAddress`. */
export const formPath = (key: FormKey) => `/subcontractor/blank forms/${blankForms[key].page}`;

/**
 * "ladder" gives `/subcontractor/blank%20forms/form-004-ladder-inspection`: the space is encoded
 * and the slashes stay. `encodeURI` also leaves "?" and "#" alone, so a page name must contain
 * neither, or the address would be cut there. For a look at the disk use `formPath`, whose space
 * is a real one.
 */
export const formAddress = (key: FormKey) => encodeURI(formPath(key));
