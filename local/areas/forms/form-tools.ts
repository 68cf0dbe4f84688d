import { area, type AskedByUser, forUsers, found, refuse } from '../../area.ts';
import { users } from '../../people.ts';
import { kind } from '../../store.ts';
import { isOfCrew, members } from '../sites/visits.ts';
import { siteCalled } from './records.ts';

/**
 * What the inspection forms ask for besides being saved: a site's operatives and their signatures. No screen takes
 * such a signature yet, so whoever was asked has not signed.
 */

interface FormSignature {
  form_id: string;
  form_instance_id: string;
  site: string;
  requested_by: string | null;
  operative_id: number;
  name: string;
}

const formSignatures = kind<FormSignature>('form-signatures');

/** The site profile gives the id, a form the name from its list. */
function operativesOn(site: string, asked: AskedByUser) {
  const found = siteCalled(asked, site);
  const crew = found ? members(asked).all({ site_pk: found.id }) : [];
  return users(asked.store, asked.company).all((person) =>
    crew.some((member) => member.user_email === person.email && isOfCrew(person, member)),
  );
}

function requestSignatures(asked: AskedByUser) {
  const { body, company, send, store } = asked;
  if (!body.form_instance_id) throw refuse(400, 'Save the form first', { message: 'Save the form first' });
  const requests = formSignatures(asked);
  const form_instance_id = String(body.form_instance_id);
  const chosen = users(store, company).all(({ id }) => body.operative_ids?.map(String).includes(String(id)));
  const yetToBeAsked = chosen.filter(({ id }) => !requests.first({ form_instance_id, operative_id: id }));
  for (const { id, contact_name, mobile, email } of yetToBeAsked) {
    requests.add({
      form_id: String(body.form_id),
      form_instance_id,
      site: String(body.site),
      requested_by: body.requested_by ?? null,
      operative_id: id,
      name: contact_name,
    });
    send(mobile ?? email, `${company}: please sign ${body.form_id} for ${body.site}.`);
  }
  return { success: true, created: yetToBeAsked.length };
}

export default area({
  routes: {
    'GET /api/site-operatives': forUsers((asked) => {
      const site = asked.query.get('site');
      if (!site) throw refuse(400, 'Name the site');
      return {
        success: true,
        operatives: operativesOn(site, asked).map(({ id, contact_name }) => ({ operative_id: id, name: contact_name })),
      };
    }),
    'POST /api/request-signatures': forUsers(requestSignatures),
    'GET /api/signature-tracker': forUsers((asked) => {
      const { query } = asked;
      const form_instance_id = found(query.get('form_instance_id') ?? undefined, 'Form');
      return {
        success: true,
        requests: formSignatures(asked)
          .all({ form_instance_id })
          .map(({ name }) => ({ name, status: 'pending' })),
      };
    }),
  },
});
