import { html, nothing, type TemplateResult } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { asText } from '../../runtime/text.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId } from '../../ui/by-id.ts';
import { copyText } from '../../ui/clipboard.ts';
import { tell } from '../../ui/dialogs.ts';
import { setPanelToast, showProgress } from '../../ui/message-line.ts';
import { openInNewTab } from '../../ui/new-tab.ts';
import { qrCode } from '../../ui/qr-code.ts';
import { askBackend } from './requests.ts';
import { getSiteBasics, site } from './open-site.ts';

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
      <div id="${invite.linkId}Code" hidden></div>
    </div>
  </section>`;

async function createInvite({ linkId, toastId, path, field, afterwards }: Invite) {
  try {
    const { siteId, siteName } = getSiteBasics();
    if (!site.companyId || !siteId) throw new Error('Missing company/site context');
    showProgress(toastId, 'Creating…');
    const body = { company_id: site.companyId, site_id: siteId, site_name: siteName || null };
    const link = asText((await askBackend<Record<string, unknown>>(path, { method: 'POST', body }))[field]);
    linkField(linkId).value = link;
    void drawCode(byId(`${linkId}Code`), link);
    setPanelToast(toastId, link ? 'Invite created.' : 'Created (no link returned).', link !== '');
  } catch (error) {
    return setPanelToast(toastId, `Failed: ${reasonOf(error)}`, false);
  }
  void afterwards();
}

/** Without the picture the link can still be handed on. */
async function drawCode(place: HTMLElement, link: string) {
  const code = link && (await qrCode(link, 'QR code of the invite').catch(() => ''));
  place.replaceChildren(code);
  place.hidden = !code;
}

const linkField = (id: string) => document.getElementById(id) as HTMLInputElement;

async function copyTextFrom(id: string) {
  const link = linkField(id).value.trim();
  await (link ? copyText(link) : tell('Nothing to copy'));
}

async function openUrlFrom(id: string) {
  const link = linkField(id).value.trim();
  if (link) openInNewTab(link);
  else await tell('No link available yet');
}
