import {
  INCIDENT_TYPES,
  PLAIN_MEMBERS,
  type SafetyIncidentReport,
  SENSITIVE_MEMBERS,
} from '../../../src/operative/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forUsers, refuse } from '../../area.ts';
import { users } from '../../people.ts';
import { authorOf, fileEntry, logEvent } from '../registers/records.ts';
import { sitesOf } from '../sites/records.ts';
import { members } from '../sites/visits.ts';
import { operativeProfiles, safetyReports, testResults } from './records.ts';

/** What operatives send about themselves and what they saw. */

const sentOf = ({ body }: AskedByUser, names: readonly string[]) =>
  Object.fromEntries(names.filter((name) => name in body).map((name) => [name, body[name]]));

/** A member that is not sent stays as it was. */
function saveProfile(asked: AskedByUser) {
  const profiles = operativeProfiles(asked);
  const { id } = profiles.first({ user_id: asked.user.id }) ?? profiles.add({ user_id: asked.user.id });
  profiles.change(id, sentOf(asked, [...PLAIN_MEMBERS, ...SENSITIVE_MEMBERS, 'profileImage']));
}

/** A report names no site. It goes into a site's register where the operative works on that one alone. */
function fileOnSite(asked: AskedByUser, report: SafetyIncidentReport) {
  const [site, ...others] = members(asked)
    .all({ user_email: asked.user.email })
    .flatMap(({ site_pk }) => sitesOf(asked).get(site_pk) ?? []);
  if (!site || others.length > 0) return;
  const labelled = (label: string, text: string) => (text ? [`${label}: ${text}`] : []);
  fileEntry(asked, 'incidents', {
    site_id: site.site_id,
    status: 'OPEN',
    type: report.type,
    occurred_at: report.date,
    location: report.location,
    reported_by: authorOf(asked),
    description: [report.description, ...labelled('Actions taken', report.actionsTaken)].join('\n'),
    people_involved: [...labelled('Injured', report.injured), ...labelled('Witnesses', report.witnesses)].join('; '),
  });
  logEvent(asked, site.site_id, `${authorOf(asked)} reported: ${report.type}`);
}

function takeReport(asked: AskedByUser) {
  const {
    type,
    date,
    location,
    description,
    actionsTaken = '',
    witnesses = '',
    injured = '',
    submittedAt,
  } = asked.body;
  if (!INCIDENT_TYPES.includes(type) || !date || !location || !description)
    throw refuse(400, 'Type, time, location and description are required.');
  const report = { type, date, location, description, actionsTaken, witnesses, injured, submittedAt };
  safetyReports(asked).add({ ...report, user_id: asked.user.id });
  fileOnSite(asked, report);
  for (const { email } of users(asked.store, asked.company).all({ role: 'site_manager' })) {
    asked.send(email, `${type} at ${location}, reported by ${authorOf(asked)}: ${description}`);
  }
}

function takeTestResult(asked: AskedByUser) {
  const { operative_name, score, date_completed } = asked.body;
  const isScore = Number.isInteger(score) && score >= 0 && score <= 100;
  if (!asText(operative_name) || !isScore || !date_completed)
    throw refuse(400, 'A name, a score from 0 to 100 and a date are required');
  testResults(asked).add({ operative_name, score, date_completed, user_id: asked.user.id });
}

export default area({
  routes: {
    'POST /api/user/save': forUsers(saveProfile),
    'POST /api/safety/report': forUsers(takeReport),
    'POST /hse-tests': forUsers(takeTestResult),
  },
});
