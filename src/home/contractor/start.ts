/*
 * Fills the figures on the contractor's home page and starts the short checklist for the user's
 * company. The panels load one request after another, and each line is written only when its
 * answer passes a check; otherwise the page's own text stays. The checklist does not wait for
 * them.
 */
import { signedInUser } from '../../runtime/me.ts';
import { firstText, safeArray, safeNumber } from '../../runtime/text.ts';
import { write } from '../../ui/by-id.ts';
import { fetchJson } from '../../ui/dashboard.ts';
import { bvChecklistInit } from '../checklist/checklist.ts';
import { shortChecklist } from '../checklist/items.ts';

interface Overview {
  counts?: { rams_versions?: number; toolbox_talks?: number; site_documents?: number };
}

interface StoragePing {
  ok?: boolean;
  success?: boolean;
  write_ok?: boolean;
}

/**
 * With 'no-store' the browser goes past its HTTP cache, so the counts are fetched afresh on each
 * load.
 */
const read = <T>(address: string, defaultValue: T) => fetchJson<T>(address, { cache: 'no-store' }, { defaultValue });

async function loadContractorPanels() {
  const overview = await read<Overview | null>('/api/contractor/overview', null);
  if (overview?.counts) {
    // The names on the left follow the order of the array, so both must change together.
    const [rams, toolbox, documents] = [
      overview.counts.rams_versions,
      overview.counts.toolbox_talks,
      overview.counts.site_documents,
    ].map((count) => safeNumber(count));
    write('kInsights', `Site packs: RAMS ${rams}, Toolbox ${toolbox}, Documents ${documents}`);
  }

  const { sessions } = await read<{ sessions?: unknown }>('/api/contractor/onboarding-sessions', { sessions: [] });
  const begun = safeArray(sessions).length;
  if (begun > 0) write('kPeopleInductions', `${begun} onboarding session(s).`);

  const { invites } = await read<{ invites?: unknown }>('/api/invites', { invites: [] });
  const invited = safeArray(invites).length;
  if (invited > 0) write('kInvites', `${invited} invite(s).`);

  const ping = await read<StoragePing | null>('/api/storage/ping', null);
  // One flag of the three is enough, but it must be exactly true.
  if (ping?.ok === true || ping?.success === true || ping?.write_ok === true) write('kKestrelbox', 'Connected.');
}

async function companyKey() {
  // Without a signed-in user both parts are undefined and the optional chaining below passes that
  // on.
  const { company, user } = (await signedInUser()) ?? {};
  return firstText(company?.company_id, company?.company_key, user?.company_key, user?.company_id);
}

void loadContractorPanels();
void bvChecklistInit(shortChecklist, companyKey);
