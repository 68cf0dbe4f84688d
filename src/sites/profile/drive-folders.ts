import { tell } from '../../ui/dialogs.ts';
import { openInNewTab } from '../../ui/new-tab.ts';
import { driveFolders, driveLink } from '../drive-link.ts';
import { getSiteBasics, inputText, site } from './open-site.ts';

async function openDriveFolder({ siteId, siteName }: { siteId: string; siteName: string }, folder?: string) {
  if (!siteId || !siteName) return tell('Site ID / name missing');
  openInNewTab(driveLink(site.companyId, siteId, siteName, folder));
}

/** Takes the name as it stands in the form, also before it is saved. */
export const openKestrelboxFromProfile = () =>
  openDriveFolder({ siteId: inputText('p_site_id'), siteName: inputText('p_site_name') });
export const openKestrelboxSafetyFolder = () => openDriveFolder(getSiteBasics(), driveFolders.safety);
export const openKestrelboxPlantFolder = () => openDriveFolder(getSiteBasics(), driveFolders.plant);
export const openKestrelboxInductionsFolder = () => openDriveFolder(getSiteBasics(), driveFolders.inductions);
