/*
 * Fills two dashboard counters from the signature inbox, at load and again when the browser
 * restores the page from its cache, and wires the sign-out link.
 */
import { logout } from '../../runtime/sign-out.ts';
import { safeNumber } from '../../runtime/text.ts';
import { write } from '../../ui/by-id.ts';
import { fetchJson } from '../../ui/dashboard.ts';

interface InboxCounters {
  counters?: { outstanding_signatures?: number; signed_today?: number };
}

async function loadOperativeDashboard() {
  const inbox = await fetchJson<InboxCounters | null>(
    '/api/operative/signatures/inbox?filter=outstanding',
    { cache: 'no-store' },
    { quiet: true, suppressStatuses: [404] },
  );
  // An absent reply and a reply without counters both end here.
  if (!inbox?.counters) {
    // A zero would say that there is nothing to sign.
    write('kActionsPending', '—');
    write('kDocs', '—');
    return;
  }
  const { outstanding_signatures, signed_today } = inbox.counters;
  write('kActionsPending', safeNumber(outstanding_signatures));
  write('kDocs', safeNumber(signed_today));
  // The second argument sets or removes the class by the figure, so a reload after the last
  // signature takes the warning away.
  document.getElementById('kActionsPending')?.classList.toggle('warn', safeNumber(outstanding_signatures) > 0);
}

document.getElementById('logoutLink')?.addEventListener('click', (event) => {
  // Stops the link's own navigation, leaving the next step to logout.
  event.preventDefault();
  logout();
});
void loadOperativeDashboard();
// Back from signing, the browser may show the page as it was left.
addEventListener('pageshow', ({ persisted }) => persisted && loadOperativeDashboard());
