import { readStoredJson, removeStored } from '../runtime/stored.ts';
import { safeArray } from '../runtime/text.ts';
import type { Tone } from '../ui/badge.ts';
import { byId } from '../ui/by-id.ts';
import { say } from './message.ts';
import { isStorageOnline } from './requests.ts';

const offlineUpdates = 'kestrelbox_offline_updates';

export function showBadge(id: 'connection' | 'syncNotice', text: string, tone: Tone) {
  Object.assign(byId(id), { textContent: text, className: `bv-badge ${tone}`, hidden: false });
}

export async function ping() {
  if (!(await isStorageOnline())) {
    showBadge('connection', 'X Offline', 'bad');
    // Nothing waits on this page to be sent later, so it must not promise that.
    return showBadge('syncNotice', 'Warning: Offline: the server does not answer', 'bad');
  }
  showBadge('connection', 'OK API Online', 'good');
  const synced = countOfflineUpdates();
  if (synced === 0) return;
  showBadge('syncNotice', `OK Synced ${synced} file(s)`, 'good');
  removeStored(offlineUpdates);
}

const countOfflineUpdates = () => safeArray(readStoredJson(offlineUpdates)).length;

/** Whatever nothing else has caught is told, so that a press never just does nothing. */
export function attachDiagnostics() {
  let last = '';
  const warn = (tag: string, kind: string, message: string) => {
    if (message === last) return;
    last = message;
    console.error(tag, message);
    say(`Warning: ${kind} error: ${message}`, 'bad');
  };
  addEventListener('error', (event) =>
    warn('[Kestrelbox]', 'JS', event.message || event.error?.message || 'Unknown error'),
  );
  addEventListener('unhandledrejection', ({ reason }) =>
    warn(
      '[Kestrelbox] unhandledrejection',
      'Promise',
      reason?.message || String(reason ?? '') || 'Unhandled rejection',
    ),
  );
}
