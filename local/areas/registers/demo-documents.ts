import type { SignableDocType } from '../../../src/signatures/records.ts';
import type { Demo } from '../../area.ts';
import { users } from '../../people.ts';
import { sitesOf } from '../sites/records.ts';
import {
  fileEntry,
  logEvent,
  nameOf,
  requestSignature,
  signableRegisters,
  type SignableDocument,
  signatures,
} from './records.ts';

/** Documents of the demonstration's first site, some of them signed. */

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

export function seedDocuments(demo: Demo) {
  const { store, company, inDays, person } = demo;
  const site = sitesOf(demo).first({})!;
  const crew = users(store, company).all({ role: 'operative' });
  const ends: Record<string, string> = { tonight: inDays(0, 9), yesterday: inDays(-1, 4), 'next month': inDays(30) };
  for (const { type_of_document: type, days, assigned = 0, signed = 0, valid_to, ...given } of demoDocuments) {
    const date = inDays(days, -2);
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
    for (const [position, operative] of people.entries()) {
      const { id } = requestSignature(demo, type, document, operative, date);
      if (position < signed) signatures(demo).change(id, { status: 'SIGNED', signed_at: inDays(days, position / 10) });
    }
    const author = person('site_manager').contact_name;
    logEvent(demo, site.site_id, `${author} issued ${nameOf(type, document)}`, date);
  }
}
