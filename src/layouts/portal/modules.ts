/** The company portal's map: what the side navigation and the home screen lead to, and who sees it. */

/** A line of a side navigation: a link, a section of the same screen, or words that lead nowhere yet. */
export interface NavigationEntry {
  label: string;
  address?: string;
  icon?: string;
  /** Shown only to users who were granted it. */
  permission?: string;
  newWindow?: boolean;
  section?: string;
  /** A short tag at the end of a link. */
  pill?: string;
}

/**
 * The type parameter lets a list keep its richer entries. `portalNavigation` passes
 * `PortalModule`, so its readers reach `tile` and get an `address` that is never undefined, while
 * `operativeNavigation` takes the default and promises only a label for each entry.
 */
export interface NavigationGroup<Entry extends NavigationEntry = NavigationEntry> {
  /**
   * Left out where one list needs no heading, as in the operative's navigation.
   */
  title?: string;
  /**
   * Readonly for the compiler alone: whoever filters by permission or sorts has to build a new
   * array, because the module lists below are shared by reference and live as long as the page.
   */
  modules: readonly Entry[];
}

/**
 * Narrows the general entry for the company portal: an object in the lists below that lacks an
 * address or an icon does not compile. The members it leaves alone, such as `permission`, stay
 * optional.
 */
interface PortalModule extends NavigationEntry {
  address: string;
  icon: string;
  /** How the home screen presents the module on a tile; the others stand in the navigation alone. */
  tile?: { text: string; tag: string };
}

/**
 * Dashboard, Insights and AI Video Studio name no permission, so this group has something to show
 * to a user who was granted nothing. The other three each need their own grant. No entry has a
 * tile, which keeps the whole group off the home screen's tiles.
 */
const core: readonly PortalModule[] = [
  { label: 'Dashboard', address: '/subcontractor/subcontractor-dashboard', icon: 'layout-dashboard' },
  { label: 'Insights', address: '/subcontractor/insights', icon: 'chart-line' },
  { label: 'Forms', address: '/subcontractor/forms-hub', icon: 'clipboard-list', permission: 'forms.view' },
  { label: 'AI Video Studio', address: '/subcontractor/ai-video-studio', icon: 'clapperboard' },
  {
    label: 'Safety Hub',
    address: '/admin/safety-hub-dashboard',
    icon: 'shield-check',
    permission: 'safety_hub.view',
  },
  { label: 'Sites & Locations', address: '/subcontractor/sites-hub', icon: 'map-pin', permission: 'sites.view' },
];

/**
 * Its single module has a tile but no permission, so it is not held back from anybody, either in
 * the navigation or on the home screen.
 */
const boltOns: readonly PortalModule[] = [
  {
    label: 'Highways Portal',
    address: '/subcontractor/highways/highways-home',
    icon: 'traffic-cone',
    tile: {
      text: 'Job packs, AO competence, evidence, audit exports, and more for highways companies.',
      tag: 'Bolt-On',
    },
  },
];

/**
 * Every entry here needs a permission, so the group can end up empty for a user without grants.
 * `safety_hub.view` alone opens seven of the twelve; the rest ask for `rams.view`, `toolbox.view`,
 * `forms.view` or `admin.permissions.manage`. Hazards & Actions, HAVS Dashboard and Quality have
 * no tile. The group cannot be told from the path, since two entries lie outside `/safety-hub`,
 * and the hazards address ends in a fragment, which a comparison with `location.pathname` alone
 * would not match.
 */
