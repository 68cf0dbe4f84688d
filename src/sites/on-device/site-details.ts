/*
 * Shows one stored site as a summary, a table and a photo. The list comes from local storage or,
 * failing that, from the window that opened this page, and the index chosen in session storage
 * picks the entry. It is drawn once, when the page loads.
 */
import { html, render } from 'lit-html';
import { readStored, readStoredJson } from '../../runtime/stored.ts';

/** One site of the list that this device keeps for times without a signal. */

interface StoredSiteEntry {
  lat?: number;
  lng?: number;
  client?: string;
  jobNumber?: string;
  /**
   * Shown as "circle" when missing.
   */
  shape?: string;
  /**
   * In metres. Missing or 0, it is left out of the geo-fence row.
   */
  radius?: number;
  start?: string;
  end?: string;
  operativesMonth?: number | string;
  operativesDay?: number | string;
  plant?: string;
  plantHire?: string;
  loler?: string;
  powerSheets?: string;
  /**
   * The distance is shown in kilometres.
   */
  hospital?: { name?: string; dist?: number };
  photo?: string;
}

/** The window that opened this page may hold a list of its own; one of another origin cannot be asked. */
function sitesOfOpener(): unknown {
  try {
    return (window.opener as { sites?: unknown } | null)?.sites;
  } catch {
    return undefined;
  }
}

function siteList(): StoredSiteEntry[] {
  const stored = readStoredJson('sitesData');
  // A stored list wins even when it is empty; the opener is asked when there is no array in
  // storage.
  if (Array.isArray(stored)) return stored;
  const lent = sitesOfOpener();
  return Array.isArray(lent) ? lent : [];
}

function chosenSite(): StoredSiteEntry | undefined {
  const index = readStored('selectedSiteIdx', 'sessionStorage');
  // The empty text must be caught here, because Number('') is 0 and would choose the first site.
  // An index outside the list gives undefined, which show takes as no site.
  return index === '' ? undefined : siteList()[Number(index)];
}

/**
 * Unlike ||, this keeps a 0, so 0 operatives are shown as 0 and not as "--".
 */
const or = (missing: string, value: unknown) =>
  value === undefined || value === null || value === '' ? missing : value;
/**
 * 51.5 becomes "51.5000". A coordinate held as text is shown as "--", since toFixed exists on
 * numbers alone.
 */
const fourDecimals = (value: unknown) => (typeof value === 'number' ? value.toFixed(4) : '--');

/**
 * The keys are the row headings, and their order here is the order in the table.
 */
const rowsOf = (site: StoredSiteEntry) => ({
  Client: or('--', site.client),
  'Job Number': or('--', site.jobNumber),
  Coordinates: `${fourDecimals(site.lat)}, ${fourDecimals(site.lng)}`,
  'Geo-fence': `${or('circle', site.shape)}${site.radius ? ` (${site.radius}m)` : ''}`,
  'Site Times': `${or('--:--', site.start)} to ${or('--:--', site.end)}`,
  'Operatives/Month': or('--', site.operativesMonth),
  'Operatives/Day': or('--', site.operativesDay),
  'Plant on Site': or('--', site.plant),
  'Plant Hire': or('--', site.plantHire),
  LOLER: or('--', site.loler),
  'Power Sheets': or('--', site.powerSheets),
  'Nearest A&E': site.hospital ? `${or('--', site.hospital.name)} (${or('--', site.hospital.dist)}km)` : '--',
});

const summaryOf = (site: StoredSiteEntry) =>
  `This site is managed for client ${or('N/A', site.client)}, job number ${or('N/A', site.jobNumber)}. ` +
  `It operates from ${or('--:--', site.start)} to ${or('--:--', site.end)}, ` +
  `with ${or('--', site.operativesDay)} operatives per day and ${or('--', site.operativesMonth)} per month. ` +
  `Plant: ${or('--', site.plant)}. ` +
  `Compliance: LOLER ${or('--', site.loler)}, Power Sheets ${or('--', site.powerSheets)}.`;

function show(site: StoredSiteEntry | undefined) {
  document.getElementById('siteSummary')!.textContent = site ? summaryOf(site) : 'No site selected.';
  document.getElementById('siteTable')!.hidden = !site;
  // Without a site the empty object gives no rows, so render clears the table body.
  const rows = Object.entries(site ? rowsOf(site) : {});
  render(
    rows.map(
      ([name, value]) =>
        html`<tr>
          <th scope="row">${name}</th>
          <td>${value}</td>
        </tr>`,
    ),
    document.getElementById('siteRows')!,
  );
  const photo = document.getElementById('sitePhoto') as HTMLImageElement;
  // src is set when there is a photo, so the text "undefined" is never requested as a picture;
  // otherwise the image is hidden.
  if (site?.photo) photo.src = site.photo;
  photo.hidden = !site?.photo;
}

show(chosenSite());
