import { defaultPermissions, type Account, users } from '../../people.ts';
import type { Store } from '../../store.ts';
import { foundCompany, joinCompany } from './membership.ts';

/**
 * People who registered themselves are known to the hosted service alone until they first sign in. They wrote their
 * own document, so it decides no more than which kind of empty company they begin with.
 */
export function welcomeNewcomer(store: Store, account: Account, written: { role?: string; company_name?: string }) {
  const { uid, email } = account;
  const role = (['contractor', 'supplier', 'architect'] as const).find((open) => open === written.role);
  if (role) {
    const { company_id } = foundCompany(store, { company_name: written.company_name?.trim() || email });
    joinCompany(store, account, { company_id, role, source: 'registration' });
  } else {
    const operative = { uid, email, company_id: '', contact_name: '', needs_onboarding: true };
    users(store).add({ ...operative, role: 'operative', permissions: defaultPermissions('operative') });
  }
}
