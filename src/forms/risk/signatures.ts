import { html, nothing, render } from 'lit-html';
import { apiFetch, type ApiOptions, newestWins } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { tell } from '../../ui/dialogs.ts';

/** Asks the operatives of a site to sign a saved risk assessment, and follows their answers. */

interface SiteOperativeEntry {
  operative_id: string | number;
  name: string;
  company?: string;
}

interface SignatureRequest {
  form_id: string;
  form_instance_id: string | number;
  site: string;
  requested_by: string | null;
  operative_ids: string[];
}

interface SignatureTrackerRow {
  name?: string;
  status?: string;
  signed_at?: string;
}

/** What the requests need to know of the form they stand on. */
interface Assessment {
  formId: string;
  site(): string;
  requestedBy(): string;
  isSignedBySupervisor(): boolean;
}

interface Places {
  operatives: HTMLSelectElement;
  tracker: HTMLElement;
  /** The body of the table that is printed for people without a phone. */
  printed: HTMLElement | null;
}

const printedRows = [1, 2, 3, 4, 5, 6, 7, 8, 9];

/** These replies tell of success and refusal in their own fields, whatever the status. */
async function replyTo(path: string, options?: ApiOptions) {
  const { data } = await apiFetch(path, options);
  if (data.raw !== undefined) throw new Error('The reply is not readable');
  return data;
}

export function signatureRequests({ operatives, tracker, printed }: Places, assessment: Assessment) {
  /** Identifies the saved form; only a save on this page gives one. */
  let formInstanceId: string | number | undefined;
  const newestList = newestWins();
  const newestState = newestWins();

  const offer = (entries: readonly SiteOperativeEntry[]) =>
    operatives.replaceChildren(
      ...entries.map(
        ({ operative_id, name, company }) => new Option(company ? `${name} (${company})` : name, String(operative_id)),
      ),
    );
  const say = (text: string) => operatives.replaceChildren(new Option(text, ''));
  const track = (content: unknown) => render(content, tracker);

  async function loadSiteOperatives() {
    const isWanted = newestList();
    offer([]);
    const site = assessment.site();
    if (!site) return say('Select a site first');
    try {
      const data = await replyTo(`/api/site-operatives?${new URLSearchParams({ site })}`);
      // Somebody of the earlier site must not be asked to sign for this one.
      if (!isWanted()) return;
      if (data.success === true && Array.isArray(data.operatives)) offer(data.operatives);
      else say('No operatives found');
    } catch {
      if (isWanted()) say('Error loading operatives');
    }
  }

  const getSelectedOperativeIds = () => [...operatives.selectedOptions].map(({ value }) => value).filter(Boolean);

  async function sendForOperativeSignatures() {
    const ids = getSelectedOperativeIds();
    if (!assessment.isSignedBySupervisor()) return tell('Supervisor must sign first before sending to operatives.');
    if (!formInstanceId) {
      return tell('Click Save/Submit first so Brontavel creates a form instance ID, then send for signatures.');
    }
    if (ids.length === 0) return tell('Select at least 1 operative.');

    const request: SignatureRequest = {
      form_id: assessment.formId,
      form_instance_id: formInstanceId,
      site: assessment.site(),
      requested_by: assessment.requestedBy() || null,
      operative_ids: ids,
    };
    try {
      const data = await replyTo('/api/request-signatures', { method: 'POST', body: request });
      if (data.success !== true) return tell(data.message || 'Could not create signature requests.');
      await tell(`Sent to ${data.created === 0 ? 0 : data.created || ids.length} operatives.`);
    } catch {
      return tell('Network/server error sending signature requests.');
    }
    await refreshSignatureTracker();
  }

  async function refreshSignatureTracker() {
    const isWanted = newestState();
    if (!formInstanceId) return track('Save/Submit first to generate the form instance ID.');
    try {
      const query = new URLSearchParams({ form_instance_id: String(formInstanceId) });
      const data = await replyTo(`/api/signature-tracker?${query}`);
      if (!isWanted()) return;
      if (data.success !== true || !Array.isArray(data.requests)) return track('No requests found yet.');
      const requests: SignatureTrackerRow[] = data.requests;
      track(
        requests.length > 0
          ? html`<ul class="signatureStates">
              ${requests.map(stateOf)}
            </ul>`
          : 'No requests yet.',
      );
      if (printed)
        render(
          printedRows.map((row) => printedRow(row, requests[row - 1])),
          printed,
        );
    } catch {
      if (isWanted()) track('Error loading tracker.');
    }
  }

  return {
    loadSiteOperatives,
    refreshSignatureTracker,
    send: (button: HTMLButtonElement) => whileBusy(button, 'Sending...', sendForOperativeSignatures),
    saved(instanceId?: string | number) {
      if (instanceId) formInstanceId = instanceId;
    },
    reset() {
      formInstanceId = undefined;
      newestState();
      track('No signature requests yet.');
      return loadSiteOperatives();
    },
  };
}

const badges: Record<string, [tone: string, word: string]> = {
  signed: ['good', 'Signed'],
  declined: ['bad', 'Declined'],
};

const signedAt = ({ signed_at }: SignatureTrackerRow) => (signed_at ? new Date(signed_at).toLocaleString() : '');

function stateOf(request: SignatureTrackerRow) {
  const [tone, word] = badges[request.status ?? ''] ?? ['warn', 'Pending'];
  return html`<li>
    <div><b>${request.name || 'Operative'}</b> - <span class="bv-badge ${tone}">${word}</span></div>
    <div class="bv-meta">Signed at: ${signedAt(request) || '-'}</div>
  </li>`;
}

const printedRow = (number: number, request?: SignatureTrackerRow) =>
  html`<tr>
    <td>${number}</td>
    <td>${request?.name}</td>
    <td>${request ? request.status || 'pending' : nothing}</td>
    <td>${request && signedAt(request)}</td>
  </tr>`;
