import { logoAddress } from '../../company/requests.ts';
import { normalizeSafeNextPath } from '../../runtime/next.ts';
import { apiData, newestWins } from '../../runtime/request.ts';
import { copyText } from '../../ui/clipboard.ts';
import { tell } from '../../ui/dialogs.ts';
import { knowsPosition, positionFix } from '../../ui/position.ts';
import type { FormPage } from './definition.ts';

/** What surrounds every form: its assignment, the company's look, the way back, connection and position. */

function getParams() {
  const parameters = new URLSearchParams(location.search);
  const read = (name: string) => parameters.get(name) ?? '';
  return {
    company_id: read('company_id'),
    operative_id: read('operative_id'),
    assignment_id: read('assignment_id'),
    form_id: read('form_id'),
    dashboard_url: read('dashboard_url'),
  };
}

/** Runs again after each reset, so that the assignment outlives it. */
export function setHiddenFields(page: FormPage) {
  const { company_id, operative_id, assignment_id, form_id } = getParams();
  const { code, codeFromLink } = page.definition;
  page.set('company_id', company_id);
  page.set('operative_id', operative_id);
  page.set('assignment_id', assignment_id);
  page.set('form_id', (codeFromLink && form_id) || code);
}

export const assignmentOf = (page: FormPage) => ({
  company_id: page.value('company_id'),
  operative_id: page.value('operative_id'),
  assignment_id: page.value('assignment_id'),
  dashboard_url: getParams().dashboard_url || companyDashboard,
});

interface CompanySettings {
  success?: boolean;
  settings?: { logo_url?: string; template_id?: string; dashboard_url?: string };
}

let companyDashboard = '';

/** A company that cannot be asked leaves the page as it is. */
export async function loadCompanySettings(page: FormPage) {
  const company = page.value('company_id');
  if (!company) return;
  const path = `/api/company-settings?company_id=${encodeURIComponent(company)}`;
  const reply = await apiData<CompanySettings>(path, { patience: 15_000 }).catch(() => null);
  if (reply?.success !== true || !reply.settings) return;
  const { logo_url, template_id, dashboard_url } = reply.settings;
  if (logo_url) document.querySelector<HTMLImageElement>('#companyLogo')!.src = logoAddress(logo_url);
  if (dashboard_url) companyDashboard = dashboard_url;
  if (template_id && page.definition.themed) {
    page.set('template_id', template_id);
    applyTemplate(template_id);
  }
}

function applyTemplate(template: string) {
  const theme = template === 'light' || template === 'blue' ? template : 'default_dark';
  document.documentElement.classList.toggle('bv-theme-dark', theme !== 'light');
  document.body.classList.remove('template-default_dark', 'template-light', 'template-blue');
  document.body.classList.add(`template-${theme}`);
}

export function goToDashboard() {
  const dashboard = [getParams().dashboard_url, companyDashboard].map((path) => normalizeSafeNextPath(path));
  const target = dashboard.find(Boolean) || document.referrer;
  if (target) location.assign(target);
  else history.back();
}

export async function shareForm() {
  const address = location.href;
  if (navigator.share) {
    // Somebody who closes the share sheet has changed their mind.
    await navigator.share({ title: document.title, text: 'Brontavel form link', url: address }).catch(() => undefined);
  } else if (await copyText(address, 'Copy link:')) {
    await tell('Link copied to clipboard!');
  }
}

export function updateConnChip(page: FormPage) {
  page.set('connText', navigator.onLine ? 'Online' : 'Offline');
  const dot = document.getElementById('connText')!.classList;
  dot.toggle('good', navigator.onLine);
  dot.toggle('bad', !navigator.onLine);
}

const startFix = newestWins();

/** `former` is the fix that holds if no better one comes. */
export async function captureGps(page: FormPage, former = '') {
  const isWanted = startFix();
  const setGeoPill = (text: string) => page.set('gpsText', `GPS: ${text}`);
  if (!knowsPosition()) {
    page.set('gps_json', '');
    return setGeoPill('Not supported');
  }
  setGeoPill('Checking...');
  const fix = await positionFix().then(JSON.stringify, () => former);
  if (!isWanted()) return;
  page.set('gps_json', fix);
  setGeoPill(fix ? `±${Math.round(JSON.parse(fix).accuracy_m)}m` : 'Blocked');
}
