/** The modules that the shells frame. */

const module = (page: string, title: string, subtitle: string) => ({ page: `/safety-hub/${page}`, title, subtitle });

export const modules = {
  dashboard: module('safety-dashboard-v2', 'Safety Dashboard', 'Overview, actions, signatures, status.'),
  hazards: module('hazard-register', 'Hazard Register', 'High risk first. Controls, actions, audit trail.'),
  actions: module('corrective-actions', 'Corrective Actions', 'Owners, due dates, evidence, close-out.'),
  visitors: module('visitor-log', 'Visitor Log', 'Fast sign in/out. Print passes. One-tap hazard.'),
  rams: module('rams-builder', 'RAMS Builder', 'Build RAMS with blocks, drawings, addendums.'),
  cpp: module('cpp-builder', 'CPP Builder', 'Construction Phase Plan generator and editor.'),
  mha: module('manual-handling', 'Manual Handling', 'Kerbing / slabs / lifting assessments.'),
  toolbox: module('toolbox-talks', 'Toolbox Talks (AI)', 'Generate talks, assign, sign.'),
  tw: module('temporary-works', 'Temporary Works', 'Register, phase plan, inspections.'),
  review: module('rams-review-portal', 'RAMS Review Portal', 'Upload subcontractor RAMS → review → share.'),
  templates: module('templates-library', 'Templates Library', 'Save and reuse across jobs.'),
  toolboxlib: module('toolbox-library', 'Toolbox Library', 'Professional templates and quick use packs.'),
  branding: module('company-branding', 'Company Branding', 'Logo, colors, letterhead preview.'),
  settings: module('safety-settings', 'Safety Settings', 'Rules, approvals, highways mode.'),
};

export interface SafetyHubRoute {
  /** The hash without its sign. */
  name: keyof typeof modules;
  /** The module's title, unless another is given. */
  label?: string;
  letter?: string;
  icon?: string;
  pill?: string;
  /** The second line of its search result. */
  meta?: string;
  isAdmin?: boolean;
}

export interface RouteGroup {
  title: string;
  isAdmin?: boolean;
  routes: readonly SafetyHubRoute[];
}

export const currentRoutes: readonly RouteGroup[] = [
  {
    title: 'Safety',
    routes: [
      { name: 'dashboard', letter: 'D', pill: 'Home', meta: 'Inbox • activity • signatures' },
      { name: 'hazards', letter: 'H', pill: 'Register', meta: 'High risk first • controls • actions' },
      { name: 'actions', letter: 'A', pill: 'Close-out', meta: 'Evidence required on close' },
      { name: 'visitors', letter: 'V', pill: 'Today', meta: 'Fast sign in/out' },
    ],
  },
  {
    title: 'Plans',
    routes: [
      { name: 'rams', letter: 'R', pill: 'AI', meta: 'Build RAMS' },
      { name: 'cpp', letter: 'C', pill: 'Plan', meta: 'Construction Phase Plan' },
    ],
  },
  {
    title: 'Operations',
    routes: [
      { name: 'toolbox', label: 'Toolbox Talks', letter: 'T', pill: 'AI', meta: 'Generate and sign' },
      { name: 'review', letter: 'P', pill: 'Portal', meta: 'Upload → review → share' },
    ],
  },
  {
    title: 'Admin',
    isAdmin: true,
    routes: [
      { name: 'toolboxlib', letter: 'L', pill: 'Library', meta: 'Professional templates', isAdmin: true },
      { name: 'branding', letter: 'B', pill: 'Brand', meta: 'Logo, colors, letterhead', isAdmin: true },
      { name: 'settings', letter: 'S', pill: 'Admin', meta: 'Rules and approvals' },
    ],
  },
];

export const legacyRoutes: readonly RouteGroup[] = [
  {
    title: 'SAFETY',
    routes: [
      { name: 'dashboard', icon: 'layout-grid' },
      { name: 'hazards', icon: 'triangle-alert' },
      { name: 'actions', icon: 'clipboard-check' },
      { name: 'visitors', icon: 'user' },
      { name: 'rams', icon: 'file' },
      { name: 'cpp', icon: 'file-text' },
      { name: 'mha', icon: 'biceps-flexed' },
      { name: 'toolbox', icon: 'message-square' },
      { name: 'tw', icon: 'construction' },
      { name: 'review', icon: 'search' },
      { name: 'templates', icon: 'layers' },
      { name: 'settings', icon: 'settings' },
    ],
  },
];

export const labelOf = ({ name, label }: SafetyHubRoute) => label ?? modules[name].title;
