import { apiFetch } from '../../runtime/request.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { firstText } from '../../runtime/text.ts';
import { byId, write } from '../../ui/by-id.ts';
import { logoAddress } from '../requests.ts';

/** The top bar takes the look of the company that invited, else that of the user's own. */

type Look = Partial<Record<'logo_url' | 'primary' | 'secondary' | 'accent', string>>;

interface InviteBranding extends Look {
  company_display_name?: string;
  company_name?: string;
  branding?: Look;
}

export async function loadBranding(invite: string) {
  write('inviteRef', invite ? `${invite.slice(0, 10)}...` : '-');
  byId('inviteChip').hidden = !invite;
  const sources = [
    invite && `/api/invite/${encodeURIComponent(invite)}/branding`,
    getStoredToken() && '/api/company/settings',
  ];
  try {
    for (const path of sources.filter(Boolean)) {
      const { ok, data } = await apiFetch<InviteBranding>(path);
      if (ok) return apply(data);
    }
  } catch (failure) {
    console.warn('Branding load failed:', failure);
  }
}

function apply(reply: InviteBranding) {
  const valueOf = (name: keyof Look) => firstText(reply.branding?.[name], reply[name]);
  write('companyName', firstText(reply.company_display_name, reply.company_name, 'Company Portal'));
  if (valueOf('logo_url')) byId<HTMLImageElement>('companyLogo').src = logoAddress(valueOf('logo_url'));
  for (const colour of ['primary', 'secondary', 'accent'] as const) {
    if (CSS.supports('color', valueOf(colour)))
      document.documentElement.style.setProperty(`--brand-${colour}`, valueOf(colour));
  }
}
