import { MILEAGE_BAR, OPERATIVE_NAMES } from '../../../src/people/records.ts';
import { isPlatformAdmin, type UserRole } from '../../../src/runtime/roles.ts';
import { refuse } from '../../area.ts';
import { defaultPermissions, type User } from '../../people.ts';

/** The forms call a company's roles by many names. None of them stands for a role of the platform. */
const namesOf: Partial<Record<UserRole, string[]>> = {
  operative: OPERATIVE_NAMES,
  supervisor: ['engineer', 'plant manager'],
  site_supervisor: ['site supervisor', 'foreman'],
  site_manager: ['site manager', 'safety manager', 'health & safety manager'],
  contracts_manager: ['contracts manager', 'project manager'],
  qs: ['qs (quantity surveyor)', 'quantity surveyor'],
  buyer: [],
  management: [],
  company_admin: ['admin', 'admin (company owner)'],
  // The one role of a company that opens its payments.
  subcontractor: ['subcontractor_admin'],
  contractor: ['contractor_admin'],
};

export function roleNamed(name = ''): UserRole | undefined {
  const wanted = name.trim().toLowerCase();
  return (Object.keys(namesOf) as UserRole[]).find((role) => role === wanted || namesOf[role]?.includes(wanted));
}

export function companyRole(name: string): UserRole {
  const role = roleNamed(name);
  if (!role) throw refuse(400, `"${name}" is not a role that a company can give`);
  return role;
}

export const isOfPlatform = ({ role }: User) => role === 'director' || isPlatformAdmin(role);
export const isAdministrator = ({ role }: User) => role === 'company_admin' || isPlatformAdmin(role);

/** Staff bring in operatives; every other role is an administrator's to give or take. */
export function checkMayGive(giver: User, name: string) {
  if (companyRole(name) !== 'operative' && !isAdministrator(giver)) {
    throw refuse(403, 'Only a company administrator can decide about this role');
  }
}

/** What came with the old role goes with it; what was given to the person, or taken from them, stays so. */
export function permissionsAfter(held: readonly string[], from: User['role'], to: UserRole) {
  if (from === to) return [...held];
  const own = held.filter((key) => !defaultPermissions(from).includes(key));
  const taken = defaultPermissions(from).filter((key) => !held.includes(key));
  return [...new Set([...defaultPermissions(to), ...own])].filter((key) => !taken.includes(key));
}

/** Nobody hands out more than they have. */
export function checkMayGrant(giver: User, wanted: readonly string[], held: readonly string[]) {
  const grantable = [...held, ...(giver.permissions ?? []), MILEAGE_BAR];
  const beyond = wanted.find((key) => !grantable.includes(key) && !key.startsWith('feature.'));
  if (beyond && !giver.permissions?.includes('*')) throw refuse(403, `You cannot grant "${beyond}"`);
}
