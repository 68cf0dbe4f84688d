/*
 * Fills a store with a company of people in various roles, then lets the areas add records of
 * their own. seedDemo creates the people only when the store is empty, reads from the store which
 * areas were seeded before, and runs the others, each after the areas it waits for. People have to
 * come first, because an area's seed can look them up by role through the Demo object it is given.
 */
import { type UserRole } from '../src/runtime/roles.ts';
import type { Area, Demo } from './area.ts';
import { oneDay } from './days.ts';
import { addPerson, companies, defaultPermissions, users } from './people.ts';
import { platformKind, type Store } from './store.ts';

/** The company that a fresh installation shows: people of every role, all with the same password. */

export const demoPassword = 'demonstration';
export const demoCompany = 'NORTHGATE';
/** A second company, whose records nobody of the first may see. */
export const otherCompany = 'CALDER';

const names: Record<UserRole, string> = {
  director: 'Dana Whitlock',
  admin: 'Adam Reyes',
  super_admin: 'Sofia Lindqvist',
  platform_admin: 'Peter Amadi',
  company_admin: 'Carol Finch',
  management: 'Malcolm Hughes',
  contracts_manager: 'Colin Baptiste',
  qs: 'Quentin Shaw',
  buyer: 'Bea Novak',
  operative: 'Ann Lee',
  subcontractor: 'Sam Okafor',
  contractor: 'Connie Marsh',
  supplier: 'Surinder Gill',
  architect: 'Arthur Penrose',
  site_manager: 'Simone Clarke',
  supervisor: 'Stuart Bell',
  site_supervisor: 'Sheila Grant',
};

/**
 * Accounts are added in the order in which the names stand above, director first.
 */
export const demoRoles = Object.keys(names) as UserRole[];
export const demoEmail = (role: UserRole) => `${role.replaceAll('_', '.')}@demo.example`;

/** The operatives who work beside the one with the operative's account. */
const crew = [
  'Ben Ashworth',
  'Chidi Eze',
  'Declan Murphy',
  'Ewa Kowalska',
  'Faisal Khan',
  'Grace Obi',
  'Harvey Stone',
  'Ioana Popescu',
];

const seededAreas = platformKind<{ name: string }>('seeded-areas');

/** An area that came after the store was made is seeded into it too; none is seeded twice. */
export function seedDemo(store: Store, areas: Map<string, Area>) {
  if (store.isEmpty()) seedPeople(store);
  const demo: Demo = {
    store,
    company: demoCompany,
    // The assertion relies on seedPeople having added somebody for every role. Several people are
    // operatives, and the first match is taken.
    person: (role) => users(store, demoCompany).first({ role })!,
    inDays: (days, hours = 0) => new Date(Date.now() + days * oneDay + hours * 3_600_000).toISOString(),
  };
  const seeded = new Set(
    seededAreas(store)
      .all()
      .map(({ name }) => name),
  );
  // Goes depth first: if B waits for A, seeding B seeds A before it, and A's own turn then does
  // nothing.
  const seed = (name: string) => {
    const area = areas.get(name);
    if (!area) throw new Error(`An area waits for "${name}", and there is none of that name`);
    if (seeded.has(name)) return;
    // Marked before its prerequisites are followed, so that two areas waiting for each other do
    // not recurse without end.
    seeded.add(name);
    area.after?.forEach(seed);
    // Nothing is recorded for an area without a seed, so one that gains a seed later is still run
    // on an existing store.
    if (!area.seed) return;
    area.seed(demo);
    seededAreas(store).add({ name });
  };
  [...areas.keys()].forEach(seed);
}

function seedPeople(store: Store) {
  companies(store).add({ company_id: demoCompany, company_name: 'Northgate Groundworks' });
  companies(store).add({ company_id: otherCompany, company_name: 'Calder Roofing' });

  for (const role of demoRoles) {
    const permissions = defaultPermissions(role);
    const person = { company_id: demoCompany, email: demoEmail(role), role, contact_name: names[role], permissions };
    addPerson(store, { ...person, mobile: '07700 900123' }, demoPassword);
  }
  for (const contact_name of crew) {
    const email = `${contact_name.toLowerCase().replace(' ', '.')}@demo.example`;
    const person = { company_id: demoCompany, email, contact_name, permissions: defaultPermissions('operative') };
    addPerson(store, { ...person, role: 'operative' }, demoPassword);
  }
  const others = { company_id: otherCompany, permissions: defaultPermissions('site_manager') };
  addPerson(
    store,
    { ...others, email: 'manager@calder.example', role: 'site_manager', contact_name: 'Rita Calder' },
    demoPassword,
  );
}
