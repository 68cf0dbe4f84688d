/*
 * Saves an untouched draft of each listed form and checks the order of the keys in the record that
 * lands in the device's queue. The table holds the expected keys as space-separated strings, and a
 * loop turns its entries into separate tests. Keys are joined and compared as text, because an
 * object comparison passes whatever their order. Nobody signs in and nothing is read from the
 * backend: the drafts come out of local storage.
 */
import { expect, test } from '../fixtures.ts';
import { formPage, queuedForms } from './inspections.ts';

/** Whoever reads the records relies on their members and on the order of these. */

const envelope = 'form_name form_id created_at assignment geo';
/**
 * Not the envelope with something appended: ref_no stands between created_at and assignment, and
 * settings between assignment and geo, so the whole order is written out again.
 */
const referenced = 'form_name form_id created_at ref_no assignment settings geo';

/**
 * The strings list keys joined by single spaces, in the order in which the record holds them. A
 * swapped key or a doubled space fails the test just as a missing key does.
 */
interface Expected {
  page: string;
  name: string;
  /**
   * Compared with form_id. It cannot be cut from the name: FORM_019_Telehandler_Daily_Inspection
   * has the code FORM_019_DAILY.
   */
  code: string;
  /**
   * Leaves out the closing draft key, which the test appends itself because it checks drafts.
   */
  members: string;
  fields: string;
  /** The members of a collection's first entry. */
  entries: Record<string, string>;
}

/**
 * Where a string is split over several lines, every piece but the last needs its trailing space,
 * or two keys run together. Empty entries mean that no collection is looked into. A collection
 * that stands in members but not in entries, such as defects, is checked for its place in the
 * record and not for its contents.
 */
