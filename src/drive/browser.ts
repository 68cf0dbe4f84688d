import { render } from 'lit-html';
import { ApiError, newestWins, reasonOf } from '../runtime/request.ts';
import { badge } from '../ui/badge.ts';
import { whileBusy } from '../ui/busy.ts';
import { byId, input, write } from '../ui/by-id.ts';
import { askYesNo } from '../ui/dialogs.ts';
import { emptyList, failedLoad, loadingList } from '../ui/list-card.ts';
import type { MenuAction } from '../ui/menu.ts';
import { whenUnanswered } from '../ui/unanswered.ts';
import { cloudPills } from './cloud-pill.ts';
import { crumbs, listingTable } from './listing-view.ts';
import { say } from './message.ts';
import {
  cleanFolder,
  type DriveItem,
  type DriveListing,
  type DriveScope,
  folderOfPath,
  relativeFolderOf,
  withoutSiteFolder,
} from './records.ts';
import { downloadByPath, type DrivePlace, isDenied, listFolder, recycleFile } from './requests.ts';
import type { DriveWords } from './words.ts';

/** Walks the drive's folders in a page that has `Listing.astro` and `FolderField.astro`. */

export interface DrivePage {
  words: DriveWords;
  /** What the page's fields say now. */
  chosenScope(): DriveScope;
  /** Writes a scope back into them. */
  chooseScope(scope: DriveScope): void;
  /** How a scope is told to the backend. */
  placeOf(scope: DriveScope): DrivePlace;
  /** Why nothing can be listed yet, if so. */
  hindrance(): string | undefined;
  onListing?(scope: DriveScope): void;
  moreActions?(file: DriveItem, scope: DriveScope): MenuAction[];
}

export type Browser = ReturnType<typeof folderBrowser>;

export const currentFolder = () => cleanFolder(input('currentFolder').value);

export function folderBrowser(page: DrivePage) {
  const { words } = page;
  const table = byId('listing');
  const startListing = newestWins();
  let shownPlace = '';

  async function browse() {
    const hindrance = page.hindrance();
    if (hindrance) return void render(emptyList(hindrance), table);
    const [scope, folder, isNewest] = [page.chosenScope(), currentFolder(), startListing()];
    showPlace(scope, folder);
    try {
      const listing = await listFolder(
        { ...page.placeOf(scope), relative_folder: folder },
        { otherwise: 'Browse failed' },
      );
      if (isNewest()) showListing(listing, scope, isNewest);
    } catch (error) {
      if (isNewest()) showFailure(error);
    }
    if (isNewest()) table.removeAttribute('aria-busy');
  }

  function showPlace(scope: DriveScope, folder: string) {
    render(
      crumbs(folder, words.longestCrumb, (wanted) => openFolder(wanted, scope)),
      byId('crumbs'),
    );
    showLastCrumb();
    page.onListing?.(scope);
    table.setAttribute('aria-busy', 'true');
    const place = JSON.stringify([scope, folder]);
    // The same folder's rows stay while it is listed again, and with them the spot that somebody has scrolled to.
    if (place !== shownPlace) {
      render(loadingList(), table);
      write('root', words.absent);
    }
    shownPlace = place;
  }

  /** On a phone the crumbs are one line, and the open folder's name is what matters: from its beginning. */
  function showLastCrumb() {
    const row = byId('crumbs');
    row.scrollLeft += row.lastElementChild!.getBoundingClientRect().left - row.getBoundingClientRect().left;
  }

  function showListing(listing: DriveListing, scope: DriveScope, isStillShown: () => boolean) {
    write('root', listing.root || words.absent);
    const rows = listingTable(listing, {
      words,
      cloudPill: cloudPills((state) => badge(...words.cloud[state]), isStillShown),
      open: ({ path }) => openFolderByPath(path, scope),
      actionsOn: (file) => [
        downloadAction(file.path),
        ...(page.moreActions?.(file, scope) ?? []),
        { label: 'Delete', isDestructive: true, run: (button) => recycle(file, button) },
      ],
    });
    render(rows, table);
  }

  function showFailure(error: unknown) {
    shownPlace = '';
    const denial = isDenied(error) && words.denied?.listing;
    if (denial) say('Access denied', 'bad');
    const reason = error instanceof ApiError ? error.message : words.browseFailed + reasonOf(error);
    render(failedLoad(denial || reason, browse), table);
  }

  /** Rows and crumbs belong to the scope in which they were listed, whatever has been chosen since. */
  function openFolder(folder: string, scope = page.chosenScope()) {
    page.chooseScope(scope);
    input('currentFolder').value = folder;
    // The pressed button is about to go, and the list may have been scrolled far down.
    byId('crumbs').focus();
    return browse();
  }

  const openFolderByPath = (path: string, scope: DriveScope) => openFolder(relativeFolderOf(path, scope), scope);

  async function recycle({ name, path }: DriveItem, button: HTMLButtonElement) {
    if (!(await askYesNo(`Move to recycle bin?\n\n${path}`, { about: name, verb: 'Delete', isDestructive: true })))
      return;
    try {
      const reply = await whileBusy(button, '', () => recycleFile(path));
      if (!reply) return;
      say(words.recycled(reply.moved_to ?? ''), 'good');
      await browse();
    } catch (error) {
      say((isDenied(error) && words.denied?.change) || reasonOf(error), 'bad');
    }
  }

  // Typed as the field's example shows it, the site's own folder must not be looked for inside the site.
  input('currentFolder').addEventListener('change', ({ target }) => {
    (target as HTMLInputElement).value = withoutSiteFolder(currentFolder(), page.chosenScope());
  });
  byId('place').addEventListener('submit', (event) => {
    event.preventDefault();
    void browse();
  });
  byId('up').addEventListener('click', () => currentFolder() && openFolder(folderOfPath(currentFolder())));
  byId('home').addEventListener('click', () => openFolder(''));
  byId('refresh').addEventListener('click', browse);
  whenUnanswered(browse);
  table.replaceChildren();
  render(loadingList(), table);

  return { browse, openFolderByPath };
}

export const downloadAction = (path: string): MenuAction => ({
  label: 'Download',
  run: (button) => whileBusy(button, 'Download', () => download(path)),
});

export const download = (path: string) =>
  downloadByPath(path).catch((error) => say(`X Download failed: ${reasonOf(error)}`, 'bad'));

/** A value of the page's address, under its name or that name in camel case. */
export function linked(name: 'company_id' | 'site_id' | 'site_name' | 'relative_folder') {
  const query = new URLSearchParams(location.search);
  const alias = name.replace(/_(.)/, (_, letter: string) => letter.toUpperCase());
  return query.get(name)?.trim() || query.get(alias)?.trim() || '';
}
