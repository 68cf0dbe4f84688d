import { render } from 'lit-html';
import { newestWins } from '../runtime/request.ts';
import { byId, write } from '../ui/by-id.ts';
import { fetchJson } from '../ui/dashboard.ts';
import { growingList } from '../ui/table.ts';
import { showTab, wireTabs } from '../ui/tabs.ts';
import { documentCard, type InboxFilter, inboxFilters, loading, notice } from './inbox-view.ts';
import { type SignatureInboxItem, withoutSignOffReturn } from './records.ts';

/** The page on which an operative finds what there is to sign. */

interface InboxReply {
  success?: boolean;
  error?: string;
  items?: (SignatureInboxItem | null)[];
  counters?: { outstanding_signatures?: number; signed_today?: number };
}

const list = byId('inbox');
const tabs = byId('filter-tabs');

const reasons: Record<string, string> = {
  operative_id_not_linked:
    'Your account is not linked to an operative profile yet. Please ask your admin to link your operative ID.',
};

const startRequest = newestWins();
let hasCounts = false;

async function load(filter: InboxFilter) {
  showTab(tabs, filter);
  render(loading, list);

  const isNewest = startRequest();
  const reply = await requestInbox(filter);
  if (!isNewest()) return;
  if (!reply) return showFailure('Could not load signatures right now. Please try again.', filter);
  if (reply.success !== true) {
    return showFailure(reasons[reply.error ?? ''] ?? 'Could not load signatures. Please try again.', filter);
  }
  hasCounts = true;
  showCounts(reply.counters?.outstanding_signatures ?? 0, reply.counters?.signed_today ?? 0);
  show(reply.items ?? [], filter);
}

function requestInbox(filter: InboxFilter): Promise<InboxReply | null> {
  const path = `/api/operative/signatures/inbox?filter=${encodeURIComponent(filter)}`;
  return fetchJson(path, { cache: 'no-store' }, { quiet: true, suppressStatuses: [404] });
}

function show(items: (SignatureInboxItem | null)[], filter: InboxFilter) {
  const documents = items.filter((item) => item !== null);
  const returnTo = location.pathname + location.search;
  if (documents.length > 0) {
    const view = (shown: number) => documents.slice(0, shown).map((item) => documentCard(item, returnTo));
    return render(growingList({ length: documents.length, view }), list);
  }
  const advice =
    filter === 'signed_recent' ? 'You have not signed anything recently.' : 'You have nothing outstanding right now.';
  render(notice('No items found.', advice), list);
}

function showCounts(outstanding: number | string, signedToday: number | string) {
  write('outstandingCount', outstanding);
  write('signedTodayCount', signedToday);
}

function showFailure(text: string, filter: InboxFilter) {
  // A zero would say that there is nothing to sign. What was counted before still holds.
  if (!hasCounts) showCounts('—', '—');
  const advice =
    filter === 'signed_recent' ? 'Try a different filter.' : 'If you think this is wrong, refresh and try again.';
  render(notice(text, advice), list);
}

const filterInAddress = () => {
  const wanted = new URLSearchParams(location.search).get('filter');
  return inboxFilters.find(([key]) => key === wanted)?.[0] ?? 'outstanding';
};

function choose(filter: string) {
  const query = new URLSearchParams(location.search);
  query.set('filter', filter);
  history.replaceState(history.state, '', `${location.pathname}?${query}`);
  void load(filterInAddress());
}

/** Whoever comes back from signing is told so once, and not again after a reload. */
function confirmSignature() {
  if (new URLSearchParams(location.search).get('signed') !== '1') return;
  byId('signedBanner').hidden = false;
  history.replaceState(history.state, '', withoutSignOffReturn(location));
}

wireTabs(tabs, choose);
confirmSignature();
void load(filterInAddress());
// The browser's own way back shows the page as it was left, with the document that has been signed since.
window.addEventListener('pageshow', ({ persisted }) => {
  if (persisted) void load(filterInAddress());
});
