/*
 * Lists the cards of the role library and decides which of them a role may open and which a search
 * finds. A card's `module` is the link to the role table, and its `form` key is the link to the
 * page. Nothing here reads the browser or storage; the caller passes role, table and search text
 * in.
 */
import type { FormKey } from '../records.ts';

/**
 * A module added here is granted by default to each role that does not deny it, but a role table
 * already saved in a browser lacks it and so refuses it.
 */
const modules = ['forms', 'plant', 'audits', 'hse', 'ai'] as const;
type Module = (typeof modules)[number];

export interface LibraryForm {
  id: string;
  name: string;
  type: string;
  desc: string;
  module: Module;
  /**
   * Absent where the card has no page. The `id` cannot stand in for it: FORM_005 is the site
   * inspection here and the MEWP in the table of blank forms.
   */
  form?: FormKey;
}

const row = (id: string, name: string, type: string, desc: string, module: Module, form?: FormKey): LibraryForm => ({
  id,
  name,
  type,
  desc,
  module,
  form,
});

export const FORMS = [
  row('FORM_000', 'Form 000 - General / Induction', 'HSE', 'General form (update filename if needed).', 'forms'),
  row(
    'FORM_002',
    'Alloy Tower Inspection',
    'HSE',
    'Checklist, defects, photo evidence, signature.',
    'forms',
    'alloyTower',
  ),
  row(
    'FORM_003',
    'Basic Scaffold Tube Inspection',
    'HSE',
    'Scaffold tube checks with evidence capture.',
    'forms',
    'scaffoldTube',
  ),
  row('FORM_004', 'Ladder Inspection', 'HSE', 'Ladder inspection, tag status, photos.', 'forms', 'ladder'),
  row('FORM_005', 'HSE Site Inspection', 'HSE', 'Site walkover inspection, actions & close-out.', 'audits'),
  row('FORM_005_MEWP', 'MEWP Daily/Weekly', 'Plant', 'Plant check sheets (daily/weekly).', 'plant', 'mewp'),
  row('FORM_012', 'HAVS Record Sheet', 'HSE', 'Exposure log, trigger actions (demo).', 'hse', 'havs'),
  row('FORM_018', 'Excavator Daily/Weekly', 'Plant', 'Pre-use checks, defects, sign-off.', 'plant', 'excavator'),
  row(
    'FORM_019',
    'Telehandler Daily Inspection',
    'Plant',
    'Telehandler checks, defects, evidence.',
    'plant',
    'telehandler',
  ),
  row('FORM_034', 'Safety Net Inspection', 'Quality', 'Safety net inspection record.', 'forms', 'safetyNet'),
];

export type RoleTable = Record<string, Partial<Record<Module, boolean>> | undefined>;

/**
 * `allBut('audits', 'ai')` gives true for forms, plant and hse, and false for the other two.
 */
const allBut = (...denied: Module[]) => Object.fromEntries(modules.map((module) => [module, !denied.includes(module)]));

export const DEFAULT_RBAC: RoleTable = {
  Operative: allBut('audits', 'ai'),
  Supervisor: allBut(),
  'Site Manager': allBut(),
  Engineer: allBut('plant'),
  Contracts: allBut('forms', 'plant'),
  Buyer: allBut(...modules),
  'Plant Manager': allBut('audits', 'hse'),
  'Safety Officer': allBut(),
  Admin: allBut(),
};

/** It only colours the cards where the guard is missing, and keeps nobody out: an unknown role counts as "Admin". */
export const allowedByTable = ({ module }: LibraryForm, role: string, table: RoleTable) =>
  (table[role] ?? table.Admin)?.[module] === true;

/**
 * An empty type or search lets every card through. The type must match exactly, while the search
 * ignores case and outer spaces: "form_005" finds FORM_005 and FORM_005_MEWP.
 */
export const formsMatching = (search: string, type: string) =>
  FORMS.filter(
    (form) =>
      (!type || form.type === type) &&
      [form.name, form.id, form.desc].some((text) => text.toLowerCase().includes(search.trim().toLowerCase())),
  );
