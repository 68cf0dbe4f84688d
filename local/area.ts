import { COMPANY_ADMIN_ROLES, PORTAL_STAFF_ROLES, type UserRole } from '../src/runtime/roles.ts';
import type { SavedUser } from './people.ts';
import type { Reach, Store } from './store.ts';

/**
 * One area of the backend: its routes and its part of the demonstration.
 * A file anywhere below `areas/` that exports an area by default belongs to the backend.
 */
export interface Area {
  /** "GET /api/sites/:id" and who answers it. A route cannot be written without saying who may call it. */
  routes: Record<string, Route>;
  /** Adds the area's records to the demonstration company. Runs once for each store, in the order of `after`. */
  seed?: (demo: Demo) => void;
  /** Files whose demonstration records this one builds on, such as "sites/visitors". */
  after?: readonly string[];
  /** What a developer should know of the area when the backend starts, such as links that would be sent or printed. */
  greeting?: (store: Store, address: string) => string;
}

/** Reaches the demonstration company's records. */
export interface Demo extends Reach {
  /** The demonstration user with that role. */
  person(role: UserRole): SavedUser;
  /** ISO time, some days (and hours) from now. */
  inDays(days: number, hours?: number): string;
}

export interface Asked {
  store: Store;
  request: Request;
  /** Where the pages are: links to screens begin with it. */
  origin: string;
  params: Record<string, string>;
  query: URLSearchParams;
  /** The JSON sent, the fields and files of a form, or a `Blob` of other bytes. Nothing about it has been checked. */
  body: any;
  /** Prints a message that a real backend would send by e-mail or text, and keeps it for tests. */
  send(to: string, text: string): void;
}

/** Reaches the records of the user's own company: `sitesOf(asked).all()`. */
export interface AskedByUser extends Asked, Reach {
  user: SavedUser;
}

/** What is returned becomes the JSON answer; nothing becomes `{ ok: true }`. */
type Answer = object | void | Promise<object | void>;
export type Answering = (asked: AskedByUser) => Answer;

export type Route =
  | {
      access: 'anyone';
      answer: (asked: Asked) => Answer;
      /** The body is a file, also where its type is that of text or JSON. */
      takesBytes?: boolean;
    }
  | {
      access: 'signed in' | readonly UserRole[];
      answer: (asked: AskedByUser) => Answer;
      /** Also answers a user who has yet to enter the code sent to the phone. */
      beforeSecondStep?: boolean;
    };

export const area = (parts: Area) => parts;

export const forAnyone = (answer: (asked: Asked) => Answer): Route => ({ access: 'anyone', answer });
export const forUsers = (answer: Answering): Route => ({ access: 'signed in', answer });
export const forRoles = (roles: readonly UserRole[], answer: Answering): Route => ({
  access: roles,
  answer,
});
/** For everybody who works in the company portal. */
export const forStaff = (answer: Answering) => forRoles(PORTAL_STAFF_ROLES, answer);
/** For the staff, and for the platform's directors. */
export const forOffice = (answer: Answering) => forRoles([...PORTAL_STAFF_ROLES, 'director'], answer);
export const forCompanyAdmins = (answer: Answering) => forRoles(COMPANY_ADMIN_ROLES, answer);

export const isStaff = ({ role }: SavedUser) => PORTAL_STAFF_ROLES.some((staff) => staff === role);

export class Refusal extends Error {
  readonly status: number;
  readonly fields: object;

  constructor(status: number, message: string, fields: object = {}) {
    super(message);
    this.status = status;
    this.fields = fields;
  }
}

/** Ends the request with that status and text: `throw refuse(404, 'Site not found')`. */
export const refuse = (status: number, error: string, fields?: object) => new Refusal(status, error, fields);

/** The record, or a 404. Another company's record does not exist for the one who asks. */
export function found<T>(record: T | undefined, what = 'Record'): T {
  if (!record) throw refuse(404, `${what} not found`);
  return record;
}

/** A browser drops a name with a bare apostrophe in it. */
const asHeaderValue = (name: string) => encodeURIComponent(name).replaceAll("'", '%27');

/** Answers with a file. What people uploaded runs nothing with this address's rights, should it be opened directly. */
export const fileAnswer = (content: BodyInit, type: string, name: string) =>
  new Response(content, {
    headers: {
      'Content-Type': type || 'application/octet-stream',
      'Content-Disposition': `attachment; filename*=UTF-8''${asHeaderValue(name)}`,
      'X-Content-Type-Options': 'nosniff',
    },
  });
