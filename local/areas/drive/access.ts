import { hasPermission } from '../../../src/runtime/permissions.ts';
import { unnamedCompanies } from '../../access.ts';
import { type Answering, type AskedByUser, forStaff, refuse } from '../../area.ts';
import { folderOfType } from './folders.ts';

/** The platform's administrators may name any company elsewhere. Here they would get their own files under its name. */
export function insistOnOwnCompany({ company, query, body }: AskedByUser) {
  const named = ['company_id', 'companyId'].flatMap((field) => [query.get(field), body?.[field]]).filter(Boolean);
  if (!named.every((id) => [company.toLowerCase(), ...unnamedCompanies].includes(String(id).toLowerCase()))) {
    throw refuse(403, 'This belongs to another company');
  }
}

export function insistOnDrivePermission({ user }: AskedByUser) {
  if (!hasPermission('kestrelbox.view', user.permissions ?? [])) throw refuse(403, 'Access denied');
}

/** The RAMS builder and the talk maker file and fetch their papers for people who do not have the run of the drive. */
const foldersByPermission = { 'rams.view': ['rams', 'toolbox'], 'toolbox.view': ['toolbox'] };

export function insistOnFolder(asked: AskedByUser, folder: string) {
  const isOpen = Object.entries(foldersByPermission).some(
    ([permission, types]) =>
      hasPermission(permission, asked.user.permissions ?? []) && types.map(folderOfType).includes(folder),
  );
  if (!isOpen) insistOnDrivePermission(asked);
}

export const forDriveUsers = (answer: Answering) =>
  forStaff((asked) => {
    insistOnOwnCompany(asked);
    insistOnDrivePermission(asked);
    return answer(asked);
  });
