import { PORTAL_STAFF_ROLES, type UserRole } from '../../runtime/roles.ts';
import type { ModuleNotice } from './notice.ts';

/** Addresses that screens lead to although their modules are not part of the system yet. */
interface DisabledModule {
  /** Left out where the screens that lead here are open to everybody. */
  roles?: readonly UserRole[];
  notice?: ModuleNotice;
}

const directory: DisabledModule = {
  roles: PORTAL_STAFF_ROLES,
  notice: { message: 'This module is not enabled for this portal yet.' },
};
const ownAccount: DisabledModule = { notice: { backHref: '/dashboard' } };

export const disabledModules: Record<string, DisabledModule> = {
  'subcontractor/subcontractor-directory': directory,
  // The contractors' training hub leads here too.
  'subcontractor/subcontractor-training': { ...directory, roles: [...PORTAL_STAFF_ROLES, 'contractor'] },
  'subcontractor/training-hub': directory,
  'subcontractor/subcontractor-documents': { roles: ['subcontractor', 'admin', 'super_admin', 'director'] },
  'subcontractor/training-cost-forecast': { roles: PORTAL_STAFF_ROLES },
  'subcontractor/training-cost-settings': { roles: PORTAL_STAFF_ROLES },
  'subcontractor/dashboard': { roles: PORTAL_STAFF_ROLES },
  'supplier/supplier-stock': {
    roles: ['supplier', 'admin', 'super_admin', 'director'],
    notice: { backHref: '/supplier/supplier-dashboard', backLabel: 'Back to Supplier Dashboard' },
  },
  'admin/quality-settings': {
    notice: { backHref: '/admin/quality-inspection-dashboard', backLabel: 'Back to Quality Management' },
  },
  profile: ownAccount,
  settings: ownAccount,
  analytics: ownAccount,
};
