/*
 * Gives each type in signableTypes the same set of register routes, and serves single records by
 * their ref. routesOf hands the type to the shared answers, where it picks the register, the
 * signatures and the wording. To ask for a signature, requestSignature stores a pending row and
 * ask then sends the link. Counts are not stored but worked out from the rows when a list is read.
 * The answers that change a document also write a line to its site's log.
 */
import { PORTAL_STAFF_ROLES } from '../../src/runtime/roles.ts';
import { signableDocuments, type SignableDocType, signOffAddress } from '../../src/signing/records.ts';
import { area, type AskedByUser, type Demo, forRoles, forUsers, refuse, type Route } from '../area.ts';
import { type SavedUser, users } from '../people.ts';
import {
  attachments,
  authorOf,
  counted,
  documentsOf,
  entryAsked,
  expiresSoon,
  fileEntry,
  isInForce,
  keepAttachment,
  logEvent,
  signableRegisters,
  signableTypes,
  type SignableDocument,
  signatures,
  signaturesOf,
  statusOf,
} from '../registers.ts';
import type { Saved } from '../store.ts';

/** RAMS, toolbox talks and permits: documents that the people on site sign. */

const nameOf = (type: SignableDocType, { title, reference, ...document }: SignableDocument) =>
  title || [document.type, reference].filter(Boolean).join(' ') || signableDocuments[type];

/**
 * The status stands after the spread, so the one that statusOf works out replaces the stored one.
 * The filters below rely on that.
 */
function shown(asked: AskedByUser, type: SignableDocType, document: Saved<SignableDocument>) {
  const { total, signed, pending } = counted(signaturesOf(asked, type, document));
  return {
    ...document,
    status: statusOf(document),
    assigned_operatives_count: total,
    signed_count: signed,
    outstanding_count: pending,
  };
}

type Shown = ReturnType<typeof shown>;

const filters: Record<string, (document: Shown) => boolean> = {
  active: ({ status }) => ['ACTIVE', 'ISSUED'].includes(status),
  // Missing signatures matter only while the document is in force, so both conditions are needed.
  outstanding_signatures: (document) => document.outstanding_count > 0 && isInForce(document),
  // Without the first condition, a document that was given to nobody would count as fully signed,
  // since nothing is outstanding.
  fully_signed: ({ assigned_operatives_count: assigned, outstanding_count }) => assigned > 0 && outstanding_count === 0,
  superseded: ({ status }) => status === 'SUPERSEDED',
  closed: ({ status }) => ['CLOSED', 'CANCELLED'].includes(status),
  expiring_soon: expiresSoon,
  expired: ({ status }) => status === 'EXPIRED',
};

function list(asked: AskedByUser, type: SignableDocType) {
  const { query } = asked;
  // An unknown filter hides nothing: it falls back to the same test as "all", which every document
  // passes.
  const matches = filters[query.get('filter') ?? 'all'] ?? (() => true);
  const items = documentsOf(asked, type)
    .all({ site_id: query.get('site_id') ?? '' })
    .map((document) => shown(asked, type, document))
    .filter(matches)
    .reverse();
  // The limit is applied last, so it counts matching documents. A missing limit becomes 0 and a
  // word becomes NaN, and both give 100.
  return { ok: true, items: items.slice(0, Number(query.get('limit')) || 100) };
}

function create(asked: AskedByUser, type: SignableDocType) {
  const { body } = asked;
  const now = new Date().toISOString();
  // The fixed values follow the body, so a version, status or date of issue sent by the client is
  // overwritten.
  const document = fileEntry(asked, signableRegisters[type], {
    ...body,
    version: 1,
    // A method statement takes effect when people are told to work to it.
    status: type === 'RAMS' ? 'DRAFT' : 'ACTIVE',
    date_issued: now,
  });
  logEvent(asked, document.site_id, `${authorOf(asked)} issued ${nameOf(type, document)}`);
  return { ok: true, ref: document.ref };
}

/**
 * Gives the accounts for the ids in the request. One unknown id refuses the whole request, and the
 * callers ask before they store or send anything, so no half of the list is dealt with. Without a
 * list the result is empty, which remind takes to mean everybody.
 */
