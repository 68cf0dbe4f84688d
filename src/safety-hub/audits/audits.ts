import { html, render } from 'lit-html';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { options } from '../../ui/choices.ts';
import { emptyList } from '../../ui/list-card.ts';
import { wireNotices } from '../notices.ts';
import { openAuditForm, wireAuditForm } from './audit-form.ts';
import { auditRow } from './audit-view.ts';
import { auditsMatching, figuresOf } from './records.ts';
import { readAudits, seedFirstVisit, siteNames } from './storage.ts';

/** Also those that the company has no more: their audits are still here. */
async function loadSiteFilter() {
  const sites = await siteNames();
  render(options([...new Set([...sites, ...readAudits().map(({ site }) => site)])]), byId('siteFilter'));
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
void loadSiteFilter();
byId('search').addEventListener('input', drawRegister);
byId('btnFilter').addEventListener('click', drawRegister);
const newAuditButton = byId<HTMLButtonElement>('btnNewAudit');
newAuditButton.addEventListener('click', () =>
  whileBusy(newAuditButton, 'Loading sites…', async () => openAuditForm(await siteNames())),
);
wireAuditForm(drawRegister);
wireNotices();
drawRegister();
