import { PORTAL_STAFF_ROLES, type UserRole } from '../src/runtime/roles.ts';
import type { SavedUser } from './people.ts';
import type { Records, Store } from './store.ts';

/**
 * One area of the backend: its routes and its part of the demonstration.
 * A file in `areas/` that exports an area by default belongs to the backend.
 */
export interface Area {
  /** "GET /api/sites/:id" and who answers it. A route cannot be written without saying who may call it. */
  routes: Record<string, Route>;
  /** Adds the area's records to the demonstration company. Runs once, on an empty store, in the order of `after`. */
  seed?: (demo: Demo) => void;
  /** Areas whose demonstration records this one builds on. */
  after?: readonly string[];
  /** What a developer should know of the area when the backend starts, such as links that would be sent or printed. */
  greeting?: (store: Store, address: string) => string;
}

export interface Demo {
  store: Store;
  /** The demonstration company's id. */
  company: string;
  records<T extends object>(kind: string): Records<T>;
  /** The demonstration user with that role. */
  person(role: UserRole): SavedUser;
  /** ISO time, some days (and hours) from now. */
  inDays(days: number, hours?: number): string;
}

export interface Asked {
  store: Store;
  request: Request;
  /** The page's and backend's common origin. */
  origin: string;
  params: Record<string, string>;
  query: URLSearchParams;
  /** The JSON sent, or the fields and files of a form. Nothing about it has been checked. */
  body: any;
  /** Prints a message that a real backend would send by e-mail or text, and keeps it for tests. */
  send(to: string, text: string): void;
}

export interface AskedByUser extends Asked {
  user: SavedUser;
  company: string;
  /** The records of the user's own company. */
  records<T extends object>(kind: string): Records<T>;
}

/** What is returned becomes the JSON answer; nothing becomes `{ ok: true }`. */
type Answer = object | void | Promise<object | void>;

export type Route =
  | { access: 'anyone'; answer: (asked: Asked) => Answer }
  | {
      access: 'signed in' | readonly UserRole[];
      answer: (asked: AskedByUser) => Answer;
      /** Also answers a user who has yet to enter the code sent to the phone. */
      beforeSecondStep?: boolean;
    };

export const area = (parts: Area) => parts;

export const forAnyone = (answer: (asked: Asked) => Answer): Route => ({ access: 'anyone', answer });
export const forUsers = (answer: (asked: AskedByUser) => Answer): Route => ({ access: 'signed in', answer });
export const forRoles = (roles: readonly UserRole[], answer: (asked: AskedByUser) => Answer): Route => ({
  access: roles,
  answer,
});
/** For everybody who works in the company portal. */
export const forStaff = (answer: (asked: AskedByUser) => Answer) => forRoles(PORTAL_STAFF_ROLES, answer);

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
