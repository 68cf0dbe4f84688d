import { render } from 'lit-html';
import { signInAddress } from '../runtime/next.ts';
import { signedOutEvent } from '../runtime/wrapper.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input } from '../ui/by-id.ts';
import { menu } from '../ui/menu.ts';
import { type Browser, folderBrowser, linked } from './browser.ts';
import { attachDiagnostics, ping, showBadge } from './connection.ts';
import { showLinks } from './links.ts';
import { cleanFolder } from './records.ts';
import { whenUnauthorized } from './requests.ts';
import { runTool } from './run-tool.ts';
import { chooseSite, currentCompanyId, currentSiteScope, initMe, noteListed, placeOf } from './scope.ts';
import { wireSearch } from './search.ts';
import { siteTools } from './site-tools.ts';
import { wireUploads } from './uploads.ts';
import { driveWords } from './words.ts';

const browser: Browser = folderBrowser({
  words: driveWords,
  chosenScope: currentSiteScope,
  chooseScope: ({ siteId }) => chooseSite(siteId),
  placeOf,
  hindrance: () => (currentCompanyId() ? undefined : 'Connecting…'),
  onListing: noteListed,
  moreActions: ({ path }, listed) => [
    {
      label: 'Links',
      run: (button) =>
        whileBusy(button, '', () => showLinks(path, listed.siteId ? listed : currentSiteScope(), browser)),
    },
  ],
});

function offerSiteTools() {
  const tools = siteTools.map((tool) => ({
    label: tool.label,
    run: (button: HTMLButtonElement) => whileBusy(button, 'Working…', () => runTool(tool, browser.browse)),
  }));
  byId('siteTools').replaceChildren();
  render(menu('Site tools', tools, 'Site tools'), byId('siteTools'));
}

function toggleUploadCenter() {
  const center = byId('uploadCenter');
  center.hidden = !center.hidden;
  byId('openUploads').setAttribute('aria-expanded', String(!center.hidden));
  // Its button stays in sight however far down a long folder has been scrolled.
  if (!center.hidden) scrollTo(0, 0);
}

async function connect() {
  await initMe();
  if (currentCompanyId()) {
    if (!byId('connection').matches('.good, .bad')) showBadge('connection', 'OK Connected', 'good');
  } else addEventListener('online', connect, { once: true });
  await browser.browse();
}

whenUnauthorized(() => {
  if (dispatchEvent(new Event(signedOutEvent, { cancelable: true }))) location.replace(signInAddress());
});
attachDiagnostics();
wireUploads(browser.browse);
wireSearch();
offerSiteTools();
byId('openUploads').addEventListener('click', toggleUploadCenter);
byId('back').addEventListener('click', () => history.back());
input('currentFolder').value = cleanFolder(linked('relative_folder'));
void connect();
void ping();
