/*
 * Starts the drive page: it builds the folder browser, wires the buttons, and then connects.
 * Connecting learns the user's company and sites first and lists the folder after that, since the
 * browser is hindered while no company is known. Tools and uploads live in separate scripts that
 * are loaded later, the tools at a press and the uploads once the first listing is through.
 */
import { render } from 'lit-html';
import { signInAddress } from '../runtime/next.ts';
import { signedOutEvent } from '../runtime/wrapper.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input } from '../ui/by-id.ts';
import { menu } from '../ui/menu.ts';
import { type Browser, folderBrowser, linked } from './browser.ts';
import { attachDiagnostics, ping, showBadge } from './connection.ts';
import { say } from './message.ts';
import { cleanFolder } from './records.ts';
import { whenUnauthorized } from './requests.ts';
import { chooseSite, currentCompanyId, currentSiteScope, initMe, noteListed, placeOf } from './scope.ts';
import { wireSearch } from './search.ts';
import { driveWords } from './words.ts';

/**
 * A type alone, so it does not pull the script into the first load.
 */
type Tools = typeof import('./tools.ts');

const tellOfMissingScript = () => say('This part of the page did not arrive. Check your signal, then reload.', 'bad');

/** Few visits use a tool, and none works without the backend: they are fetched at the first press. */
const withTools = (use: (tools: Tools) => unknown) => import('./tools.ts').then(use, tellOfMissingScript);

/**
 * Holds the one attempt at loading, so that the uploads are wired once however often they are
 * asked for. A failed attempt is kept as false, which is why the message speaks of reloading.
 */
let uploads: Promise<boolean> | undefined;

/** After the first listing, which must not wait for it, and before the signal may go. */
const prepareUploads = () =>
  (uploads ??= import('./uploads.ts').then(
    ({ wireUploads }) => {
      wireUploads(browser.browse);
      return true;
    },
    () => false,
  ));

const browser: Browser = folderBrowser({
  words: driveWords,
  chosenScope: currentSiteScope,
  chooseScope: ({ siteId }) => chooseSite(siteId),
  placeOf,
  hindrance: () => (currentCompanyId() ? undefined : 'Connecting…'),
  onListing: noteListed,
  // A file from a site's listing keeps that site, even if another is chosen by now. In a company
  // listing the site chosen at the time of the press is used.
  moreActions: ({ path }, listed) => [
    {
      label: 'Links',
      run: (button) =>
        whileBusy(button, '', () =>
          withTools(({ showLinks }) => showLinks(path, listed.siteId ? listed : currentSiteScope(), browser)),
        ),
    },
  ],
});

/**
 * The second of each pair must be the name under which tools.ts exports the tool, as it is looked
 * up there after loading.
 */
const siteTools = [
  ['Organise to ISO', 'organiseToISO'],
  ['ISO Audit', 'isoAudit'],
  ['AI Audit', 'aiAudit'],
  ['Training Expiry', 'trainingExpiry'],
  ['Generate Handover Pack', 'generateHandoverPack'],
] as const;

function offerSiteTools() {
  const tools = siteTools.map(([label, name]) => ({
    label,
    run: (button: HTMLButtonElement) =>
      whileBusy(button, 'Working…', () => withTools((loaded) => loaded.runTool(loaded[name], browser.browse))),
  }));
  // lit-html adds to what a container already holds on its first render, so the old content is
  // cleared first.
  byId('siteTools').replaceChildren();
  render(menu('Site tools', tools, 'Site tools'), byId('siteTools'));
}

async function toggleUploadCenter() {
  // The center opens after its wiring is done, so no control in it is shown dead.
  if (!(await prepareUploads())) return tellOfMissingScript();
  const center = byId('uploadCenter');
  center.hidden = !center.hidden;
  byId('openUploads').setAttribute('aria-expanded', String(!center.hidden));
  // Its button stays in sight however far down a long folder has been scrolled.
  if (!center.hidden) scrollTo(0, 0);
}

/**
 * Without a company, the whole connection is tried again once the browser reports that it is back
 * online.
 */
async function connect() {
  await initMe();
  if (currentCompanyId()) {
    // A badge that already tells good or bad is left as it is.
    if (!byId('connection').matches('.good, .bad')) showBadge('connection', 'OK Connected', 'good');
  } else addEventListener('online', connect, { once: true });
  await browser.browse();
}

whenUnauthorized(() => {
  // dispatchEvent returns false when a listener has prevented the default, and then the page
  // stays. Otherwise replace keeps it out of the history, so that going back does not return to
  // it.
  if (dispatchEvent(new Event(signedOutEvent, { cancelable: true }))) location.replace(signInAddress());
});
attachDiagnostics();
wireSearch();
offerSiteTools();
byId('openUploads').addEventListener('click', toggleUploadCenter);
byId('back').addEventListener('click', () => history.back());
// Filled before connect, which lists this folder and may empty the box when the linked site is
// refused.
input('currentFolder').value = cleanFolder(linked('relative_folder'));
void connect().then(prepareUploads);
void ping();