const safety: readonly PortalModule[] = [
  {
    label: 'Safety Dashboard',
    address: '/safety-hub/safety-dashboard',
    icon: 'shield',
    permission: 'safety_hub.view',
    tile: { text: 'Overview of all safety files, actions, and compliance.', tag: 'Safety Hub' },
  },
  {
    label: 'Hazards & Actions',
    address: '/safety-hub/safety-hub#hazards',
    icon: 'triangle-alert',
    permission: 'safety_hub.view',
  },
  {
    label: 'HAVS Dashboard',
    address: '/subcontractor/havs-dashboard',
    icon: 'vibrate',
    permission: 'safety_hub.view',
  },
  {
    label: 'RAMS Builder',
    address: '/safety-hub/rams-builder',
    icon: 'file-text',
    permission: 'rams.view',
    tile: { text: 'Create, edit, and manage RAMS files.', tag: 'RAMS' },
  },
  {
    label: 'CPP Builder',
    address: '/safety-hub/cpp-builder',
    icon: 'hard-hat',
    permission: 'safety_hub.view',
    tile: { text: 'Build Construction Phase Plans for your sites.', tag: 'CPP' },
  },
  {
    label: 'Manual Handling',
    address: '/safety-hub/manual-handling',
    icon: 'package',
    permission: 'safety_hub.view',
    tile: { text: 'Assess and record manual handling risks and controls.', tag: 'Manual Handling' },
  },
  {
    label: 'Toolbox Talks (AI)',
    address: '/safety-hub/toolbox-talks',
    icon: 'megaphone',
    permission: 'toolbox.view',
    tile: { text: 'Create and manage toolbox talks, upload evidence, and notify operatives.', tag: 'Toolbox Talks' },
  },
  {
    label: 'Temporary Works',
    address: '/safety-hub/temporary-works',
    icon: 'construction',
    permission: 'safety_hub.view',
    tile: { text: 'Register, track, and review temporary works.', tag: 'Temporary Works' },
  },
  {
    label: 'RAMS Review Portal',
    address: '/safety-hub/rams-review-portal',
    icon: 'file-search',
    permission: 'rams.view',
    tile: { text: 'Upload, review, and share RAMS files and findings.', tag: 'Review' },
  },
  { label: 'Quality', address: '/admin/quality-inspection-dashboard', icon: 'badge-check', permission: 'forms.view' },
  {
    label: 'Templates Library',
    address: '/safety-hub/templates-library',
    icon: 'library',
    permission: 'safety_hub.view',
    tile: { text: 'Browse and use safety document templates.', tag: 'Templates' },
  },
  {
    label: 'Safety Settings',
    address: '/safety-hub/safety-settings',
    icon: 'settings',
    permission: 'admin.permissions.manage',
    tile: { text: 'Configure safety rules, signatures, and permissions.', tag: 'Settings' },
  },
];

/**
 * All three need a grant: `sites.view` brings the first two together, and the matrix has its own.
 * Somebody with neither has no entry left under this title.
 */
const people: readonly PortalModule[] = [
  { label: 'Team Management', address: '/team-management', icon: 'user-plus', permission: 'sites.view' },
  {
    label: 'QR Onboarding',
    address: '/subcontractor/subcontractor-qr-onboarding',
    icon: 'qr-code',
    permission: 'sites.view',
  },
  {
    label: 'Training Matrix',
    address: '/shared/training-matrix-commercial',
    icon: 'graduation-cap',
    permission: 'training_matrix.view',
  },
];

/**
 * Each entry asks for a different permission, so a user may see any part of the group. With
 * `sites.view` alone, for example, one of the three remains.
 */
const plant: readonly PortalModule[] = [
  { label: 'Plant Manager', address: '/subcontractor/plant-manager', icon: 'truck', permission: 'sites.view' },
  {
    label: 'Monthly Report',
    address: '/subcontractor/mcr-generator',
    icon: 'file-chart-column',
    permission: 'qs.view',
  },
  {
    label: 'AI Accountant',
    address: '/directors/ai-accountant',
    icon: 'calculator',
    permission: 'admin.permissions.manage',
  },
];

/**
 * Company Profile and Kestrelbox ask for no permission, which keeps this group from ever being
 * empty. Five of the others hang on `admin.permissions.manage`, so that one grant shows or hides
 * them together.
 */
const administration: readonly PortalModule[] = [
  { label: 'Company Profile', address: '/subcontractor/company-profile', icon: 'building-2' },
  {
    label: 'Settings & Permissions',
    address: '/subcontractor/settings',
    icon: 'sliders-horizontal',
    permission: 'admin.permissions.manage',
  },
  { label: 'Kestrelbox', address: '/subcontractor/kestrelbox', icon: 'folder-open' },
  { label: 'Vault', address: '/subcontractor/brontavel-vault', icon: 'vault', permission: 'kestrelbox.view' },
  {
    label: 'Administration',
    address: '/subcontractor/admin',
    icon: 'user-cog',
    permission: 'admin.permissions.manage',
  },
  {
    label: 'Users',
    address: '/subcontractor/admin/users-directory',
    icon: 'users',
    permission: 'admin.permissions.manage',
  },
  {
    label: 'Role Profiles',
    address: '/subcontractor/role-profiles',
    icon: 'id-card',
    permission: 'admin.permissions.manage',
  },
  {
    label: 'Operatives & Permissions',
    address: '/subcontractor/operative-permissions',
    icon: 'key-round',
    permission: 'admin.permissions.manage',
  },
];

/**
 * The array holds the groups in sequence, each pointing to its list above, so a new module belongs
 * in one of those lists and a new list has to be added here to be reached. Tiles are not listed
 * separately: they are the entries with a `tile`, at present one from the bolt-ons and nine from
 * safety.
 */
export const portalNavigation: readonly NavigationGroup<PortalModule>[] = [
  { title: 'CORE', modules: core },
  { title: 'BOLT-ONS', modules: boltOns },
  { title: 'SAFETY', modules: safety },
  { title: 'PEOPLE', modules: people },
  { title: 'PLANT & COMMERCIAL', modules: plant },
  { title: 'ADMIN & SETTINGS', modules: administration },
];
