import { wireActions } from '../../ui/actions.ts';
import { byId, write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { readyForPaper } from '../../ui/paper.ts';
import { knowsPosition, positionFix } from '../../ui/position.ts';
import { launchedSite } from '../library/here.ts';

const site = byId<HTMLSelectElement>('site');

const showSite = () => write('sitePill', site.selectedOptions[0]?.text ?? '--');
const showTime = () => write('deviceTime', new Date().toLocaleString());

async function showAccuracy() {
  if (!knowsPosition()) return write('geoPill', 'No GPS');
  try {
    write('geoPill', `±${Math.round((await positionFix()).accuracy_m)}m`);
  } catch {
    write('geoPill', 'Blocked');
    write(
      'geoHelp',
      'The position is blocked when this page is opened as a local file: serve it from a local web server instead.',
    );
  }
}

readyForPaper();
showTime();
setInterval(showTime, 30_000);
void showAccuracy();
site.addEventListener('change', showSite);
if (launchedSite()) {
  site.add(new Option(launchedSite(), launchedSite(), true, true));
  showSite();
}
wireActions(document.body, {
  print: { run: () => print() },
  saveDraft: { run: () => tell('Save draft: wire to /api/forms') },
  submit: { run: () => tell('Submit: wire to /api/forms') },
});
