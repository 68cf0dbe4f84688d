import { type MyFormItem, signatureMethods } from '../../../src/forms/library/daily/records.ts';
import { area, type AskedByUser, type Demo, forUsers, found, refuse } from '../../area.ts';
import { localDayOf } from '../../days.ts';
import { sitesOf } from '../sites/records.ts';
import { crewOf } from './compliance.ts';
import { dailySubmissions, templates } from './records.ts';

/** The forms that somebody owes today: opened, left unfinished and signed. */

const todays = (asked: AskedByUser, site_pk: number, template_id: number) =>
  dailySubmissions(asked)
    .all({ site_pk, template_id, user_id: asked.user.id })
    .find(({ created_at }) => localDayOf(created_at) === localDayOf(new Date()));

function myForms(asked: AskedByUser): MyFormItem[] {
  const site = found(sitesOf(asked).get(asked.query.get('site_id') ?? ''), 'Site');
  return templates.map(({ mandatory, ...template }) => {
    const submission = todays(asked, site.id, template.id);
    return { completed: submission?.status === 'completed', mandatory, submission_id: submission?.id, template };
  });
}

/** A phone that never saw the answer asks again, and gets the same submission. */
function create(asked: AskedByUser) {
  const { site_id, template_id, latitude = null, longitude = null } = asked.body;
  const site = found(sitesOf(asked).get(site_id), 'Site');
  const template = found(
    templates.find(({ id }) => id === Number(template_id)),
    'Form',
  );
  const submission =
    todays(asked, site.id, template.id) ??
    dailySubmissions(asked).add({
      template_id: template.id,
      site_pk: site.id,
      user_id: asked.user.id,
      latitude,
      longitude,
      created_at: new Date().toISOString(),
      status: 'in_progress',
      incomplete_warnings: 0,
    });
  return { success: true, submission };
}

function ownSubmission(asked: AskedByUser) {
  const submission = dailySubmissions(asked).get(asked.params.id!);
  return found(submission?.user_id === asked.user.id ? submission : undefined, 'Submission');
}

/** The first signature completes the form; a later one is kept beside it. */
function sign(asked: AskedByUser) {
  const { id, signed_at = new Date().toISOString(), signatures = [] } = ownSubmission(asked);
  const { signature_type, signature_data, latitude, longitude, verification_method } = asked.body;
  if (!Object.hasOwn(signatureMethods, signature_type)) throw refuse(400, 'Choose a signature method');
  if (signature_type === 'drawn' && !String(signature_data).startsWith('data:image/png'))
    throw refuse(400, 'The signature is missing');
  const signature = { signature_type, signature_data, latitude, longitude, verification_method };
  dailySubmissions(asked).change(id, { status: 'completed', signed_at, signatures: [...signatures, signature] });
  return { success: true };
}

/** Ten days on which the first of the crew sign everything early, and the last ever less and later. */
function seed(demo: Demo) {
  const site = sitesOf(demo).all()[0]!;
  for (const [rank, { id: user_id }] of crewOf(demo, site.id).entries()) {
    for (let daysAgo = 0; daysAgo < 10; daysAgo++) {
      for (const { id: template_id } of templates.filter(({ mandatory }) => mandatory)) {
        const luck = (daysAgo * daysAgo * 3 + template_id * 7 + rank * 5) % 20;
        const signed = new Date(demo.inDays(-daysAgo));
        signed.setHours(luck < rank * 2 ? 10 : 7, luck * 2);
        if (luck < (rank - 2) * 2 || signed > new Date()) continue;
        const at = signed.toISOString();
        dailySubmissions(demo).add({
          template_id,
          site_pk: site.id,
          user_id,
          latitude: null,
          longitude: null,
          created_at: at,
          signed_at: at,
          status: 'completed',
          incomplete_warnings: 0,
        });
      }
    }
  }
}

export default area({
  routes: {
    'GET /api/forms/my-forms': forUsers(myForms),
    'POST /api/forms/submissions/create': forUsers(create),
    'GET /api/forms/submissions/:id': forUsers(ownSubmission),
    'POST /api/forms/submissions/:id/sign': forUsers(sign),
    'POST /api/forms/submissions/:id/incomplete-warning': forUsers((asked) => {
      const { id, incomplete_warnings } = ownSubmission(asked);
      dailySubmissions(asked).change(id, { incomplete_warnings: incomplete_warnings + 1 });
    }),
  },
  after: ['sites/site-people'],
  seed,
});
