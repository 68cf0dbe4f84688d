import type { UserRole } from '../src/runtime/roles.ts';

/** What a screen needs to open as its users see it, where its address and its guard do not say it. */
interface ScreenNeeds {
  /** The first role of its guard, else a site manager. `null` for those who have not signed in. */
  role?: UserRole | null;
  query?: string;
  status?: number;
  /** The screen sends its visitor on to another one. */
  leads?: boolean;
  /** Requests that the screen sends in order to see them refused. */
  probes?: readonly string[];
}

export const screenNeeds: Record<string, ScreenNeeds> = {
  '/operative-dashboard': { role: 'operative', leads: true },
  '/operative/user-profile': { role: 'operative', leads: true },
  '/operative/user-settings': { role: 'operative', leads: true },
  '/login': { role: null },
  '/forgot-password': { role: null },
  '/': { role: null, leads: true },
  '/operative/user-sign-rams': { role: 'operative' },
  '/404': { status: 200 },
  '/field': { role: 'operative' },
  '/2fa-verify': { role: 'site_manager', leads: true },
  '/director-dashboard-preview': { role: 'director', leads: true },
  '/admin-dashboard': { role: 'admin' },
  '/directors/director-dashboard': { role: 'director' },
  '/directors/accounts-login': { role: null, query: '?legacy=1' },
  '/logout': { role: null, leads: true },
  '/subcontractor/site-profile': { query: '?site_pk=1' },

  // Drive, vault, highways
  '/operative/job-packs': { role: 'operative' },
  '/subcontractor/job-pack-viewer': { query: '?site=NO-1001&job=Column+14+lamp+replacement' },

  // Safety hub

  // RAMS, toolbox talks, videos
  '/rams-sign': { role: null, query: '?rams=Kerb_laying.rams.txt' },

  // Vibration
  '/operative/watch-connect': { role: 'operative' },
  '/operative/havs-dashboard': { role: 'operative' },
  '/operative/pending-tool': { role: 'operative' },
  '/operative/havs-watch': { role: 'operative', leads: true },
  '/operative/operative-havs': { role: 'operative', leads: true },

  // People
  '/register-subcontractor': { role: null, leads: true },
  '/subcontractor/admin/user-profile': { role: 'company_admin', query: '?email=operative@demo.example' },
  '/subcontractor/operative-permissions': { role: 'company_admin', leads: true },
  '/subcontractor-operatives': { role: 'admin' },

  // Company
  '/admin': { role: 'company_admin' },

  // Operatives, training, inductions
  '/contractor/training-hub': { role: 'contractor', query: '?company_id=NORTHGATE' },
  '/induction/induction': { role: null },
  '/induction/induction-admin': { query: '?company_id=NORTHGATE' },
  '/training-matrix': { role: 'operative', query: '?forecast=1' },

  // Forms library
  '/subcontractor/form-launcher': { query: '?target=/subcontractor/blank%2520forms/form-004-ladder-inspection' },

  // Finance and consoles
  '/field/mileage': { role: 'operative' },
  '/directors/ai-accountant': { role: 'director' },
  '/health-dashboard': { role: 'director', probes: ['/auth/register-subcontractor'] },
};
