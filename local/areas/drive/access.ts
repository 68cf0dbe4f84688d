import { hasPermission } from '../../../src/runtime/permissions.ts';
import { type AskedByUser, forStaff, refuse } from '../../area.ts';

/** The platform's administrators may name any company elsewhere. Here they would get their own files under its name. */
export function insistOnOwnCompany({ company, query, body }: AskedByUser) {
  const named = ['company_id', 'companyId'].flatMap((field) => [query.get(field), body?.[field]]).filter(Boolean);
  if (named.some((id) => String(id).toLowerCase() !== company.toLowerCase())) {
    throw refuse(403, 'This belongs to another company');
  }
}

export function insistOnDrivePermission({ user }: AskedByUser) {
  if (!hasPermission('kestrelbox.view', user.permissions ?? [])) throw refuse(403, 'Access denied');
}

export const forDriveUsers = (answer: Parameters<typeof forStaff>[0]) =>
  forStaff((asked) => {
    insistOnOwnCompany(asked);
    insistOnDrivePermission(asked);
    return answer(asked);
  });
