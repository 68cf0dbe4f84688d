import { html, render } from 'lit-html';
import { byId, input, write } from '../../ui/by-id.ts';
import { askYesNo, tell } from '../../ui/dialogs.ts';
import { bvChecklistInit } from '../checklist/checklist.ts';
import { fullChecklist } from '../checklist/items.ts';
import { bvGetCompanyKey, loadCompanyProfileHint } from './company.ts';
import { countDemoRecords, readDemoRecords, removeDemoRecords, seedDemoRecords } from './demo-records.ts';
import { feedOf } from './feed.ts';
import { refreshInsights } from './insights-card.ts';

const search = input('feedSearch');
const site = byId<HTMLSelectElement>('siteSel');

function renderKPIs() {
  const { drafts, pendingSignatures, openTasks, plantDefects } = countDemoRecords(readDemoRecords());
  write('kDrafts', drafts);
  write('kPending', pendingSignatures);
  write('kTasks', openTasks);
  write('kDefects', plantDefects);
}

function renderFeed() {
  const items = feedOf(readDemoRecords(), site.value, search.value);
  const shown = items.length > 0 ? items : [{ title: 'No results', meta: 'Try changing site or search.' }];
  render(
    shown.map(
      ({ title, meta }) =>
        html`<div class="item">
          <span class="dot"></span>
          <div class="body">
            <div class="what">${title}</div>
            <div class="when">${meta}</div>
          </div>
        </div>`,
    ),
    byId('feed'),
  );
}

function refreshAll() {
  renderKPIs();
  renderFeed();
  return refreshInsights();
}

async function seedDemo() {
  if (!seedDemoRecords()) return;
  void refreshAll();
  await tell('Demo data seeded.');
}

async function clearDemo() {
  if (!(await askYesNo('Clear demo data for Forms/Tasks/Plant?', { verb: 'Clear demo data', isDestructive: true })))
    return;
  removeDemoRecords();
  void refreshAll();
}

/** Other screens link to the insights card. */
function handleHash() {
  if (location.hash.toLowerCase() !== '#insights') return;
  const card = byId('insights');
  card.classList.add('pointedOut');
  setTimeout(() => card.scrollIntoView({ behavior: 'smooth', block: 'start' }), 50);
  setTimeout(() => card.classList.remove('pointedOut'), 4000);
}

search.addEventListener('input', renderFeed);
// On a phone the feed is far below what is typed here.
search.addEventListener('keydown', ({ key }) => {
  if (key === 'Enter') byId('feed').scrollIntoView({ behavior: 'smooth', block: 'center' });
});
site.addEventListener('change', refreshAll);
byId('refreshAll').addEventListener('click', refreshAll);
byId('refreshInsights').addEventListener('click', refreshInsights);
byId('seedDemo').addEventListener('click', seedDemo);
byId('clearDemo').addEventListener('click', clearDemo);

void refreshAll();
// The checklist stands above the card, and moves it.
void loadCompanyProfileHint()
  .then(() => {
    void refreshInsights();
    return bvChecklistInit(fullChecklist, bvGetCompanyKey);
  })
  .finally(handleHash);
