import type { UserRole } from '../src/runtime/roles.ts';

/** What a screen needs to open as its users see it, where its address and its guard do not say it. */
interface ScreenNeeds {
  role?: UserRole;
  query?: string;
  status?: number;
  /** The screen sends its visitor on to another one. */
  leads?: boolean;
}

export const screenNeeds: Record<string, ScreenNeeds> = {
  '/operative-dashboard': { role: 'operative', leads: true },
  '/operative/user-profile': { role: 'operative', leads: true },
  '/operative/user-settings': { role: 'operative', leads: true },
  '/': { leads: true },
  '/operative/user-sign-rams': { role: 'operative' },
  '/404': { status: 200 },
  '/field': { role: 'operative' },
  '/subcontractor/blank forms/form-012-havs-record-sheet-and-guidance': { role: 'site_manager' },
  '/2fa-verify': { role: 'site_manager', leads: true },
  '/director-dashboard-preview': { role: 'director', leads: true },
  '/admin-dashboard': { role: 'admin' },
  '/directors/director-dashboard': { role: 'director' },
  '/directors/accounts-login': { query: '?legacy=1' },
  '/logout': { leads: true },
  '/subcontractor/site-profile': { query: '?site_pk=1' },
};
