import { reasonOf } from '../../runtime/request.ts';
import { getStoredToken, sessionKeys } from '../../runtime/session.ts';
import { wireActions } from '../../ui/actions.ts';
import { todayLocalISODate } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { downloadFile } from '../../ui/files.ts';
import { followSetting, toggleAuto } from './auto.ts';
import { showRunning } from './trip-card.ts';
import { renderList } from './trip-list.ts';
import { startTrip, stopTrip } from './trips.ts';

wireActions(document.body, {
  refresh: { run: main },
  export: { run: exportCsv, busy: 'Export CSV' },
  start: { run: () => startTrip(), busy: 'Starting…' },
  stop: { run: () => stopTrip(), busy: 'Stopping…' },
  auto: { run: toggleAuto },
});
main();
// After a sign-in in another tab the page follows its own user's setting, or says that it is somebody else's.
addEventListener('storage', ({ key }) => {
  if ((key === sessionKeys.email || key === sessionKeys.token) && getStoredToken()) main();
});

function main() {
  showRunning();
  followSetting();
  void renderList();
}

async function exportCsv() {
  try {
    await downloadFile('/api/mileage/trips/export.csv', `mileage_${todayLocalISODate()}.csv`, {
      credentials: 'include',
    });
  } catch (error) {
    await tell(`Export failed: ${reasonOf(error)}`);
  }
}
