/*
 * Runs the older drive page: it fills the scope fields, lists the folder they lead to and uploads
 * one file at a time into it. The form fields are the only store of the scope, and chosenScope
 * reads them afresh for every listing and upload. At load, start fills the fields first and
 * browses last, because the listing depends on them.
 */
import { companyIdOf, signedInUser } from '../runtime/me.ts';
import { withProgress } from '../runtime/progress.ts';
import { ApiError, reasonOf } from '../runtime/request.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input, typed } from '../ui/by-id.ts';
import { markInvalid } from '../ui/field-error.ts';
import { currentFolder, folderBrowser, linked } from './browser.ts';
import { showBadge } from './connection.ts';
import { say } from './message.ts';
import { cleanFolder, type DriveScope, withinSite } from './records.ts';
import { isStorageOnline, uploadFile } from './requests.ts';
import { templateWords } from './words.ts';

/** The older drive: its scope is typed, or comes with the address. The backend decides what may be seen. */

/** Half a site is none, for uploads as for the listing: a file lands in the folder that is shown. */
function chosenScope(): DriveScope {
  const [companyId, siteId, siteName] = [typed('company'), typed('siteId'), typed('siteName')];
  // A siteId of "S1" with a blank siteName gives the company alone, with both site fields blank.
  return siteId && siteName ? { companyId, siteId, siteName } : { companyId, siteId: '', siteName: '' };
}

function chooseScope(scope: DriveScope) {
  // Compared as JSON text, so the order of the keys counts too. A mismatch in order alone does no
  // harm: the same values are written again.
  if (JSON.stringify(scope) === JSON.stringify(chosenScope())) return;
  input('company').value = scope.companyId;
  input('siteId').value = scope.siteId;
  input('siteName').value = scope.siteName;
}

const placeOf = ({ companyId, siteId, siteName }: DriveScope) => ({
  company_id: companyId,
  site_id: siteId,
  site_name: siteName,
});

/**
 * Undefined means that nothing stands in the way. Otherwise the company field is marked and the
 * text to show is returned.
 */
function hindrance() {
  if (typed('company')) return undefined;
  markInvalid(input('company'), 'Company ID is required');
  return 'No data yet. Click Browse.';
}

const { browse } = folderBrowser({ words: templateWords, chosenScope, chooseScope, placeOf, hindrance });

async function upload() {
  const file = input('file').files?.[0];
  if (!file) return say('Select a file first', 'bad');
  const filing = {
    ...placeOf(chosenScope()),
    relative_folder: currentFolder(),
    doc_type: typed('docType'),
    title: typed('title'),
  };
  const progress = Object.assign(byId<HTMLProgressElement>('progress'), { hidden: false, value: 0 });
  try {
    const { gcs_url } = await uploadFile(
      file,
      filing,
      withProgress((share) => (progress.value = share)),
    );
    say(`Uploaded ✅ ${gcs_url ? ' (Cloud synced)' : ''}`, 'good');
    // Another file may have been picked while this one was on its way, and that choice must stay.
    if (input('file').files?.[0] === file) input('file').value = '';
    void browse();
  } catch (error) {
    // An ApiError brings a message fit to stand alone; other failures get a prefix.
    say(error instanceof ApiError ? error.message : `Upload error: ${reasonOf(error)}`, 'bad');
  }
  // Reached after a failure as well, since the catch does not throw again.
  progress.hidden = true;
}

async function start() {
  input('company').value = linked('company_id');
  input('siteId').value = linked('site_id');
  input('siteName').value = linked('site_name');
  input('currentFolder').value = cleanFolder(linked('relative_folder'));
  // The user is asked for only when the address named no company.
  const ownCompany = typed('company') ? '' : companyIdOf(await signedInUser());
  // Fills the field only if it is still blank, so a company typed during the wait is kept.
  input('company').value ||= ownCompany;
  await browse();
}

for (const field of ['siteId', 'siteName']) {
  byId(field).addEventListener(
    'change',
    () => (input('currentFolder').value = withinSite(currentFolder(), chosenScope())),
  );
}

const uploadButton = byId<HTMLButtonElement>('upload');
uploadButton.addEventListener('click', () => whileBusy(uploadButton, 'Uploading...', upload));
void isStorageOnline().then((isOnline) => isOnline && showBadge('connection', 'Connected', 'good'));
void start();
