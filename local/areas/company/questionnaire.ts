import { confidentialAnswers } from '../../../src/company/records.ts';
import { area, type AskedByUser, forStaff, forUsers, found, refuse } from '../../area.ts';
import { localToday } from '../../days.ts';
import { makePdf } from '../../pdf.ts';
import type { Reach, Store } from '../../store.ts';
import { fileDocument } from '../drive/records.ts';
import {
  companyNameOf,
  fingerprintOf,
  hasRunOut,
  invitees,
  type Secret,
  siteInvites,
  teamInvitations,
} from '../people/records.ts';
import { administratorsOf, sendNews } from '../sites/responsible.ts';
import { brandings, keptFile, logoPathOf, type Questionnaire, questionnaires } from './records.ts';

/** Takes pre-qualification questionnaires, for the company that invited or else for the sender's own. */

function invitingCompany(store: Store, token: string): Reach {
  const invite = found(
    [invitees, teamInvitations, siteInvites]
      .flatMap<Partial<Secret> & { company_id: string }>((invitations) => invitations.everywhere(store).all())
      .find(({ fingerprint, expires_at = '' }) => fingerprint === fingerprintOf(token) && !hasRunOut({ expires_at })),
    'Invitation',
  );
  return { store, company: invite.company_id };
}

function lookOf(reach: Reach) {
  const branding = brandings(reach).first({});
  return {
    company_display_name: branding?.trading_name || branding?.company_name,
    company_name: companyNameOf(reach),
    branding: {
      logo_url: branding?.logo_url ?? logoPathOf(reach),
      primary: branding?.primary_color,
      secondary: branding?.secondary_color,
    },
  };
}

/** The stand-in has no key to lock bank details with, so it keeps only their ends. */
const masked = (answer: string) => `…${answer.trim().slice(-2)}`;

const folder = 'Questionnaires';

/** No screen shows a questionnaire, so the office finds its answers and files in the company's own folders. */
function fileAnswers(receiver: Reach, answers: Questionnaire['answers'], files: Questionnaire['files']) {
  const sender = answers.company_name;
  const rows = Object.entries(answers)
    .filter(([question]) => !['signature_image', 'invite_token', 'user_agent'].includes(question))
    .map(([question, answer]) => [question.replaceAll('_', ' '), answer]);
  const content = makePdf({
    title: `${sender}: pre-qualification questionnaire`,
    subtitle: localToday(),
    sections: [{ table: [['Question', 'Answer'], ...rows] }],
  });
  fileDocument(receiver, { folder, name: `${sender} - Questionnaire.pdf`, content });
  for (const file of files) {
    fileDocument(receiver, { folder, name: `${sender} - ${file.name}`, content: Buffer.from(file.content, 'base64') });
  }
}

async function receive(asked: AskedByUser) {
  const { store, body, send } = asked;
  if (!body.company_name || !body.signature_image) throw refuse(400, 'A questionnaire needs a company and a signature');
  const receiver = body.invite_token ? invitingCompany(store, body.invite_token) : asked;
  const answers: Record<string, string> = {};
  const files = [];
  for (const [field, given] of Object.entries(body)) {
    for (const value of [given].flat()) {
      if (typeof value === 'string') answers[field] = confidentialAnswers.includes(field) ? masked(value) : value;
      else if (value instanceof File && value.name) files.push({ field, ...(await keptFile(value)) });
    }
  }
  const { id } = questionnaires(receiver).add({ received_at: new Date().toISOString(), answers, files });
  fileAnswers(receiver, answers, files);
  const news = `${body.company_name} has sent its pre-qualification questionnaire with ${files.length} files.`;
  sendNews(asked, administratorsOf(receiver), news, `/subcontractor/kestrelbox?relative_folder=${folder}`);
  send(body.contact_email, `${companyNameOf(receiver)} has received your questionnaire with ${files.length} files.`);
  return { success: true, id };
}

export default area({
  routes: {
    'GET /api/invite/:token/branding': forUsers(({ store, params }) => lookOf(invitingCompany(store, params.token!))),
    'GET /api/company/settings': forUsers(lookOf),
    'POST /api/subcontractor-ppq': forStaff(receive),
  },
});
