import { html, nothing, render } from 'lit-html';
import { createInductionLink } from '../induction/requests.ts';
import { newestWins, reasonOf, withQuery } from '../runtime/request.ts';
import { wireActions } from '../ui/actions.ts';
import { byId, input, typed } from '../ui/by-id.ts';
import { tell } from '../ui/dialogs.ts';
import { isWebAddress } from '../ui/new-tab.ts';
import { wireTabs } from '../ui/tabs.ts';

const context = () => ({ company_id: typed('company_id'), site_id: typed('site_id'), site_name: typed('site_name') });

/** The frames are built without an address: with one they would begin to load unfiltered, only to start again. */
const frames = document.querySelectorAll<HTMLIFrameElement>('iframe[data-address]');

const startLink = newestWins();

/** A link names no site: the last site's must not pass for this one's, even if it is still on its way. */
function dropLink() {
  render(nothing, byId('inductionLink'));
  return startLink();
}

function apply() {
  dropLink();
  for (const frame of frames) {
    const [path = ''] = frame.dataset.address!.split('?');
    frame.src = withQuery(path, { ...context(), portal: 'contractor' });
  }
}

async function createLink() {
  const { company_id, site_id, site_name } = context();
  if (!company_id || !site_id) return tell('Please set Company ID and Site ID first.');
  const isWanted = dropLink();
  try {
    const link = (await createInductionLink({ company_id, site_id, site_name: site_name || null })).induction_url;
    if (!isWanted()) return;
    const created = isWebAddress(link)
      ? html`Induction link: <a href=${link} target="_blank" rel="noopener noreferrer">${link}</a>`
      : 'Created (no link returned).';
    render(html`<p class="bv-note good">${created}</p>`, byId('inductionLink'));
  } catch (error) {
    await tell(reasonOf(error));
  }
}

const asked = new URLSearchParams(location.search);
for (const name of Object.keys(context())) input(name).value = asked.get(name) ?? '';
if (Object.values(context()).some(Boolean)) apply();
else for (const frame of frames) frame.src = frame.dataset.address!;
for (const name of ['company_id', 'site_id']) input(name).addEventListener('input', dropLink);
wireTabs(byId('hub-tabs'));
wireActions(document.body, { apply: { run: apply }, createLink: { run: createLink, busy: 'Creating…' } });
