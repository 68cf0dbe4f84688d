import { readStored, writeStored } from '../../runtime/stored.ts';
import { asText } from '../../runtime/text.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { downloadFile } from '../../ui/files.ts';
import { changeFrom } from '../../ui/sending.ts';
import { readAppConfig } from '../requests.ts';
import { startForms } from './forms.ts';
import { loaderFor } from './loading.ts';
import { managedPanels, reload, startManagement } from './management.ts';
import { panels, renderAnalyticsTable } from './panels.ts';

/** The older company admin console: one page of panels that know nothing of each other. */

const demoKey = 'brontavel_demo_mode';

/** The flag switches no data. That all of it is a demonstration may be said only of a backend that holds nothing else. */
async function showDemoBanner() {
  const { env } = await readAppConfig().catch(() => ({ env: '' }));
  const isDemonstration = asText(env).toLowerCase() === 'development';
  byId('demoBanner').hidden = !isDemonstration;
  return isDemonstration;
}

async function enterDemoMode() {
  writeStored(demoKey, '1');
  await tell(
    (await showDemoBanner())
      ? 'Demo Mode enabled! You are now viewing a demo environment.'
      : "There is no demo environment here: this page shows and changes your company's real records.",
  );
}

function onPress(selector: string, run: (button: HTMLButtonElement) => unknown) {
  for (const button of document.querySelectorAll<HTMLButtonElement>(selector))
    button.addEventListener('click', () => run(button));
}

const wireLoad = (id: string, load: () => Promise<void>) =>
  onPress(`[data-loads="${id}"]`, (button) => whileBusy(button, 'Loading...', load));

for (const [id, panel] of Object.entries(panels)) {
  const load = loaderFor(id);
  wireLoad(id, () => load(panel));
}
for (const id of Object.keys(managedPanels) as (keyof typeof managedPanels)[]) wireLoad(id, () => reload(id));

const loadDetails = loaderFor('analyticsDetails');
onPress('[data-details]', ({ dataset: { details = '', title = '' } }) =>
  loadDetails({ path: details, view: (reply) => renderAnalyticsTable(title, reply) }),
);
onPress('[data-downloads]', (button) =>
  changeFrom(button, 'Downloading…', 'Error: ', () => downloadFile(button.dataset.downloads!)),
);
onPress('#enterDemoMode', enterDemoMode);
if (readStored(demoKey) === '1') void showDemoBanner();
startForms();
startManagement();
