import { isLocalDevelopment } from '../runtime/page.ts';
import { apiFetch } from '../runtime/request.ts';
import { byId } from '../ui/by-id.ts';

/** What the pages for the platform directors' own accounts share. */

interface DirectorReply {
  success?: boolean;
  error?: string;
  totp_secret?: string;
  qr_uri?: string;
}

export const shortestDirectorPassword = 12;

const parameters = new URLSearchParams(location.search);

/** From the link that the director was sent. */
export const linkToken = parameters.get('token');

/** These accounts belong to the origin that serves the page, whatever backend the other screens use. */
function directorAuthBase() {
  const override = isLocalDevelopment() && parameters.get('apiBase');
  return override || `${location.origin}/api/director-auth`;
}

/** The reply's `success` decides, not its status. Throws when there is no readable reply. */
export async function askDirectorAccounts(request: string, body: object): Promise<DirectorReply> {
  const { status, data } = await apiFetch<DirectorReply>(`${directorAuthBase()}/${request}`, {
    method: 'POST',
    token: null,
    body,
  });
  if (!data || 'raw' in data) throw new Error(`the answer could not be read (HTTP ${status})`);
  return data;
}

/** The page's one alert; a newer one never goes with an older one's time. */
export function alerts(ms: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (text: string, tone: 'bad' | 'good' = 'bad') => {
    const message = document.createElement('p');
    message.className = `bv-note ${tone}`;
    message.textContent = text;
    const box = byId('alertBox');
    box.replaceChildren(message);
    clearTimeout(timer);
    timer = setTimeout(() => box.replaceChildren(), ms);
  };
}