function operativesAsked({ store, company, body }: AskedByUser): SavedUser[] {
  const ids: number[] = Array.isArray(body.operative_ids) ? body.operative_ids.map(Number) : [];
  const people = users(store, company);
  // The ids are numbers by now, so "7" and 7 count as one person.
  return [...new Set(ids)].map((id) => {
    const person = people.get(id);
    if (!person) throw refuse(400, `There is no operative with the ID ${id}`);
    return person;
  });
}

/**
 * The link names the version as well as the document, so that it asks for a signature on the text
 * as it stands now.
 */
const ask = ({ send, origin }: AskedByUser, type: SignableDocType, document: Saved<SignableDocument>, to: SavedUser) =>
  send(
    to.email,
    `Please read and sign: ${nameOf(type, document)}, ${document.site_name}\n` +
      origin +
      signOffAddress({ doc_type: type, doc_id: document.id, version: document.version, operative_id: to.id }),
  );

function assign(asked: AskedByUser, type: SignableDocType) {
  const document = entryAsked(asked, signableRegisters[type]);
  const people = operativesAsked(asked);
  const assigned = signaturesOf(asked, type, document).map(({ operative_id }) => operative_id);
  // Whoever already has a row for this document gets neither a second one nor another mail. With
  // three people named and one assigned before, created is 2.
  const added = people.filter(({ id }) => !assigned.includes(id));
  for (const person of added) {
    requestSignature(asked, type, document, person);
    ask(asked, type, document, person);
  }
  const { contractor } = asked.body;
  // A condition that fails spreads nothing, so a status other than DRAFT stays as it is, and so
  // does the contractor when none was sent.
  documentsOf(asked, type).change(document.id, {
    ...(document.status === 'DRAFT' && { status: 'ISSUED' }),
    ...(contractor && { contractor }),
  });
  logEvent(asked, document.site_id, `${nameOf(type, document)} was given to ${people.length} operative(s) to sign`);
  return { ok: true, created: added.length };
}

/**
 * The row keeps the version and the operative's name as they were when asked, so a later change of
 * the account does not alter it. The demo passes asked_at to place the request in the past.
 */
const requestSignature = (
  reach: AskedByUser | Demo,
  doc_type: SignableDocType,
  { id, version }: Saved<SignableDocument>,
  { id: operative_id, contact_name }: SavedUser,
  asked_at = new Date().toISOString(),
) =>
  signatures(reach).add({
    doc_type,
    doc_id: id,
    version,
    operative_id,
    operative_name: contact_name,
    status: 'PENDING',
    asked_at,
  });

function signaturesAsked(asked: AskedByUser, type: SignableDocType) {
  const document = entryAsked(asked, signableRegisters[type]);
  const given = signaturesOf(asked, type, document);
  return {
    ok: true,
    doc_id: document.id,
    version: document.version,
    ...counted(given),
    signatures: given.map(({ operative_id, operative_name, status, signed_at }) => ({
      operative_id,
      operative_name,
      status,
      signed_at,
    })),
  };
}

function remind(asked: AskedByUser, type: SignableDocType) {
  const document = entryAsked(asked, signableRegisters[type]);
  const chosen = operativesAsked(asked).map(({ id }) => id);
  // An empty choice reminds everybody who is pending. Otherwise people who were chosen but have
  // signed, or were never assigned, are passed over.
  const pending = signaturesOf(asked, type, document).filter(
    ({ status, operative_id }) => status === 'PENDING' && (chosen.length === 0 || chosen.includes(operative_id)),
  );
  for (const { operative_id } of pending) {
    const person = users(asked.store, asked.company).get(operative_id);
    // A row can outlast its account. Such a person is skipped, and the others still get their
    // mail.
    if (person) ask(asked, type, document, person);
  }
  logEvent(asked, document.site_id, `${pending.length} operative(s) were reminded of ${nameOf(type, document)}`);
}

function changeStatus(asked: AskedByUser, type: SignableDocType) {
  const document = entryAsked(asked, signableRegisters[type]);
  const status = String(asked.body.status ?? '').toUpperCase();
  // Only the statuses that end a document are taken here. ACTIVE comes from create and ISSUED from
  // assign.
  if (!['SUPERSEDED', 'CLOSED', 'CANCELLED'].includes(status)) throw refuse(400, 'This status cannot be set');
  documentsOf(asked, type).change(document.id, { status });
  logEvent(asked, document.site_id, `${nameOf(type, document)} is now ${status.toLowerCase()}`);
}

