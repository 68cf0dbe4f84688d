/*
 * Runs the operator console from sign-in check to exports. Loading the module wires the controls
 * and starts boot, which asks the server who is signed in, applies the address list, reveals the
 * cards and then loads the overview and the companies. The last overview and the last company rows
 * are kept in module state, so that the chart can be redrawn and the export written without
 * another request. Tabs switch panels and trigger their own loads.
 */
import { render } from 'lit-html';
import { startEnterpriseShell } from '../../layouts/frame/enterprise-shell.ts';
import { beginSession } from '../../runtime/owner.ts';
import { forgetHostedSignIns, sessionKeys } from '../../runtime/session.ts';
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { settings } from '../../runtime/settings.ts';
import { refuseUnderAnotherName } from '../../runtime/somebody-else.ts';
import { readStored, removeStored, writeStored } from '../../runtime/stored.ts';
import { safeArray } from '../../runtime/text.ts';
import { byId } from '../../ui/by-id.ts';
import { whileBusy } from '../../ui/busy.ts';
import { hideErrorBanner } from '../../ui/dashboard-notices.ts';
import { utcDay } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { saveFile } from '../../ui/save-file.ts';
import {
  billingText,
  companiesCsv,
  type CompanyBilling,
  companyRows,
  type DirectorCompanyRow,
  messageRow,
} from './companies.ts';
import { loadFinance } from './finance.ts';
import { loadHealth } from './health.ts';
import { type DirectorOverview, drawOverviewChart, figures, seatPrice } from './overview.ts';
import { api, type DirectorMe, emailOf, isPrivacyMode, sayToast } from './request.ts';
import { wireSetupRecords } from './setup-records.ts';
import { wireSupport } from './support.ts';

/** The operator console: who may enter, its tabs, and its two first views. */

let overview: DirectorOverview = {};
/**
 * Holds the rows now on screen; the export reads them from here.
 */
let companiesCache: DirectorCompanyRow[] = [];

wireButtons();
wireSetupRecords();
wireSupport(loadCompanies);
startEnterpriseShell();
// boot runs up to its first await before isAllowed and startCompanies further down have their
// values, so nothing ahead of that await may use them.
void boot();

async function boot() {
  if (!readStored(sessionKeys.token)) return showSignedOut('');
  try {
    // A refusal throws here and ends in the catch, which shows the reason on the access card. The
    // loads after the try block are then not reached.
    const director = await api<DirectorMe>('/api/director/me');
    // A late answer is about the director, and the session may be somebody else's by now.
    refuseUnderAnotherName();
    const email = emailOf(director);
    if (!isAllowed(email)) return turnAway();
    const name = String(director.user?.contact_name || director.contact_name || '').trim();
    if (email) beginSession(email);
    if (name) writeStored(sessionKeys.name, name);
    showSignedIn(email || 'Director');
  } catch (error) {
    return showSignedOut(reasonOf(error));
  }
  // loadOverview handles its own failed request, so the companies are still asked for afterwards.
  await loadOverview();
  await loadCompanies().catch((error: Error) => sayToast(error.message || 'Failed to load companies'));
}

/**
 * Reached after the server has accepted the token. The list narrows access further: an empty list
 * or a reply without an address passes. The address is put in lower case but the list is compared
 * as it stands, so its entries need to be lower case.
 */
const isAllowed = (email: string) =>
  !email || settings.directorEmails.length === 0 || settings.directorEmails.includes(email.toLowerCase());

function turnAway() {
  showSignedOut('Not authorized for the directors portal.');
  removeStored(sessionKeys.token);
  forgetHostedSignIns();
  // Replacing the history entry keeps the Back button from returning to this page.
  location.replace('/');
}

function showSignedOut(message: string) {
  byId('checking').hidden = true;
  byId('accessCard').hidden = false;
  byId('accessMessage').textContent = message;
  // Whoever is signed in, but not as a director, must be able to leave.
  byId('bvLogoutBtn').hidden = !readStored(sessionKeys.token);
}

function showSignedIn(account: string) {
  byId('checking').hidden = true;
  byId('accessCard').hidden = true;
  byId('tabBar').hidden = false;
  byId('bvLogoutBtn').hidden = false;
  byId('accountEmail').textContent = account;
  byId('bvUserLabel').textContent = account;
  byId('snapshotCard').hidden = false;
  byId('companiesCard').hidden = false;
}

