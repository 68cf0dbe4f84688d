/*
 * Gives the wording of two drive pages as two objects of one shape, so that shared code can take
 * either without knowing which page it serves. Fixed texts are plain strings; those that depend on
 * a file or a path are functions.
 */
import type { CloudWords } from './cloud-pill.ts';
import { type DriveItem, getFileIcon, nameOfPath } from './records.ts';

/** The drive and its older template page work alike and speak differently. */
export interface DriveWords {
  absent: string;
  emptyFolder: string;
  /**
   * Infinity stands for no limit.
   */
  longestCrumb: number;
  folderMark: string;
  /**
   * Gets the whole file, so a page may choose the mark by name or use one mark for all.
   */
  fileMark: (file: DriveItem) => string;
  cloud: CloudWords;
  /** Stands before the reason of a request that got no answer. */
  browseFailed: string;
  recycled: (movedTo: string) => string;
  /** Without these a refusal is told in the backend's words. */
  denied?: { listing: string; change: string };
}

export const noAccess = 'Access denied. You don’t have access to this folder/site.';

export const driveWords: DriveWords = {
  absent: '-',
  emptyFolder: 'No files yet.',
  longestCrumb: 30,
  folderMark: 'DIR',
  fileMark: ({ name }) => getFileIcon(name),
  cloud: {
    asking: ['Pending', ''],
    synced: ['Cloud Synced', 'good'],
    missing: ['Pending', 'warn'],
    local: ['Local', ''],
    denied: ['Denied', 'bad'],
    error: ['Error', 'bad'],
  },
  browseFailed: 'X Browse failed: ',
  // Tells only the name at the end of the path, while the template page tells the path in full.
  recycled: (movedTo) => `OK Moved to recycle: ${nameOfPath(movedTo)}`,
  denied: {
    listing: [
      'Access denied.',
      'Copy/paste to your admin:',
      'Please assign me to the correct site(s) and ensure my role has permission kestrelbox.view.',
    ].join('\n\n'),
    change: noAccess,
  },
};

/**
 * Has no denied texts, so refusals here keep the backend's words. A missing cloud copy is "bad" on
 * this page and only a warning in driveWords.
 */
export const templateWords: DriveWords = {
  absent: '—',
  emptyFolder: 'No items found in this folder.',
  longestCrumb: Infinity,
  folderMark: '📁',
  fileMark: () => '📄',
  cloud: {
    asking: ['…', ''],
    synced: ['☁ Synced', 'good'],
    missing: ['☁ Missing', 'bad'],
    local: ['Local', ''],
    denied: ['Error', 'bad'],
    error: ['Error', 'bad'],
  },
  browseFailed: 'Browse failed: ',
  recycled: (movedTo) => `Moved to recycle: ${movedTo}`,
};
