/*
 * Draws a folder's listing as a table and the way to that folder as a row of buttons. Wording,
 * cloud state and actions come in through Rows, so nothing here sends a request itself or knows
 * which page it is on. Folders are put before files, and the cells tell the two apart by position
 * alone.
 */
import { html, nothing } from 'lit-html';
import { until } from 'lit-html/directives/until.js';
import { badge } from '../ui/badge.ts';
import { fmtIso } from '../ui/dates.ts';
import { formatBytes } from '../ui/formats.ts';
import { emptyList } from '../ui/list-card.ts';
import { type MenuAction, recordActions } from '../ui/menu.ts';
import { recordTable } from '../ui/table.ts';
import { crumbsOf, type DriveItem, type DriveListing } from './records.ts';
import type { DriveWords } from './words.ts';

export interface Rows {
  words: DriveWords;
  cloudPill: (path: string) => Promise<unknown>;
  open: (folder: DriveItem) => unknown;
  actionsOn: (file: DriveItem) => MenuAction[];
}

export function listingTable({ folders, files }: DriveListing, { words, cloudPill, open, actionsOn }: Rows) {
  if (folders.length + files.length === 0) return emptyList(words.emptyFolder);
  // Holds as long as the rows below keep folders first: with two folders and three files,
  // positions 0 and 1 are folders and 2 to 4 are files.
  const isFolder = (position: number) => position < folders.length;
  // A size of 0 is still formatted as a size; the word for absent stands in when the size is null
  // or undefined.
  return recordTable<DriveItem>({
    label: 'Folders and files',
    rows: [...folders, ...files],
    key: ({ path }) => path,
    // No position is used here, so the item itself is looked up among the folders.
    rowClass: (item) => (folders.includes(item) ? 'folder' : 'file'),
    columns: [
      {
        heading: 'Name',
        cell: (item, position) =>
          html`<div class="named">
            <span class="mark">${isFolder(position) ? words.folderMark : words.fileMark(item)}</span>
            <div><b>${item.name}</b><code>${item.path}</code></div>
          </div>`,
      },
      { heading: 'Updated', cell: ({ updated }) => fmtIso(updated, words.absent) },
      { heading: 'Size', is: 'number', cell: ({ size }) => (size == null ? words.absent : formatBytes(size)) },
      {
        heading: 'Cloud',
        is: 'status',
        // The asking badge stands in the cell until the promise settles with the pill. Folders are
        // not asked about.
        cell: ({ path }, position) =>
          isFolder(position) ? words.absent : until(cloudPill(path), badge(...words.cloud.asking)),
      },
      {
        heading: 'Actions',
        is: 'actions',
        cell: (item, position) =>
          recordActions(item.name, isFolder(position) ? [{ label: 'Open', run: () => open(item) }] : actionsOn(item)),
      },
    ],
  });
}

/**
 * For "a/b" this gives three buttons, which open "", "a" and "a/b"; the last is marked as the
 * current location. Shortening touches the label, while the button still opens the full folder.
 */
export function crumbs(folder: string, longest: number, open: (folder: string) => unknown) {
  return [{ name: 'Kestrelbox', folder: '' }, ...crumbsOf(folder)].map(
    (crumb, position, all) =>
      html`<button
        type="button"
        aria-current=${position === all.length - 1 ? 'location' : nothing}
        @click=${() => open(crumb.folder)}
      >
        ${shortened(crumb.name, longest)}
      </button>`,
  );
}

/** Counts characters, not their halves: a cut must not go through an emoji. */
const shortened = (name: string, longest: number, characters = [...name]) =>
  characters.length > longest ? `${characters.slice(0, longest).join('')}...` : name;
