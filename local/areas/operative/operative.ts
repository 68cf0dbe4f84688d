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
import { raiseHazard } from '../safety-hub/records.ts';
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

/** A report names no site: it is known only where the operative works on one alone. */
function onlySiteOf(asked: AskedByUser) {
  const sites = members(asked)
    .all({ user_email: asked.user.email })
    .flatMap(({ site_pk }) => sitesOf(asked).get(site_pk) ?? []);
  return sites.length === 1 ? sites[0]!.site_id : '';
}

const labelled = (texts: Record<string, string>) =>
  Object.entries(texts)
    .flatMap(([label, text]) => (text ? `${label}: ${text}` : []))
    .join('\n');

/** A first rating by the type alone, which the site's manager can change. */
const severities: Record<string, string> = {
  'Major Injury': 'High',
  'Minor Injury': 'Medium',
  'Near Miss': 'Medium',
  'Environmental Issue': 'Medium',
};

/** Incidents go into their site's register. Hazards, and whatever has no site, go into the company's hazard register. */
function fileReport(asked: AskedByUser, report: SafetyIncidentReport) {
  const { type, date, location } = report;
  const site_id = onlySiteOf(asked);
  const description = `${report.description}\n${labelled({ 'Actions taken': report.actionsTaken })}`.trim();
  const people_involved = labelled({ Injured: report.injured, Witnesses: report.witnesses });
  const reported_by = authorOf(asked);
  if (site_id && type !== 'Hazard Spotted') {
    fileEntry(asked, 'incidents', {
      site_id,
      status: 'OPEN',
      type,
      severity: severities[type] ?? 'Low',
      // Only a manager can decide that none is needed.
      investigation_required: true,
      occurred_at: date,
      location,
      reported_by,
      description,
      people_involved,
    });
    logEvent(asked, site_id, `${reported_by} reported: ${type}`);
  } else {
    raiseHazard(asked, {
      site_id,
      title: `${type}: ${location}`,
      description: `${description}\n${people_involved}`.trim(),
      created_by_display_name: reported_by,
    });
  }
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
  fileReport(asked, report);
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
