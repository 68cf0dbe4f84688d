import { isDervoUser } from '../runtime/me.ts';
import { homeScreenOf, roleRoutes } from '../runtime/roles.ts';
import { sessionKeys } from '../runtime/session.ts';
import { settings } from '../runtime/settings.ts';
import { writeStored } from '../runtime/stored.ts';

/** Where somebody goes who has just signed in. */

export interface Arrival {
  email: string;
  role: string;
  companyId: unknown;
  needsOnboarding: boolean;
  /** The safe path of the page that asked for the sign-in, or empty text. */
  next: string;
}

const onboarding = '/operative/operative-onboarding';

export const isAllowedDirector = (email: string) => settings.directorEmails.includes(email.trim().toLowerCase());

export const isDirectorsPath = (path: string) => /^\/directors(\/|$)/.test(new URL(path, 'http://site').pathname);

/** Undefined for a director whose e-mail address may not enter the directors' console. */
export function afterPassword({ email, role, companyId, needsOnboarding, next }: Arrival): string | undefined {
  const isDirector = isAllowedDirector(email);
  if (role === 'operative' && needsOnboarding) return onboarding;
  if (next && (isDirector || !isDirectorsPath(next))) return next;
  if (role === 'director') return isDirector ? roleRoutes.director : undefined;
  return homeOf(role, email, companyId);
}

/** After the second step the directors' console itself decides who may enter. */
export function afterSecondStep({ email, role, companyId, needsOnboarding, next }: Arrival): string {
  if (role === 'operative' && needsOnboarding) return onboarding;
  if (next) return next.startsWith('/directors/') && role !== 'director' ? '/' : next;
  return role === 'director' ? roleRoutes.director : homeOf(role, email, companyId);
}

function homeOf(role: string, email: string, companyId: unknown) {
  if (!isDervoUser(email, companyId)) return homeScreenOf(role);
  writeStored(sessionKeys.role, 'subcontractor');
  return roleRoutes.subcontractor;
}
