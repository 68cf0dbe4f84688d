import { html, nothing, render } from 'lit-html';
import { getLastMe, signedInUser } from '../../../runtime/me.ts';
import { sessionKeys } from '../../../runtime/session.ts';
import { readStored } from '../../../runtime/stored.ts';
import { wireActions } from '../../../ui/actions.ts';
import { sampleMark } from '../../../ui/badge.ts';
import { byId, input, typed, write } from '../../../ui/by-id.ts';
import { tell } from '../../../ui/dialogs.ts';
import { showTab, wireTabs } from '../../../ui/tabs.ts';
import { currentSite, firstLetters, personName } from '../here.ts';
import { quickAnalyze } from '../requests.ts';
import { demoAnswer, type QuickAnalyzeResult } from './records.ts';
import { panelsOf } from './views.ts';

const tabs = byId('assistant-tabs');

function showProfile() {
  const name = personName() || 'Contract Manager';
  const role = readStored(sessionKeys.role) || 'Contract Manager';
  const company = readStored('userCompany') || getLastMe()?.company?.company_name || '-';
  write('avatar', firstLetters(name).toUpperCase());
  write('headerName', name);
  write('headerLine', [role, company, currentSite() || 'No Site Selected'].join(' • '));
  write('profileName', name);
  write('profileEmail', readStored(sessionKeys.email) || '-');
  write('profileRole', role);
  write('profileCompany', company);
}

function showPanel(name: string, content: unknown) {
  const panel = byId(`assistant-${name}-panel`);
  panel.querySelector('[data-at-first]')?.remove();
  render(content, panel);
}

function showAnswer(answer: QuickAnalyzeResult, { isSample = false } = {}) {
  const notice = html`<p class="bv-note bad" role="alert">
    ❌ Error connecting to AI service. Using demo data instead.
  </p>`;
  for (const [name, view] of Object.entries(panelsOf(answer))) {
    showPanel(
      name,
      html`${isSample && name === 'recommendations' ? notice : nothing}${isSample ? html`<p>${sampleMark}</p>` : nothing}${view}`,
    );
  }
}

async function analyze() {
  const [site, work] = [typed('aiSiteId'), typed('aiWorkDescription')];
  if (!site || !work)
    return tell('❌ Please enter both Site ID and Work Description').then(() =>
      input(site ? 'aiWorkDescription' : 'aiSiteId').focus(),
    );
  showTab(tabs, 'recommendations');
  showPanel(
    'recommendations',
    html`<div class="bv-empty" role="alert"><progress></progress>🤖 AI analyzing your project files...</div>`,
  );
  tabs.scrollIntoView({ block: 'center' });
  try {
    const { success, data, error } = await quickAnalyze(site, work);
    if (success) showAnswer(data!);
    else
      showPanel('recommendations', html`<p class="bv-note bad" role="alert">❌ Error: ${error || 'Unknown error'}</p>`);
  } catch {
    showAnswer(demoAnswer, { isSample: true });
  }
}

const aboutDrawings =
  '📐 Drawing Analysis Feature\n\nThis feature allows you to upload or reference project drawings.\n\nThe AI will:\n- Identify drawing disciplines (Electrical, Structural, etc.)\n- Detect work packages\n- Recommend relevant ISO forms\n\nComing soon!';

showProfile();
void signedInUser().then(showProfile);
if (currentSite()) input('aiSiteId').value = currentSite();
wireTabs(tabs);
wireActions(document.body, {
  analyze: { run: analyze, busy: 'Analyzing…' },
  analyzeDrawings: { run: () => tell(aboutDrawings) },
  editProfile: { run: () => tell('✏️ Profile editing feature coming soon!') },
});
