/*
 * Asks the backend which records of a site belong with one file and tells the answer twice, in a
 * short message and in a panel. showLinks checks the site, waits for the reply and fills its gaps,
 * so that tellOf and renderLinksPanel can both rely on one complete object. The panel's rows get a
 * callback that opens a folder in the scope of the search, even if another site has been chosen
 * meanwhile.
 */
import { html, nothing, render } from 'lit-html';
import { ApiError, newestWins, reasonOf } from '../runtime/request.ts';
import { asText, safeArray } from '../runtime/text.ts';
import { byId } from '../ui/by-id.ts';
import { emptyList } from '../ui/list-card.ts';
import { recordActions } from '../ui/menu.ts';
import { type Browser, downloadAction } from './browser.ts';
import { say } from './message.ts';
import { type DriveLinksResult, type DriveScope, folderOfPath, nameOfPath } from './records.ts';
import { isDenied, linksOf } from './requests.ts';
import { placeOf } from './scope.ts';

/** The records of a site that belong with one file: the same day, variation or delivery. */

const mostShown = 60;
const panel = byId('links');
const startSearch = newestWins();

export async function showLinks(path: string, scope: DriveScope, browser: Browser) {
  // Checked before startSearch, so a refused press does not displace a search that is still under
  // way.
  if (!scope.siteId || !scope.siteName) return say('Select a Site first (needed for linking)', 'bad');
  const isNewest = startSearch();
  try {
    const reply = await linksOf(placeOf(scope), path);
    // A slow reply to an earlier press would otherwise replace the panel of the file asked for
    // last.
    if (!isNewest()) return;
    const links = { related: reply.related ?? [], scanned: reply.scanned ?? 0, wanted: reply.wanted ?? {} };
    tellOf(links);
    renderLinksPanel(links, path, (related) => browser.openFolderByPath(folderOfPath(related), scope));
    console.debug('Kestrelbox links', { path, wanted: links.wanted, related: links.related });
  } catch (error) {
    // A 403 is an ApiError too, so it has to be picked out before the line that shows the error's
    // own message.
    if (isDenied(error)) say('Access denied.', 'bad');
    else say(error instanceof ApiError ? error.message : `X Linking failed: ${reasonOf(error)}`, 'bad');
  }
}

type Links = Required<DriveLinksResult>;

function tellOf({ related, scanned }: Links) {
  if (related.length === 0) return say(`No links found (scanned ${scanned})`, 'warn');
  const names = related
    .slice(0, 3)
    .map(({ path }) => nameOfPath(path))
    .filter(Boolean);
  // Records without a usable name are filtered out, so the dots appear for them as well: five
  // records give "a, b, c, …", and two of which one is nameless give "a, …".
  const examples = names.join(', ') + (related.length > names.length ? ', …' : '');
  say(`OK Links: ${related.length} related (scanned ${scanned}) — e.g. ${examples}`, 'good');
}

function renderLinksPanel({ related, scanned, wanted }: Links, path: string, openFolder: (path: string) => unknown) {
  // Keys without a value are dropped: a date of 2024-05-01 and a pod of 7 give "date=2024-05-01 |
  // pod=7".
  const sought = (['date', 'variation', 'pod'] as const)
    .filter((key) => wanted[key])
    .map((key) => `${key}=${wanted[key]}`);
  const rows = related
    .slice(0, mostShown)
    .map((link) => linkRow(asText(link.path), safeArray(link.matches), openFolder));
  const name = nameOfPath(path);
  render(
    html`<div class="bv-cardHeader">
        <div>
          <h2>Links — ${related.length} related (scanned ${scanned})${name && ` for ${name}`}</h2>
          <p class="bv-meta">Wanted: <code>${sought.join(' | ') || '—'}</code></p>
        </div>
        <button type="button" class="bv-btn ghost" @click=${hideLinksPanel}>Hide</button>
      </div>
      ${
        rows.length > 0
          ? html`<ul class="bv-list">
              ${rows}
            </ul>`
          : emptyList('No related records found.')
      }
      ${related.length > mostShown ? html`<p class="bv-cardBody bv-meta">Showing first ${mostShown} of ${related.length}.</p>` : nothing}`,
    panel,
  );
  // A hidden element cannot take the focus, so the panel is shown first.
  panel.hidden = false;
  panel.focus();
}

/**
 * The pressed button vanishes with the panel, so the focus is moved to the crumbs instead of being
 * lost.
 */
function hideLinksPanel() {
  panel.hidden = true;
  byId('crumbs').focus();
}

/**
 * The button opens the folder around the record: "a/b/plan.pdf" opens "a/b". A bare "plan.pdf" has
 * no folder part, and pressing does nothing.
 */
const linkRow = (path: string, matches: string[], openFolder: (path: string) => unknown) =>
  html`<li>
    <div class="named">
      <div><b>${nameOfPath(path)}</b><code>${path}</code></div>
    </div>
    ${matches.length > 0 ? html`<span class="bv-badge blue">Match: ${matches.join(', ')}</span>` : nothing}
    <div class="bv-buttons">
      ${recordActions(nameOfPath(path), [downloadAction(path)])}
      <button type="button" class="bv-btn small" @click=${() => folderOfPath(path) && openFolder(path)}>
        Open folder
      </button>
    </div>
  </li>`;
