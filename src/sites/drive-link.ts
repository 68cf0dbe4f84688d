export const driveFolders = {
  safety: '2.0 HEALTH & SAFETY (ISO 45001)',
  plant: 'Plant & Equipment',
  inductions: 'Inductions',
} as const;

/** The drive's address at a folder of a site. */
export function driveLink(company: string, siteId: string, siteName: string, folder: string = driveFolders.safety) {
  const query = new URLSearchParams({ company_id: company });
  if (siteId) query.set('site_id', siteId);
  if (siteName) query.set('site_name', siteName);
  if (siteId && siteName) query.set('relative_folder', folder);
  return `/subcontractor/kestrelbox?${query}`;
}
