/*
 * Turns a role that arrived as unchecked text into the page where that user's day begins, and
 * groups roles into administrators, company administrators and portal staff. The keys of the route
 * table are the role type, so the compiler refuses a group entry that has no route. The groups
 * build on one another by spreading the smaller list into the larger.
 */
import { asText } from './text.ts';

/** The roles a user can have, and where the day of each begins. */

const portalHome = '/subcontractor/subcontractor-dashboard';
const administrationHome = '/admin-dashboard';

export const roleRoutes = {
  director: '/directors/director-dashboard',
  admin: administrationHome,
  super_admin: administrationHome,
  platform_admin: administrationHome,
  company_admin: portalHome,
  management: portalHome,
  contracts_manager: portalHome,
  qs: portalHome,
  buyer: portalHome,
  operative: '/operative/operative-dashboard',
  subcontractor: portalHome,
  contractor: '/contractor/contractor-dashboard',
  supplier: '/supplier/supplier-dashboard',
  architect: '/architect/architect-dashboard',
  site_manager: portalHome,
  supervisor: portalHome,
  site_supervisor: portalHome,
} as const;

export type UserRole = keyof typeof roleRoutes;

export const PLATFORM_ADMIN_ROLES = ['admin', 'super_admin', 'platform_admin'] as const satisfies UserRole[];
/**
 * Compares without normalizing: 'admin' passes, 'Admin' does not.
 */
export const isPlatformAdmin = (role: unknown) => PLATFORM_ADMIN_ROLES.some((admin) => admin === role);
export const COMPANY_ADMIN_ROLES = [...PLATFORM_ADMIN_ROLES, 'company_admin'] as const satisfies UserRole[];
export const PORTAL_STAFF_ROLES = [
  'subcontractor',
  'management',
  'site_manager',
  'supervisor',
  'site_supervisor',
  'contracts_manager',
  'qs',
  'buyer',
  ...COMPANY_ADMIN_ROLES,
] as const satisfies UserRole[];

export const normalizeRole = (role: unknown) => asText(role).toLowerCase();

/** A role without a home screen begins at the app entry. */
export const homeScreenOf = (role: unknown): string => {
  const name = normalizeRole(role);
  // An own key is required, or an inherited name such as 'constructor' would yield a function
  // instead of a path. ' QS ' becomes 'qs' and finds its route.
  return Object.hasOwn(roleRoutes, name) ? roleRoutes[name as UserRole] : '/';
};
