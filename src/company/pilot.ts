/*
 * Fills the pilot page: a banner, the state of the API, and invitations to a chosen site. Three
 * independent requests start at load, so a failure of one does not hold up the others.
 * `loadMeAndSites` fills the site list, from which `createInvite` takes its site; the invitation
 * it gets goes to `setInviteOutput`, and the buttons for link and code copy their text back from
 * the page.
 */
import { companyIdOf, signedInUser } from '../runtime/me.ts';
import { apiData, apiResponse, newestWins, reasonOf } from '../runtime/request.ts';
import { asText, firstText, safeArray } from '../runtime/text.ts';
import { wireActions } from '../ui/actions.ts';
import { byId, input, write } from '../ui/by-id.ts';
import { copyText } from '../ui/clipboard.ts';
import { setPanelToast, showProgress } from '../ui/message-line.ts';
import { qrCode } from '../ui/qr-code.ts';
import { type ChoosableSite, offerSites } from '../ui/site-chooser.ts';
import { readAppConfig } from './requests.ts';

/** First steps of a company's pilot, and single-use invitations to one of its sites. */

interface JoinInvite {
  join_code?: string;
  join_path?: string;
}

type ListedSite = ChoosableSite & { job_no?: string };

const siteChoice = byId<HTMLSelectElement>('inviteSite');
const startLoad = newestWins();

const showFailure = (what: string, failure: unknown) =>
  setPanelToast('inviteMsg', `${what}: ${reasonOf(failure) || 'unknown error'}`, false);

async function initPilotBanner() {
  const { env, pilot_mode } = await readAppConfig();
  write('pilotBannerMeta', pilot_mode ? 'BRONTAVEL_PILOT_MODE=1' : `FLASK_ENV=${env}`);
  // Shown in pilot mode, or when the environment is 'development' in upper or lower case;
  // otherwise hidden.
  byId('pilotBanner').hidden = !pilot_mode && asText(env).toLowerCase() !== 'development';
}

async function probeHealth() {
  // A reply that comes through counts as online without a look at its status; a rejected request
  // counts as offline.
  const isOnline = await apiResponse('/api/health', { cache: 'no-store' }).then(Boolean, () => false);
  write('apiStatus', isOnline ? 'API: online' : 'API: offline');
  byId('apiStatus').classList.add(isOnline ? 'good' : 'bad');
}

/**
 * Throws for an unreadable account and for one without a company, so that neither looks like a
 * company with no sites.
 */
async function ownSites() {
  const me = await signedInUser();
  if (!me) throw new Error('Your account could not be read. Check your signal and try again.');
  const company_id = companyIdOf(me);
  if (!company_id) throw new Error('Missing company_id');
  const { sites } = await apiData<{ sites?: unknown }>('/api/sites/list', {
    query: { company_id },
    credentials: 'include',
  });
  return safeArray<ListedSite>(sites);
}

/**
 * A site with job_no 2001 and the name Mill Lane reads '2001 - Mill Lane'; one with only the id 7
 * reads 'Site 7'.
 */
const labelOf = ({ id, job_no, site_name, name }: ListedSite) =>
  `${job_no ? `${job_no} - ` : ''}${firstText(site_name, name, `Site ${id}`)}`;

async function loadMeAndSites() {
  const isNewest = startLoad();
  // Read before the list is emptied below, so that the earlier choice can be restored after a
  // reload.
  const earlier = siteChoice.value;
  const offerOnly = (none: string) => offerSites(siteChoice, [], { none, chosen: '' });
  showProgress('inviteMsg', 'Loading sites…');
  offerOnly('Loading…');
  try {
    const sites = await ownSites();
    // When a newer load has started, the list and the message line are its own, and this older
    // reply must not write over them.
    if (!isNewest()) return;
    if (sites.length === 0) {
      offerOnly('(No sites yet — create one first)');
      return setPanelToast('inviteMsg', 'No sites found. Create a site first, then generate an invite.', false);
    }
    // Ids are compared as text, because a select's value is text. If the earlier site is gone, the
    // first one is chosen.
    offerSites(siteChoice, sites, {
      label: labelOf,
      chosen: (sites.find(({ id }) => String(id) === earlier) ?? sites[0])?.id,
    });
    showProgress('inviteMsg', 'Ready. Select a site and generate an invite.');
  } catch (failure) {
    if (!isNewest()) return;
    offerOnly('(Unable to load sites)');
    showFailure('Could not load sites', failure);
  }
}

async function createInvite() {
  if (!siteChoice.value) return setPanelToast('inviteMsg', 'Select a site first.', false);
  const chosen = (id: string) => byId<HTMLSelectElement>(id).selectedOptions[0]?.text;
  // Taken before the request, while the selects still show what the body is made from.
  const caption = `${chosen('inviteType')} invite: ${chosen('inviteSite')}`;
  const body = {
    site_id: Number.parseInt(siteChoice.value, 10),
    type: input('inviteType').value,
    delivery_method: 'qr',
    expires_in: Number(input('inviteExpires').value),
    max_uses: 1,
  };
  showProgress('inviteMsg', 'Generating invite…');
  try {
    const { invite } = await apiData<{ invite?: JoinInvite }>('/api/invites', {
      method: 'POST',
      body,
      credentials: 'include',
    });
    if (!invite) throw new Error('Unexpected response');
    // Awaited, so the success message comes only once the code and the link stand on the page.
    await setInviteOutput(invite, caption);
    setPanelToast('inviteMsg', 'Invite generated. Share the QR/link/code.');
  } catch (failure) {
    showFailure('Failed to generate invite', failure);
  }
}

/** The caption tells later, and on paper, which site the invitation is for: the choice above may have changed. */
async function setInviteOutput({ join_code, join_path }: JoinInvite, caption: string) {
  const link = join_path ? location.origin + join_path : '';
  // An empty link skips the drawing, and a failed drawing becomes empty text: the code and link
  // below are written either way.
  const picture = link && (await qrCode(link, 'QR code of the join link', 220).catch(() => ''));
  byId('qrCode').replaceChildren(picture || 'No QR code could be drawn.');
  Object.assign(byId('invitedTo'), { textContent: caption, hidden: false });
  write('joinCode', join_code || '—');
  write('joinLink', link || '—');
  input('copyCode').disabled = !join_code;
  input('copyLink').disabled = !link;
}

async function copy(text: string, line: string, done: string) {
  const isCopied = await copyText(text, 'Copy this by hand:');
  setPanelToast(line, isCopied ? done : 'Copy failed (browser permissions).', isCopied);
}

wireActions(document.body, {
  loadMeAndSites: { run: loadMeAndSites },
  createInvite: { run: createInvite, busy: 'Generating…' },
  copyLink: { run: () => copy(byId('joinLink').textContent, 'inviteMsg', 'Copied join link.') },
  copyCode: { run: () => copy(byId('joinCode').textContent, 'inviteMsg', 'Copied join code.') },
  copyNeeds: { run: () => copy(input('needBox').value, 'needMsg', 'Copied to clipboard.') },
  print: { run: () => print() },
});
// Without the configuration the banner stays as the page has it.
initPilotBanner().catch(() => {});
void probeHealth();
void loadMeAndSites();
