import { backendBase } from '../../runtime/base.ts';
import { logout } from '../../runtime/sign-out.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { whenDayChanges } from '../../ui/today.ts';
import { applySuggestedExpiry, clear, recognise, wireCapture } from './capture.ts';
import { loadForecast } from './forecast.ts';
import { save } from './saving.ts';
import { reloadTable, wirePager } from './table.ts';

async function saveAndShow() {
  if (!(await save())) return;
  // On a phone the line has scrolled out of sight by the time the form is filled in.
  byId('status').scrollIntoView({ block: 'nearest' });
  void reloadTable();
}

async function removeServiceWorkers() {
  for (const registration of (await navigator.serviceWorker?.getRegistrations()) ?? []) {
    if (await registration.unregister()) console.log('Unregistered old service worker');
  }
}

wireActions(document.body, {
  takeFront: { run: () => input('front').click() },
  takeBack: { run: () => input('back').click() },
  recognise: { run: recognise, busy: 'Scanning…' },
  clear: { run: clear },
  suggestExpiry: { run: applySuggestedExpiry },
  save: { run: saveAndShow, busy: 'Saving…' },
  refresh: { run: reloadTable, busy: 'Loading…' },
  signOut: { run: logout },
});
wireCapture();
wirePager();
write('apiRoot', `API: ${backendBase()}/api`);
void removeServiceWorkers().catch(() => {});

if (!byId('forecastCard').hidden) {
  byId('trainingCost').parentElement!.hidden = false;
  void loadForecast();
}
// Cards run out overnight too.
whenDayChanges(reloadTable);
void reloadTable();
