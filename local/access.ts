import { PLATFORM_ADMIN_ROLES, type UserRole } from '../src/runtime/roles.ts';
import type { Asked, Route } from './area.ts';
import { refuse } from './area.ts';
import { today } from './days.ts';
import { type Account, accounts, usersOnRecord, type SavedUser } from './people.ts';
import { readToken } from './tokens.ts';

/** Who may call a route. Every request passes here before an area sees it. */

export const platformRoles: readonly UserRole[] = ['director', ...PLATFORM_ADMIN_ROLES];

export function admit(route: Route, asked: Asked): object | void | Promise<object | void> {
  if (route.access === 'anyone') return route.answer(asked);

  const user = userOf(asked);
  if (!route.beforeSecondStep && needsSecondStep(user)) throw refuse(401, 'Two-step verification required');
  if (typeof route.access !== 'string' && !route.access.some((role) => role === user.role)) {
    throw refuse(403, 'You do not have permission to do this');
  }
  keepToOwnCompany(user, asked);
  if (user.visitor) keepToVisit(asked);

  return route.answer({ ...asked, user, company: user.company_id || reachWithoutCompany(user) });
}

/** People without a company must not share one: each has records of their own until a company takes them on. */
export const reachWithoutCompany = ({ uid }: SavedUser) => `account:${uid}`;

/** Who is asking, on a route that also answers people without an account. A token that is given must be good. */
export const signedInUser = (asked: Asked): SavedUser | undefined =>
  asked.request.headers.has('Authorization') ? userOf(asked) : undefined;

/** A developer may open sessions without a password; they live in a cookie and hold only while this is on. */
export const allowsAnonymousSessions = process.env.ANONYMOUS_SESSIONS === 'on';
export const sessionCookie = 'development-session';

function bearerOf(request: Request) {
  const bearer = request.headers
    .get('Authorization')
    ?.replace(/^bearer /i, '')
    .trim();
  if (bearer || !allowsAnonymousSessions) return bearer ?? '';
  const cookies = request.headers.get('Cookie')?.split('; ') ?? [];
  return cookies.find((cookie) => cookie.startsWith(`${sessionCookie}=`))?.slice(sessionCookie.length + 1) ?? '';
}

/** Only a token that can never work again is called invalid: the screens then ask for the password. */
export function accountOf({ store, request }: Asked): Account {
  const token = bearerOf(request);
  const claims = token ? readToken(store, token) : undefined;
  if (token && !claims) throw refuse(401, 'token invalid');
  if (!claims || claims.exp * 1000 < Date.now()) throw refuse(401, 'Unauthorized');
  const account = accounts(store).first({ uid: claims.user_id });
  if (!account || account.disabled) throw refuse(401, 'token invalid');
  return account;
}

function userOf(asked: Asked): SavedUser {
  const user = usersOnRecord(asked.store).first({ uid: accountOf(asked).uid });
  if (!user) throw refuse(403, 'This account does not belong to a company yet');
  if (user.disabled) throw refuse(401, 'token invalid');
  return user;
}

export const needsSecondStep = (user: SavedUser) => Boolean(user.two_step) && user.two_step_passed !== today();

/** Screens that do not know the company send one of these. They mean the user's own. */
export const unnamedCompanies = ['default', 'demo-company'];

function keepToOwnCompany(user: SavedUser, { query, params, body }: Asked) {
  if (platformRoles.some((role) => role === user.role)) return;
  const names = ['company_id', 'companyId', 'company_key'];
  const named = names.flatMap((name) => [query.get(name), params[name], body?.[name]]).filter(Boolean);
  const isOwn = (company: unknown) =>
    [(user.company_id || reachWithoutCompany(user)).toLowerCase(), ...unnamedCompanies].includes(
      String(company).toLowerCase(),
    );
  if (!named.every(isOwn)) throw refuse(403, 'This belongs to another company');
}

/** Visitors sign in, say who they are, show their cards, sign what they are given and report what they see. */
const openToVisitors = [
  /^\/api\/(auth|2fa)\//,
  /^\/api\/(me|users\/me|user\/save|operative\/onboarding\/complete|sites\/list)$/,
  /^\/(scan|hse-tests|api\/(cscs-ocr|training-matrix|uploads|access))(\/|$)/,
  /^\/api\/(operative\/signatures\/inbox|sign\/sign|safety\/report)$/,
];

function keepToVisit({ request }: Asked) {
  const { pathname } = new URL(request.url);
  if (!openToVisitors.some((path) => path.test(pathname))) throw refuse(403, 'This is not open to visitors');
}
