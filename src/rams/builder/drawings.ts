import { html, nothing, render } from 'lit-html';
import { join } from 'lit-html/directives/join.js';
import { live } from 'lit-html/directives/live.js';
import { crumbsOf, type DriveItem, type DriveListing, nameOfPath, relativeFolderOf } from '../../drive/records.ts';
import { listFolder, storageDownloadUrl } from '../../drive/requests.ts';
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { byId, input } from '../../ui/by-id.ts';
import { openFile } from '../../ui/files.ts';
import { belowDrawings, drawingsFolder, type PackSite } from '../records.ts';

/** The drawings that go into a pack. Those of the site chosen before never do, however late their list arrives. */
export function drawingPicker(chosenSite: () => PackSite, setMsg: (text: string, tone?: 'bad') => void) {
  const startRequest = newestWins();
  let folder = drawingsFolder;
  let listing: DriveListing | undefined;
  let selected: string[] = [];

  function resetDrawings() {
    startRequest();
    [folder, listing, selected] = [drawingsFolder, undefined, []];
    draw();
  }

  async function loadDrawings(wanted = folder) {
    const site = chosenSite();
    if (!site.company_id || !site.site_id || !site.site_name)
      return setMsg('Select a site first (needs site name).', 'bad');
    const isNewest = startRequest();
    const relative_folder = belowDrawings(wanted);
    setMsg('Loading drawings from Kestrelbox…');
    try {
      const reply = await listFolder({ ...site, relative_folder });
      if (!isNewest()) return;
      [folder, listing] = [relative_folder, reply];
      draw();
      setMsg('Drawings loaded. Select any PDFs (optional).');
    } catch (error) {
      if (isNewest()) setMsg(reasonOf(error), 'bad');
    }
  }

  const folderLink = (name: string, path: string) =>
    html`<button type="button" class="link" @click=${() => loadDrawings(path)}>${name}</button>`;

  function drawingNav({ folders }: DriveListing) {
    const { company_id: companyId, site_id: siteId, site_name: siteName } = chosenSite();
    const below = folders.map(({ name, path }) =>
      folderLink(name, relativeFolderOf(path, { companyId, siteId, siteName })),
    );
    return html`<p>
        ${join(
          crumbsOf(folder).map((crumb) => folderLink(crumb.name, crumb.folder)),
          ' / ',
        )}
      </p>
      ${below.length > 0 ? html`<p>Folders: ${join(below, ' · ')}</p>` : nothing}`;
  }

  function takeTicks() {
    selected = [...byId('drawingsList').querySelectorAll<HTMLInputElement>(':checked')].map(({ value }) => value);
    draw();
  }

  const drawingRow = ({ name, path }: DriveItem) =>
    html`<div class="drawing">
      <label class="bv-choice"
        ><input
          type="checkbox"
          value=${path}
          .checked=${live(selected.includes(path))}
          @change=${takeTicks}
        />${name}</label
      >
      <button
        type="button"
        class="link"
        aria-label="download ${name}"
        @click=${() => openFile(storageDownloadUrl(path))}
      >
        download
      </button>
    </div>`;

  function drawingsList({ files }: DriveListing) {
    const pdfs = files.filter(({ name }) => /\.pdf$/i.test(name));
    return pdfs.length > 0 ? pdfs.map(drawingRow) : html`<p class="bv-meta">No PDFs in this folder.</p>`;
  }

  function draw() {
    input('drawingFolder').value = folder;
    render(listing ? drawingNav(listing) : '—', byId('drawingNav'));
    // Ticks of another folder are out of sight, and the next tick here replaces them.
    const inPack =
      selected.length > 0 ? html`<p class="bv-meta">In the pack: ${selected.map(nameOfPath).join(', ')}</p>` : nothing;
    render(
      listing ? [drawingsList(listing), inPack] : html`<p class="bv-meta">No drawings selected.</p>`,
      byId('drawingsList'),
    );
  }

  resetDrawings();
  return { resetDrawings, loadDrawings, selectedDrawingPaths: () => selected };
}
