import { mayForceClose, riskRatings } from '../../../src/safety-hub/hazards/records.ts';
import { PORTAL_STAFF_ROLES } from '../../../src/runtime/roles.ts';
import { type Answering, type AskedByUser, forRoles, refuse } from '../../area.ts';
import { isDay, localToday, toTheSecond } from '../../days.ts';
import { users, usersOnRecord } from '../../people.ts';
import type { Saved } from '../../store.ts';
import { fileDocument } from '../drive/records.ts';
import { authorOf } from '../registers/records.ts';
import { nameApart } from '../sites/records.ts';
import { sendNews } from '../sites/responsible.ts';
import { dueBadge, isOverdue, statusBadge } from './badges.ts';
import { hazardAttachments, isOpen, siteNamed, type Tracked } from './records.ts';

/** What the routes of hazards and of actions do alike. */

/** Whoever works on a site may report what they see there, and be given an action. */
export const forWorkforce = (answer: Answering) => forRoles([...PORTAL_STAFF_ROLES, 'director', 'operative'], answer);

export const mayOverride = ({ user }: AskedByUser) => mayForceClose(user.role);

export function oneOf<Value extends string>(allowed: readonly Value[], value: unknown, what: string): Value {
  const known = allowed.find((candidate) => candidate === value);
  if (known === undefined) throw refuse(400, `"${String(value)}" is not a known ${what}`);
  return known;
}

export function required(value: unknown, what: string): string {
  if (typeof value !== 'string' || !value.trim()) throw refuse(400, `${what} is required`);
  return value;
}

/** The assignee and the due date that a request names, checked. */
export function assignmentIn({ store, company, body }: AskedByUser, held?: Tracked) {
  const { assigned_to_user_id: uid = held?.assigned_to_user_id, due_date: due = held?.due_date } = body;
  // Somebody who has left stays on the records that they held.
  const isNew = uid && uid !== held?.assigned_to_user_id;
  if (isNew && !users(store, company).first({ uid })) throw refuse(400, 'This person is not in your company');
  if (due && !isDay(String(due))) throw refuse(400, 'The due date is not a date');
  return { assigned_to_user_id: uid || null, due_date: due || null, updated_at: new Date().toISOString() };
}

/** Whoever is given a task learns of it, unless they have taken it on themselves. */
export function tellAssignee(asked: AskedByUser, task: string, address: string, record: Tracked, held?: Tracked) {
  const { assigned_to_user_id: uid, site_id, due_date } = record;
  if (!uid || uid === held?.assigned_to_user_id || uid === asked.user.uid) return;
  const place = nameApart(asked, site_id) || 'No site given';
  const due = due_date ? `due on ${due_date}` : 'without a due date';
  const text = `${authorOf(asked)} has given you a task. ${place}, ${due}: ${task}`;
  sendNews(asked, users(asked.store, asked.company).all({ uid }), text, address);
}

/** Keeps the records of the site and the status that the query names. */
export function askedFor(asked: AskedByUser) {
  const [site, status] = [asked.query.get('site_id'), asked.query.get('status')];
  const code = site && siteNamed(asked, site).site_id;
  return (record: Tracked) => (!code || record.site_id === code) && (!status || record.status === status);
}

/** Open before closed, overdue before the rest, then by rating, then the newest. */
export function mostUrgentFirst<Listed extends Saved<Tracked>>(
  records: Listed[],
  ratingOf: (record: Listed) => string,
) {
  const day = localToday();
  const rank = (record: Listed) =>
    (isOpen(record) ? 100 : 0) +
    (isOverdue(record, day) ? 10 : 0) +
    riskRatings.toReversed().findIndex((rating) => rating === ratingOf(record));
  return records.sort((one, other) => rank(other) - rank(one) || other.id - one.id);
}

/** Gives the fields that the backend makes for a record. */
export function describer({ store, company }: AskedByUser) {
  const people = usersOnRecord(store, company).all();
  const names = new Map(people.map(({ uid, contact_name, email }) => [uid, contact_name || email]));
  const day = localToday();
  return (record: Tracked) => ({
    company_id: company.toUpperCase(),
    assigned_to_display_name: names.get(record.assigned_to_user_id ?? '') ?? '',
    updated_at: toTheSecond(record.updated_at),
    overdue: isOverdue(record, day),
    status_badge: statusBadge(record),
    due_badge: dueBadge(record, day),
  });
}

export async function attachPhoto(asked: AskedByUser, record: string, { site_id }: Tracked) {
  const { file, note = '' } = asked.body;
  if (!(file instanceof File) || file.size === 0) throw refuse(400, 'No file was sent');
  if (!file.type.startsWith('image/')) throw refuse(400, 'Only photos can be attached');
  const content = new Uint8Array(await file.arrayBuffer());
  hazardAttachments(asked).add({
    record,
    original_filename: file.name,
    stored_filename: fileDocument(asked, { site: site_id, docType: 'photo', name: `${record} ${file.name}`, content }),
    note: String(note),
    created_at: toTheSecond(new Date().toISOString()),
  });
}
