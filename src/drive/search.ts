/*
 * Opens the search dialog by button or by Ctrl+K or Cmd+K, and after a short pause shows the same
 * samples whatever was typed.
 */
import { byId, input, typed } from '../ui/by-id.ts';
import { pause } from '../ui/timing.ts';

/** There is no search service yet: the dialog shows two samples, and says that they are samples. */

const dialog = byId<HTMLDialogElement>('search');

function showAIModal() {
  // While a dialog is open, this one or another, no second one is put on top.
  if (!document.querySelector('dialog[open]')) dialog.showModal();
  input('searchText').focus();
}

function showOnly(id: string) {
  for (const state of ['searchIdle', 'searching', 'searchSamples']) byId(state).hidden = state !== id;
}

async function runAISearch(event: Event) {
  event.preventDefault();
  if (!typed('searchText')) return;
  showOnly('searching');
  await pause(800);
  showOnly('searchSamples');
}

export function wireSearch() {
  byId('openSearch').addEventListener('click', showAIModal);
  byId('closeSearch').addEventListener('click', () => dialog.close());
  dialog.addEventListener('submit', runAISearch);
  addEventListener('keydown', (event) => {
    // Some keydown events, such as those from a browser's autofill, carry no key.
    if (!(event.ctrlKey || event.metaKey) || event.key?.toLowerCase() !== 'k') return;
    // Browsers may use this shortcut themselves.
    event.preventDefault();
    showAIModal();
  });
}