const forms: Expected[] = [
  {
    page: 'form-002-alloy-tower-inspection-checklist',
    name: 'FORM_002_Alloy_Tower_Inspection_Checklist',
    code: 'FORM_002',
    members: `${referenced} fields checks defects flags`,
    fields:
      'location date time inspected_by company equipment_ids inspector_role inspection_date ' +
      'signature_name signature_role signature_dataurl comments ai_summary',
    entries: { checks: 'index check result explanation photos docs' },
  },
  {
    page: 'form-003-basic-scaffold-tube-and-fittings-inspection',
    name: 'FORM_003_Scaffold_Tube_and_Fittings_Inspection',
    code: 'FORM_003',
    members: `${referenced} fields checks defects flags`,
    fields:
      'location date time inspected_by company inspection_date ' +
      'signature_name signature_role signature_dataurl comments ai_summary',
    entries: { checks: 'index check result explanation photos docs' },
  },
  {
    page: 'form-004-ladder-inspection',
    name: 'FORM_004_Ladder_Inspection',
    code: 'FORM_004',
    members: `${envelope} fields checks defects flags`,
    fields:
      'location inspection_date inspection_time ladder_desc ladder_id inspected_by overall_condition quarantine ' +
      'decl_location decl_date decl_name signature_dataurl comments',
    entries: { checks: 'index check result notes photos docs' },
  },
  {
    page: 'form-005-mewp-daily-weekly-service-checks',
    name: 'FORM_005_MEWP_Daily_Weekly_Service_Checks',
    code: 'FORM_005',
    members: `${envelope} week fields weekly defects`,
    fields:
      'type_serial location week_ending inspected_by inspection_date inspector_role ' +
      'signature_dataurl comments ai_summary',
    entries: {
      week: 'week_ending mon tue wed thu fri sat sun',
      weekly: 'index check ticks notes photos docs',
    },
  },
  {
    page: 'form-006-register-of-crane-lifting-equipment',
    name: 'FORM_006_Register_of_Crane_Lifting_Equipment',
    code: 'FORM_006',
    members: `${envelope} fields register`,
    fields:
      'location register_date register_time inspected_by inspection_date inspector_role signature_dataurl comments',
    entries: { register: 'description id_no loler_start loler_end inspection_satisfactory status photos docs' },
  },
  {
    page: 'form-011-puwer-register',
    name: 'FORM_011_PUWER_Register',
    code: 'FORM_011',
    members: `${envelope} fields register`,
    fields:
      'location inspection_date inspection_time inspected_by inspector_role signature_date signature_dataurl comments',
    entries: { register: 'tool_id inspection_satisfactory defects remedial_action photos docs' },
  },
  {
    page: 'form-012-havs-record-sheet-and-guidance',
    name: 'FORM_012_HAVs_Record_Sheet',
    code: 'FORM_012',
    members: `${envelope} fields rows`,
    fields: 'site log_date log_time supervisor supervisor_date supervisor_time supervisor_signature_dataurl comments',
    entries: {
      rows:
        'operative_name operative_signature_flag tool_id tool_name vibration_ms2 usage_minutes ' +
        'eav_limit_text elv_limit_text controls rotation photos docs',
    },
  },
  {
    page: 'form-013-addendum-to-sequence-of-works-with-dynamic-ra',
    name: 'FORM_013_Addendum_Sequence_of_Works_Dynamic_RA',
    code: 'FORM_013',
    members: `${envelope} fields evidence`,
    fields:
      'project site date time task work_supervisor method_title addendum_date sequence plant hazards ' +
      'how_harm controls methodology assessor_name supervisor_name signatures',
    entries: { evidence: 'photos docs' },
  },
  {
    page: 'form-014-workpoint-risk-assessment',
    name: 'FORM_014_Workpoint_Risk_Assessment',
    code: 'FORM_014',
    members: `${envelope} fields`,
    fields:
      'project date task work_supervisor site hazards how_harm controls methodology ' +
      'assessor_name supervisor_name signatures',
    entries: {},
  },
  {
    page: 'form-018-excavator-daily-weekly-checkswbk',
    name: 'FORM_018_Excavator_Daily_Weekly_Checks',
    code: 'FORM_018',
    members: `${envelope} fields`,
    fields:
      'competent_name fleet_number week_commencing model site_depot daily_statuses weekly_notes engineer_advised ' +
      'defects_desc response_given defects_present defect_photos inspected_by inspection_date overall_status signature',
    entries: {},
  },
  {
    page: 'form-019-telehandler-daily-inspection-formwbk',
    name: 'FORM_019_Telehandler_Daily_Inspection',
    code: 'FORM_019_DAILY',
    members: `${envelope} fields`,
    fields:
      'competent_name fleet_number model site_depot inspection_date check_statuses check_notes defects_present ' +
      'machine_isolated engineer_advised defects_desc response_given inspected_by signature',
    entries: {},
  },
  {
    page: 'form-020-ramax-daily-and-weekly-checksheetwbk',
    name: 'FORM_020_RAMAX_Checksheet',
    code: 'FORM_020',
    members: `${envelope} fields`,
    fields:
      'competent_name fleet_number model site_depot inspection_date inspection_mode statuses notes defects_present ' +
      'fleet_manager_advised machine_isolated defects_desc response_given defect_photos inspected_by signature',
    entries: {},
  },
  {
    page: 'form-021-loler-excavator-lifting-equipment',
    name: 'FORM_021_LOLER_Excavator_Lifting_Equipment',
    code: 'FORM_021',
    members: `${envelope} fields`,
    fields: 'location inspection_date inspected_by signature register_items',
    entries: {},
  },
  {
    page: 'form-022-roller-daily-inspection-sheetwbk',
    name: 'FORM_022_Roller_Daily_Inspection',
    code: 'FORM_022',
    members: `${envelope} fields`,
    fields:
      'competent_person fleet_number model week_commencing site_depot include_weekly_checks daily_checks ' +
      'weekly_checks defects declaration',
    entries: {},
  },
];

/**
 * Object.keys returns names like these in the order in which they were added, and JSON keeps that
 * order on the way through local storage. For undefined it throws, so an absent fields object or
 * collection fails the test as well.
 */
const membersOf = (value: unknown) => Object.keys(value as object).join(' ');

// The tests are registered while the file loads. The code is part of the title and must differ
// from entry to entry, since Playwright refuses two tests of one title in a file. The address is
// renamed because page is the browser page inside the test.
for (const { page: name, name: form_name, code, members, fields, entries } of forms) {
  test(`an empty draft of ${code} has its members in order`, async ({ page }) => {
    await page.goto(formPage(name));
    await page.getByRole('button', { name: 'Save Draft' }).click();
    // The queue is read once, without retrying, so the message has to be seen first.
    await expect(page.getByText('Draft saved offline.')).toBeVisible();
    const [draft] = await queuedForms(page);
    expect(draft).toMatchObject({ form_name, form_id: code, geo: null, draft: true });
    // For FORM_014 the expected text is "form_name form_id created_at assignment geo fields
    // draft".
    expect(membersOf(draft)).toBe(`${members} draft`);
    expect(membersOf(draft!.fields)).toBe(fields);
    for (const [collection, names] of Object.entries(entries)) {
      // A collection may be a list or a single object: weekly of FORM_005 is a list, its week an
      // object. Wrapping the value and flattening one level yields the first entry of the one and
      // the object itself for the other.
      const [entry] = [draft![collection]].flat();
      expect(membersOf(entry), collection).toBe(names);
    }
  });
}
