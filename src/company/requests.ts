/*
 * Asks the backend for a company's profile, its branding and the app's configuration, and sends it
 * logos and branding. The requests all go through apiData, with files packed by formWith.
 */
import { backendBase, joinUrl } from '../runtime/base.ts';
import { apiData, formWith } from '../runtime/request.ts';
import type { CompanyBranding, CompanyProfile } from './records.ts';

/** Where a picture element finds a logo: the backend names its own files by their path. */
export const logoAddress = (path: string) => (/^(data|blob):/.test(path) ? path : joinUrl(backendBase(), path));

export async function readProfile() {
  const profile = await apiData<CompanyProfile | null>('/api/company/profile', { credentials: 'include' });
  // null has to be ruled out first, because typeof null is 'object' and `in` throws on null.
  // Callers thus get an object without a `raw` key, or an error.
  if (!profile || typeof profile !== 'object' || 'raw' in profile) throw new Error('The reply could not be read.');
  return profile;
}

export const sendLogo = (file: File) =>
  apiData<{ logo_path?: string; raw?: string }>('/api/company/logo', {
    method: 'POST',
    body: formWith({ file }),
    credentials: 'include',
  });

const branding = '/api/toolbox-library/branding';

/**
 * Encoding keeps an id with a slash or question mark inside its one path segment.
 */
export const readBranding = (companyId: string) =>
  apiData<{ branding?: Partial<CompanyBranding> }>(`${branding}/${encodeURIComponent(companyId)}`);

export const saveBranding = (body: CompanyBranding) =>
  apiData(branding, { method: 'POST', body, succeedsBy: 'success' });

export const sendBrandingLogo = (companyId: string, file: File) =>
  apiData<{ logo_url: string }>(`${branding}/${encodeURIComponent(companyId)}/upload-logo`, {
    method: 'POST',
    body: formWith({ file }),
    succeedsBy: 'success',
  });

/**
 * With 'no-store' the browser neither answers from its HTTP cache nor keeps the reply there.
 */
export const readAppConfig = () =>
  apiData<{ env?: string; pilot_mode?: boolean }>('/api/public/app-config', { cache: 'no-store' });
