import { apiData } from '../../runtime/request.ts';
import { getStoredToken } from '../../runtime/session.ts';

/** The start of the field app. Nobody has to be signed in here; every module asks for itself. */

/** Only somebody who has signed in here before can have a token that needs renewing. Others may be known by a cookie. */
const read = <Reply>(path: string) =>
  apiData<Reply>(path, {
    token: getStoredToken() ? undefined : null,
    credentials: 'include',
    succeedsBy: 'no denial',
  });

interface AuthMe {
  user?: {
    email?: string;
    operative_email?: string;
    company_id?: string;
    companyId?: string;
    company_key?: string;
    companyKey?: string;
  };
}

interface Inbox {
  summary?: { total?: number };
  counters?: { outstanding_signatures?: number };
}

async function showWhoIsSignedIn() {
  const words = document.getElementById('subTxt')!;
  const login = document.getElementById('login');
  try {
    const { user = {} } = await read<AuthMe>('/api/auth/me');
    const email = user.email || user.operative_email;
    const company = user.company_id || user.companyId || user.company_key || user.companyKey;
    words.textContent = [email, company].filter(Boolean).join(' • ') || 'Logged out';
    login?.classList.remove('primary');
  } catch {
    words.textContent = 'Not logged in';
    login?.classList.add('primary');
  }
}

async function outstandingSignatures() {
  try {
    const address = '/api/operative/signatures/inbox?status=outstanding&filter=outstanding';
    const { summary, counters } = await read<Inbox>(address);
    const total = Number(summary?.total ?? counters?.outstanding_signatures ?? 0);
    return Number.isFinite(total) ? `${total} outstanding` : '—';
  } catch {
    return '—';
  }
}

async function main() {
  await showWhoIsSignedIn();
  document.getElementById('sigPill')!.textContent = await outstandingSignatures();
}

void main();
// Back from a module, the browser may show the page as it was left.
addEventListener('pageshow', ({ persisted }) => persisted && main());
