/** What a company proves, step by step, before it goes live. Both lists share item ids, and with them the ticks. */

interface ChecklistSection {
  id: string;
  /**
   * Shown as it stands. The number is part of the text, so adding or moving a section means
   * renumbering the titles after it by hand.
   */
  title: string;
  /**
   * The id is the key under which a tick is stored, in one flat record for all sections. Two items
   * of one list with the same id would be ticked together, and renaming an id makes a finished
   * item appear open again. A label can be reworded without touching the ticks.
   */
  items: readonly { id: string; label: string }[];
}

/**
 * The order here is the order on the page, and the first section with an open item is the one that
 * starts unfolded.
 */
export type ChecklistDefinition = readonly ChecklistSection[];

/**
 * Both lists use this same object, so an edit changes both. Its title carries the number 1, so it
 * has to stay first in each.
 */
const companyAndSite: ChecklistSection = {
  id: 'company_site_setup',
  title: '1) Company + site setup',
  items: [
    { id: 'company_record', label: 'Create company record (confirm company_id slug)' },
    { id: 'initial_site', label: 'Create initial site (name + address)' },
    { id: 'site_on_dash', label: 'Confirm site appears on admin dashboards' },
  ],
};

/**
 * Shared like the section above, and numbered 2 for its place in both lists.
 */
const adminAccounts: ChecklistSection = {
  id: 'admin_accounts',
  title: '2) Admin accounts',
  items: [
    { id: 'admin_user', label: 'Create/confirm company admin user' },
    { id: 'admin_access', label: 'Verify admin can access: dashboard, training hub, RAMS/Toolbox, compliance' },
    { id: 'admin_claims', label: 'Confirm admin has correct permissions/claims (no director-only access needed)' },
  ],
};

/**
 * Holds 28 items in nine sections, among them all 15 of the short list. For the same company in
 * the same browser, a finished short list therefore shows here as 15/28, and section 4 starts
 * unfolded because none of its items are in the short list.
 */
export const fullChecklist: ChecklistDefinition = [
  companyAndSite,
  adminAccounts,
  {
    id: 'invites',
    title: '3) Invite operatives/subcontractors',
    items: [
      { id: 'generate_invites', label: 'Generate invite(s) for operatives/subcontractors' },
      { id: 'accept_invite_fresh', label: 'Accept invite flow works from a fresh browser session' },
      { id: 'lands_in_context', label: 'Verify user lands in correct company + site context after accept' },
    ],
  },
  {
    id: 'roles_permissions',
    title: '4) Roles + permissions',
    items: [
      { id: 'assign_roles', label: 'Assign role(s): operative / supervisor / admin as needed' },
      { id: 'role_gating', label: 'Verify role gating works (no 401/403 loops)' },
      { id: 'training_hub', label: 'Confirm newly-invited operative can open Training Hub' },
    ],
  },
  {
    id: 'content_upload',
    title: '5) Upload RAMS / Toolbox content',
    items: [
      { id: 'upload_rams', label: 'Upload RAMS document(s)' },
      { id: 'upload_toolbox', label: 'Upload Toolbox talk(s)' },
      { id: 'correct_audience', label: 'Confirm content appears for the correct company/site audience' },
    ],
  },
  {
    id: 'signoff',
    title: '6) Sign-off flows',
    items: [
      { id: 'open_item', label: 'Operative can open RAMS/Toolbox item' },
      { id: 'sign_ack', label: 'Operative can sign/acknowledge successfully' },
      { id: 'repeat_sign', label: 'Repeat sign attempt behaves sensibly (idempotent or clear messaging)' },
    ],
  },
  {
    id: 'compliance',
    title: '7) Compliance verification (admin view)',
    items: [
      { id: 'view_status', label: 'Admin can view compliance status per user' },
      { id: 'filter_site', label: 'Admin can filter/inspect by site (if applicable)' },
      { id: 'signatures_visible', label: 'Newly completed signatures show up without manual intervention' },
    ],
  },
  {
    id: 'sanity',
    title: '8) Operational sanity checks',
    items: [
      { id: 'session_stability', label: 'Session stability: refresh browser tab and remain signed-in' },
      { id: 'token_refresh', label: 'Token refresh: idle then perform an action; no “session expired” loop' },
      {
        id: 'cross_device',
        label: 'Cross-device: accept invite on mobile, complete training on desktop (or vice versa)',
      },
    ],
  },
  {
    id: 'smoke',
    title: '9) Go-live smoke (deployed)',
    items: [
      { id: 'smoke_users', label: 'Run: Auth: FIREBASE_ID_TOKEN (deployed users)' },
      { id: 'smoke_directors', label: 'Run: Auth: FIREBASE_ID_TOKEN (deployed directors)' },
      { id: 'smoke_full', label: 'Run: Trial: Full smoke' },
      { id: 'save_output', label: 'Save the output to attach to release/go-live log' },
    ],
  },
];

/**
 * Its 15 item ids all occur in the full list too, and must stay equal to those for the ticks to
 * carry over. The sections need not match: view_status stands under sign-off here and under
 * compliance there, yet it is one tick. Resetting either list empties the whole record, and so
 * clears the ticks of both.
 */
export const shortChecklist: ChecklistDefinition = [
  companyAndSite,
  adminAccounts,
  {
    id: 'invites',
    title: '3) Invites',
    items: [
      { id: 'generate_invites', label: 'Generate invite(s) for operatives/subcontractors' },
      { id: 'accept_invite_fresh', label: 'Accept invite flow works from fresh browser session' },
      { id: 'lands_in_context', label: 'Verify user lands in correct company + site context after accept' },
    ],
  },
  {
    id: 'content',
    title: '4) RAMS / Toolbox content',
    items: [
      { id: 'upload_rams', label: 'Upload RAMS document(s)' },
      { id: 'upload_toolbox', label: 'Upload Toolbox talk(s)' },
      { id: 'correct_audience', label: 'Confirm content appears for correct company/site audience' },
    ],
  },
  {
    id: 'signoff',
    title: '5) Sign-off + compliance',
    items: [
      { id: 'sign_ack', label: 'Operative can sign/acknowledge successfully' },
      { id: 'repeat_sign', label: 'Repeat sign attempt behaves sensibly' },
      { id: 'view_status', label: 'Admin can view compliance status per user' },
    ],
  },
];