async function attach(asked: AskedByUser) {
  const document = entryAsked(asked, 'rams');
  // The file is kept under the document's ref, by which recordAsked finds it again. The log line
  // waits for it, so an upload that fails is not logged.
  await keepAttachment(asked, document.ref);
  logEvent(asked, document.site_id, `${authorOf(asked)} attached a file to ${nameOf('RAMS', document)}`);
}

const routesOf = (type: SignableDocType): Record<string, Route> => {
  const path = `/api/${signableRegisters[type]}/register`;
  // Binds the type, so that the answers can be written once and still fit a route, which passes
  // the request alone.
  const forStaff = (answer: (asked: AskedByUser, type: SignableDocType) => object | void) =>
    forRoles(PORTAL_STAFF_ROLES, (asked) => answer(asked, type));
  return {
    [`GET ${path}`]: forStaff(list),
    [`POST ${path}/create`]: forStaff(create),
    [`POST ${path}/status`]: forStaff(changeStatus),
    [`POST ${path}/assign`]: forStaff(assign),
    [`GET ${path}/signatures`]: forStaff(signaturesAsked),
    [`POST ${path}/resend`]: forStaff(remind),
  };
};

/** A method statement's file, as it was put there last; of everything else the entry itself. */
function recordAsked(asked: AskedByUser) {
  const ref = asked.query.get('ref') ?? '';
  const files = attachments(asked).all({ ref });
  const file = files.at(-1);
  // The last hyphen divides the ref: "rams_register-12" gives the kind "rams_register" and the id
  // "12". A ref of another shape leaves both empty.
  const [, kind = '', id = ''] = /^(.+)-(\d+)$/.exec(ref) ?? [];
  if (file && kind === 'rams_register') {
    // Encoding keeps a quotation mark or a line break in the name from ending the header's value
    // early.
    const name = encodeURIComponent(file.name);
    return new Response(Buffer.from(file.content, 'base64'), {
      headers: { 'Content-Type': file.type, 'Content-Disposition': `inline; filename="${name}"` },
    });
  }
  const record = asked.records<{ ref?: string }>(kind).get(id);
  // The kind comes from the request and could name any collection. A record that is missing or has
  // no ref fails here too, since undefined never equals the text that was asked for.
  if (record?.ref !== ref) throw refuse(404, 'Record not found');
  return { ok: true, record: readable({ ...record, files: files.map(({ name }) => name) }) };
}

/**
 * These names are dropped at the top level only. Objects inside a record go through inWords, which
 * shows their values without names.
 */
const internal = ['id', 'ref', 'company_id', 'site_id'];

/** The record for people: without its keys, and in words. */
const readable = (record: object) =>
  Object.fromEntries(
    Object.entries(record)
      .filter(([name]) => !internal.includes(name))
      .map(([name, value]) => [name, Array.isArray(value) ? value.map(inWords).join('; ') : inWords(value)]),
  );

/**
 * A plain value stays as it is, and null does too. An object becomes its filled values in a row,
 * with time stamps cut to the day: { name: 'Ann', done: false, count: 3 } gives "Ann, 3".
 */
function inWords(value: unknown): unknown {
  if (typeof value === 'boolean') return value ? 'yes' : 'no';
  if (typeof value !== 'object' || !value) return value;
  const parts = Object.values(value).filter(Boolean).map(String);
  return parts.map((part) => part.replace(/^(\d{4}-\d\d-\d\d)T.*/, '$1')).join(', ');
}

/**
 * The sites come first because seed needs one to file its documents under. demoDocuments is
 * declared further down, so seed may run only after this module has loaded.
 */
export default area({
  after: ['sites'],
  routes: {
    ...Object.assign({}, ...signableTypes.map(routesOf)),
    'POST /api/rams/register/attach': forRoles(PORTAL_STAFF_ROLES, attach),
    'GET /api/records/get-ref': forUsers(recordAsked),
  },
  seed,
});

/**
 * A document as the demo describes it. days counts from today, with the past below zero, and
 * valid_to holds a word that seed turns into a time. signed should not exceed assigned.
 */
