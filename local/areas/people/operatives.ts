import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forCompanyAdmins, forStaff, found, refuse } from '../../area.ts';
import { companies, users } from '../../people.ts';
import { keepInvitee, sendInvite } from './inviting.ts';
import { changePerson, disablePerson, releasePerson } from './membership.ts';
import {
  checkedEmail,
  companyOperatives,
  invitees,
  type Person,
  personOfInvitee,
  personWithEmail,
  personWithId,
  withFlags,
} from './records.ts';
import { companyRole, roleNamed } from './roles.ts';

/** The directory's people as the older screens keep them: a role, four flags, active or suspended. */

const forAdministrators = (answer: (asked: AskedByUser) => object | void) =>
  forCompanyAdmins((asked) => asked.store.together(() => answer(asked)));

/** The path names the company by its id or by the number of its record. */
function checkOwnCompany({ store, company, params }: AskedByUser) {
  const names = [company, String(companies(store).first({ company_id: company })?.id)];
  if (!names.includes(params.company!)) throw refuse(403, 'This belongs to another company');
}

function operativeAsked(asked: AskedByUser) {
  const { id } = found(
    companyOperatives(asked).find(({ id }) => id === Number(asked.params.id)),
    'Operative',
  );
  return personWithId(asked, id)!;
}

/** Nobody is put into a company unasked: one who has an account already is invited like any other. */
function add(asked: AskedByUser) {
  checkOwnCompany(asked);
  const { user_email, role, permissions: flags } = asked.body;
  const { name, mobile } = personWithEmail(asked, user_email)?.listed ?? {};
  const invitee = keepInvitee(asked, { email: user_email, role, name, mobile });
  const person = personOfInvitee(invitee);
  if (flags !== undefined) changePerson(asked, person, { permissions: withFlags(person.listed.permissions, flags) });
  sendInvite(asked, invitee);
}

function change(asked: AskedByUser) {
  const { role, permissions: flags, user_email, status } = asked.body;
  const person = operativeAsked(asked);
  const { listed } = person;
  changePerson(asked, person, {
    role: role && companyRole(role) !== roleNamed(listed.role) ? companyRole(role) : undefined,
    permissions: flags === undefined ? undefined : withFlags(listed.permissions, flags),
  });
  if (user_email !== undefined && asText(user_email).toLowerCase() !== listed.email.toLowerCase()) {
    changeAddress(asked, person, checkedEmail(user_email));
  }
  if (status !== undefined) changeStatus(asked, operativeAsked(asked), status);
}

/** Whoever could change the address of an account could have its password sent there. */
function changeAddress(asked: AskedByUser, { invitee }: Person, email: string) {
  if (!invitee) throw refuse(409, 'This is the address they sign in with. Remove them and invite the new address.');
  if (personWithEmail(asked, email)) throw refuse(409, `${email} is in your company already`);
  const changed = invitees(asked).change(invitee.id, { email })!;
  if (changed.status !== 'disabled') sendInvite(asked, changed);
}

function changeStatus(asked: AskedByUser, person: Person, status: unknown) {
  if (status === 'suspended') return disablePerson(asked, person);
  if (status !== 'active') throw refuse(400, 'An operative is active or suspended');
  if (person.user) users(asked.store).change(person.user.id, { disabled: false });
  else if (person.invitee.status === 'disabled') sendInvite(asked, person.invitee);
}

export default area({
  routes: {
    'GET /api/company/operatives': forStaff((asked) => ({ ok: true, operatives: companyOperatives(asked) })),
    'GET /api/subcontractor/:company/operatives': forStaff((asked) => {
      checkOwnCompany(asked);
      return companyOperatives(asked);
    }),
    'POST /api/subcontractor/:company/operatives': forAdministrators(add),
    'PATCH /api/operative/:id{[0-9]+}': forAdministrators(change),
    'DELETE /api/operative/:id{[0-9]+}': forAdministrators((asked) => releasePerson(asked, operativeAsked(asked))),
  },
});
