import { PORTAL_STAFF_ROLES } from '../../../src/runtime/roles.ts';
import { asText } from '../../../src/runtime/text.ts';
import { admit } from '../../access.ts';
import { type Asked, type AskedByUser, forAnyone, forStaff, forUsers, refuse } from '../../area.ts';
import type { SavedUser } from '../../people.ts';
import type { Reach } from '../../store.ts';
import { ingestKeys } from './records.ts';

/** Exposure is health data: a person reaches their own, a supervisor and the crew's shared phone everybody's. */

export interface AskedByWearer extends Asked, Reach {
  /** Nobody, on a shared phone. */
  user?: SavedUser;
  reachesEverybody: boolean;
}

const supervises = ({ role, permissions = [] }: SavedUser) =>
  PORTAL_STAFF_ROLES.some((staff) => staff === role) &&
  permissions.some((granted) => ['*', 'safety_hub.*', 'safety_hub.view'].includes(granted));

function companyOfKey({ store, request }: Asked) {
  const key = request.headers.get('X-Ingest-Key') ?? request.headers.get('X-Brontavel-Ingest-Key');
  return key ? ingestKeys.everywhere(store).first({ key })?.company_id : undefined;
}

/** For a signed-in user, or whoever holds a company's ingest key. */
export const forWearers = (answer: (asked: AskedByWearer) => object) =>
  forAnyone((asked) => {
    const company = companyOfKey(asked);
    if (!company || asked.request.headers.has('Authorization')) {
      const asUser = (byUser: AskedByUser) =>
        answer({ ...byUser, reachesEverybody: supervises(byUser.user) || company === byUser.company });
      return admit(forUsers(asUser), asked);
    }
    const named = asText(asked.query.get('company_id') ?? asked.body?.company_id) || company;
    if (named.toLowerCase() !== company.toLowerCase()) throw refuse(403, 'This belongs to another company');
    return answer({ ...asked, company, reachesEverybody: true });
  });

export const forSupervisors = (answer: (asked: AskedByUser) => object) =>
  forStaff((asked) => {
    if (!supervises(asked.user)) throw refuse(403, 'You do not have permission to do this');
    return answer(asked);
  });

/** The operative who is named, else the one who asks. */
export function operativeMeant({ user, reachesEverybody }: AskedByWearer, named: unknown): string | null {
  const own = user?.email.toLowerCase() ?? null;
  const email = asText(named).toLowerCase() || own;
  if (email !== own && !reachesEverybody) {
    const message = 'This is another operative’s exposure';
    throw refuse(403, message, { message });
  }
  return email;
}