interface DemoDocument extends Partial<SignableDocument> {
  type_of_document: SignableDocType;
  days: number;
  assigned?: number;
  signed?: number;
}

const demoDocuments: DemoDocument[] = [
  {
    type_of_document: 'RAMS',
    title: 'Site set-up and traffic plan',
    reference: 'RA-101',
    days: -60,
    assigned: 6,
    signed: 6,
  },
  {
    type_of_document: 'RAMS',
    title: 'Basement excavation',
    reference: 'RA-102',
    days: -40,
    assigned: 4,
    signed: 4,
    status: 'SUPERSEDED',
  },
  {
    type_of_document: 'RAMS',
    title: 'Basement excavation and propping',
    reference: 'RA-104',
    version: 2,
    days: -6,
    assigned: 9,
    signed: 5,
  },
  {
    type_of_document: 'RAMS',
    title: 'Crane lift of reinforcement cages',
    reference: 'RA-107',
    days: -1,
    assigned: 5,
    signed: 0,
  },
  { type_of_document: 'RAMS', title: 'Night works on Bridge Street', reference: 'RA-108', days: -1, status: 'DRAFT' },
  { type_of_document: 'TOOLBOX', title: 'Working near open excavations', days: -8, assigned: 7, signed: 7 },
  { type_of_document: 'TOOLBOX', title: 'Silica dust: masks and damping down', days: -1, assigned: 6, signed: 2 },
  {
    type_of_document: 'PERMIT',
    type: 'Dig',
    reference: 'PTW-31',
    location: 'Grid C4 to C7',
    valid_to: 'tonight',
    days: 0,
    assigned: 3,
    signed: 1,
  },
  {
    type_of_document: 'PERMIT',
    type: 'Hot Works',
    reference: 'PTW-30',
    location: 'Level -1, east wall',
    valid_to: 'yesterday',
    days: -1,
    assigned: 2,
    signed: 2,
  },
  {
    type_of_document: 'PERMIT',
    type: 'Temporary Works',
    reference: 'PTW-22',
    location: 'Props, east wall',
    valid_to: 'next month',
    days: -12,
    assigned: 4,
    signed: 4,
  },
];

function seed(demo: Demo) {
  const { store, company, records, inDays, person } = demo;
  const site = records<{ site_id: string }>('sites').first({})!;
  const crew = users(store, company).all({ role: 'operative' });
  const ends: Record<string, string> = { tonight: inDays(0, 9), yesterday: inDays(-1, 4), 'next month': inDays(30) };
  // The fields picked out here steer the seeding. What remains in given is stored with the
  // document as it stands.
  for (const { type_of_document: type, days, assigned = 0, signed = 0, valid_to, ...given } of demoDocuments) {
    const date = inDays(days, -2);
    // The order of the spreads decides: given may replace the defaults, as RA-104 does with
    // version 2 and RA-108 with DRAFT, but not the site or the dates that follow it.
    const document = fileEntry(demo, signableRegisters[type], {
      version: 1,
      status: type === 'RAMS' ? 'ISSUED' : 'ACTIVE',
      issued_by: person('site_manager').contact_name,
      ...given,
      ...(valid_to && { valid_from: date, valid_to: ends[valid_to] }),
      site_id: site.site_id,
      date_issued: date,
      saved_at: date,
    });
    // The operative whose account the demonstration offers comes last, and so has something to sign.
    const people = assigned ? [...crew.slice(1), crew[0]!].slice(-assigned) : [];
    // With a crew of A, B, C, D and three assigned, the list is C, D, A. If one has signed, it is
    // C, and A is still pending. The check for 0 above is needed because slice(-0) would return
    // the whole crew.
    for (const [position, operative] of people.entries()) {
      // The row starts as pending, like any other, and is changed to signed afterwards for the
      // first people in the list.
      const { id } = requestSignature(demo, type, document, operative, date);
      if (position < signed) signatures(demo).change(id, { status: 'SIGNED', signed_at: inDays(days, position / 10) });
    }
    const author = person('site_manager').contact_name;
    logEvent(demo, site.site_id, `${author} issued ${nameOf(type, document)}`, date);
  }
}
