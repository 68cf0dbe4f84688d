import { companyIdOf, getLastMe, loadMe } from '../../runtime/me.ts';
import { tell } from '../../ui/dialogs.ts';
import { getUrlState } from './address.ts';
import { refreshDashboard } from './dashboard.ts';
import { scrollToModule } from './navigation.ts';
import { apiFetch, asText, reasonOf, site } from './services.ts';
import {
  initCommercialSubTabs,
  initSafetySubTabs,
  initTabs,
  showCommercialSubtab,
  showSafetySubtab,
  showTab,
} from './tabs.ts';

async function start() {
  site.sitePk = asText(new URLSearchParams(location.search).get('site_pk'));
  initTabs();
  initSafetySubTabs();
  initCommercialSubTabs();
  // The guard renews an expired sign-in first; asking beside it would fail.
  site.me = getLastMe() ?? (await loadMe());
  site.companyId = companyIdOf(site.me);
  const { site: record } = await apiFetch(`/api/sites/${site.sitePk}`);
  site.record = record ?? {};
  document.getElementById('hdrSiteName')!.textContent = site.record.site_name ?? 'Site';
  site.isStarting = false;
  void refreshDashboard();
  await applyCommandCentreStateFromUrl();
}

async function applyCommandCentreStateFromUrl() {
  const { tab, safety_subtab, comm_subtab, scroll } = getUrlState();
  await showSafetySubtab(safety_subtab, false);
  await showCommercialSubtab(comm_subtab, false);
  await showTab(tab, false);
  if (scroll) scrollToModule(scroll);
}

start().catch((error) => tell(`Failed to load: ${reasonOf(error)}`));
