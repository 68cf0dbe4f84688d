import { html, render } from 'lit-html';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { options } from '../../ui/choices.ts';
import { dayFromToday } from '../../ui/dates.ts';
import { emptyList } from '../../ui/list-card.ts';
import { whenDayChanges } from '../../ui/today.ts';
import { wireNotices } from '../notices.ts';
import { openAuditForm, wireAuditForm } from './audit-form.ts';
import { auditRow } from './audit-view.ts';
import { auditsMatching, figuresOf } from './records.ts';
import { readAudits, seedFirstVisit, siteNames } from './storage.ts';

/** Asked for while there is a signal: nobody waits for them on site. */
let sites = siteNames();

/** None came when the page opened in a dead spot: an audit must not be filed under no site for that. */
async function sitesToAudit() {
  if ((await sites).length === 0) sites = siteNames();
  return sites;
}

/** Also those that the company has no more: their audits are still here. */
async function fillSiteFilter() {
  const audited = readAudits().map(({ site }) => site);
  render(options([...new Set([...(await sites), ...audited])]), byId('siteFilter'));
}

function drawRegister() {
  const audits = readAudits();
  const shown = auditsMatching(audits, {
    search: input('search').value,
    site: input('siteFilter').value,
    type: input('typeFilter').value,
    status: input('statusFilter').value,
  });
  render(
    shown.length > 0 ? html`<div class="bv-list">${shown.map(auditRow)}</div>` : emptyList('No audits found.'),
    byId('audits'),
  );
  for (const [name, count] of Object.entries(figuresOf(audits))) write(`kpi-${name}`, count);
}

seedFirstVisit();
void fillSiteFilter();
byId('search').addEventListener('input', drawRegister);
byId('btnFilter').addEventListener('click', drawRegister);
const newAuditButton = byId<HTMLButtonElement>('btnNewAudit');
newAuditButton.addEventListener('click', () =>
  whileBusy(newAuditButton, 'Loading sites…', async () => openAuditForm(await sitesToAudit())),
);
wireAuditForm(drawRegister);
wireNotices();
drawRegister();
// Actions run out overnight, and another window may have added an audit.
whenDayChanges(drawRegister, { today: dayFromToday });
addEventListener('storage', drawRegister);
