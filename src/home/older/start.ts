/*
 * Starts the page: the tabs, the Add Site action and the chat at load, the sites at each opening
 * of their tab, and the directory at the first opening of its own.
 */
import { wireActions } from '../../ui/actions.ts';
import { byId } from '../../ui/by-id.ts';
import { showTab, wireTabs } from '../../ui/tabs.ts';
import { startChat } from './chat.ts';
import { startDirectory } from './directory.ts';
import { addSite, renderSites } from './sites.ts';

let hasDirectory = false;

function openTab(name: string) {
  // A map cannot measure a box that is hidden.
  if (name === 'projects') renderSites();
  // The flag keeps startDirectory from adding its listeners twice.
  if (name !== 'subcontractors' || hasDirectory) return;
  hasDirectory = true;
  startDirectory();
}

wireTabs(byId('older-tabs'), openTab);
// Opening the projects tab draws the added site; after Cancel nothing changes.
wireActions(document.body, {
  addSite: { run: async () => (await addSite()) && openTab(showTab(byId('older-tabs'), 'projects')) },
});
startChat();