function showOverview(shown: DirectorOverview) {
  overview = shown;
  // Price, figures and chart are all drawn from the same object, so they cannot disagree with each
  // other.
  byId('seatPrice').textContent = seatPrice(overview);
  render(figures(overview), byId('figures'));
  drawOverviewChart(byId<HTMLCanvasElement>('overviewChart'), overview);
}

async function loadOverview() {
  hideErrorBanner();
  // Blanks the old numbers before asking, so a failed request does not leave earlier figures
  // looking current.
  showOverview({});
  try {
    showOverview(await api<DirectorOverview>('/api/director/overview'));
  } catch {
    // The reason stands in the banner, and the figures at nothing.
  }
}

const startCompanies = newestWins();

async function loadCompanies() {
  // Refresh, the tab and a purge can each start a load. An overtaken one leaves without touching
  // the table or the rows kept for export.
  const isWanted = startCompanies();
  const table = byId('companyRows');
  render(messageRow('Loading…'), table);
  try {
    const reply = await api<{ companies?: DirectorCompanyRow[] }>('/api/director/companies');
    if (!isWanted()) return;
    companiesCache = safeArray(reply.companies);
    render(companyRows(companiesCache, isPrivacyMode(), showBilling), table);
  } catch (error) {
    if (!isWanted()) return;
    // The export must not offer rows that the screen no longer shows.
    companiesCache = [];
    render(messageRow('The companies could not be loaded. Please press Refresh.'), table);
    // Thrown on so that each caller decides what to say: boot shows a message, refresh leaves out
    // 'Refreshed', and the tab stays quiet.
    throw error;
  }
}

function showBilling(id: number, button: HTMLButtonElement) {
  void whileBusy(button, 'Billing', async () => {
    // Caught inside the busy work, because nothing waits for the promise outside and a rejection
    // would go unhandled.
    try {
      await tell(billingText(await api<CompanyBilling>(`/api/director/company/${Number(id)}/billing`)));
    } catch (error) {
      sayToast(reasonOf(error));
    }
  });
}

function exportCsv() {
  // The day is taken in UTC, so near midnight the file name can differ from the local date.
  const today = utcDay(new Date());
  // Uses the same privacy flag as the table, so the file follows the mode the page is in. Before a
  // load has succeeded there are no rows to export.
  saveFile(`brontavel-companies-${today}.csv`, companiesCsv(companiesCache, isPrivacyMode()), 'text/csv;charset=utf-8');
}

async function refresh() {
  // The two start in this order: loadOverview hides the old banner before loadCompanies sends
  // anything, so it cannot wipe a message from this round.
  await Promise.all([loadOverview(), loadCompanies()]);
  sayToast('Refreshed');
}

function switchMainTab(name: string) {
  for (const opener of document.querySelectorAll<HTMLElement>('[data-tab]')) {
    // Null removes the attribute, which leaves one current tab for assistive technology.
    opener.ariaCurrent = opener.dataset.tab === name ? 'page' : null;
  }
  for (const panel of document.querySelectorAll<HTMLElement>('[data-tab-panel]')) {
    panel.hidden = panel.dataset.tabPanel !== name;
  }
  // Drawn again from the kept overview once its panel is visible, without a new request.
  if (name === 'overview') drawOverviewChart(byId<HTMLCanvasElement>('overviewChart'), overview);
  if (name === 'health') void loadHealth();
  if (name === 'finance') void loadFinance();
  // The card is hidden until sign-in has succeeded, so a tab click before that asks for nothing.
  if (name === 'companies' && !byId('companiesCard').hidden) loadCompanies().catch(() => {});
}

function wireButtons() {
  for (const opener of document.querySelectorAll<HTMLElement>('[data-tab]')) {
    opener.addEventListener('click', () => switchMainTab(opener.dataset.tab!));
  }
  const refreshButton = byId<HTMLButtonElement>('refreshBtn');
  refreshButton.addEventListener('click', () => {
    // A failed load has already put its reason on the page; the catch just keeps the rejection
    // from going unhandled.
    whileBusy(refreshButton, 'Refresh', refresh).catch(() => {});
  });
  byId('runChecksBtn').addEventListener('click', () => loadHealth(true));
  byId('refreshFinanceBtn').addEventListener('click', () => loadFinance(true));
  byId('exportBtn').addEventListener('click', exportCsv);
  addEventListener('resize', () => drawOverviewChart(byId<HTMLCanvasElement>('overviewChart'), overview));
}
