import { html, nothing, type TemplateResult } from 'lit-html';
import { whileBusy } from '../../ui/busy.ts';
import { askText, tell } from '../../ui/dialogs.ts';
import {
  apiFetch,
  asText,
  getSiteBasics,
  openInNewTab,
  reasonOf,
  setPanelToast,
  showProgress,
  site,
} from './services.ts';

/** Asks the backend for a link that others open or scan, and hands it on. */
interface Invite {
  title: string;
  label: string;
  linkId: string;
  toastId: string;
  path: string;
  /** The reply's field that holds the link. */
  field: string;
  buttons?: TemplateResult;
  afterwards: () => unknown;
}

export const inviteCard = (invite: Invite) =>
  html`<section class="bv-card">
    <div class="bv-cardHeader"><h2>${invite.title}</h2></div>
    <div class="bv-cardBody">
      <label>
        ${invite.label}
        <input class="bv-input" id=${invite.linkId} readonly placeholder="Create QR invite to generate link" />
      </label>
      <div class="bv-buttons">
        <button
          class="bv-btn primary"
          @click=${({ currentTarget }: Event) =>
            whileBusy(currentTarget as HTMLButtonElement, 'Creating…', () => createInvite(invite))}
        >
          Create QR invite link
        </button>
        <button class="bv-btn" @click=${() => copyTextFrom(invite.linkId)}>Copy link</button>
        <button class="bv-btn" @click=${() => openUrlFrom(invite.linkId)}>Open link</button>
        ${invite.buttons ?? nothing}
      </div>
      <p class="bv-note" id=${invite.toastId} role="status"></p>
    </div>
  </section>`;

async function createInvite({ linkId, toastId, path, field, afterwards }: Invite) {
  try {
    const { siteId, siteName } = getSiteBasics();
    if (!site.companyId || !siteId) throw new Error('Missing company/site context');
    showProgress(toastId, 'Creating…');
    const body = { company_id: site.companyId, site_id: siteId, site_name: siteName || null };
    const link = asText((await apiFetch(path, { method: 'POST', body }))[field]);
    linkField(linkId).value = link;
    setPanelToast(toastId, link ? 'Invite created.' : 'Created (no link returned).', link !== '');
  } catch (error) {
    return setPanelToast(toastId, `Failed: ${reasonOf(error)}`, false);
  }
  void afterwards();
}

const linkField = (id: string) => document.getElementById(id) as HTMLInputElement;

export async function copyTextFrom(id: string) {
  const link = linkField(id).value.trim();
  if (!link) return tell('Nothing to copy');
  try {
    await navigator.clipboard.writeText(link);
  } catch {
    await askText('Copy this link:', link);
  }
}

export async function openUrlFrom(id: string) {
  const link = linkField(id).value.trim();
  if (link) openInNewTab(link);
  else await tell('No link available yet');
}
