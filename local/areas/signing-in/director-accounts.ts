import { asText } from '../../../src/runtime/text.ts';
import { area, forAnyone, refuse } from '../../area.ts';
import { demoCompany } from '../../demo.ts';
import { accountByEmail, accounts, addPerson, sealPassword } from '../../people.ts';
import { platformKind } from '../../store.ts';
import { isCode, newSecret } from './totp.ts';

/** The platform directors' own accounts, made and reset through links that they are sent. */

interface Link {
  purpose: 'setup' | 'reset';
  token: string;
  /** The account that a reset is for, or that a setup has begun. */
  email?: string;
  secret?: string;
}

const shortestPassword = 12;

const links = platformKind<Link>('director-links');
const refuseWith = (error: string) => refuse(400, error, { success: false });

function checkPassword(password: unknown): string {
  if (String(password ?? '').length < shortestPassword) throw refuseWith('Password must be at least 12 characters');
  return String(password);
}

export default area({
  routes: {
    'POST /api/director-auth/setup-account': forAnyone(({ store, body }) => {
      const link = links(store).first({ purpose: 'setup', token: String(body.setup_token) });
      if (!link) throw refuseWith('This setup link has been used or is not valid.');
      const email = asText(body.email);
      const password = checkPassword(body.password);

      const begun = link.email === email ? accountByEmail(store, email) : undefined;
      if (!begun && accountByEmail(store, email)) throw refuseWith('There is an account with this email already.');
      if (begun) accounts(store).change(begun.id, { password: sealPassword(password) });
      else {
        const name = email.split('@')[0] ?? email;
        const person = { company_id: demoCompany, email, contact_name: name, permissions: ['*'] };
        addPerson(store, { ...person, role: 'director' }, password);
      }
      const secret = newSecret();
      links(store).change(link.id, { email, secret });
      const label = encodeURIComponent(`Brontavel:${email}`);
      return {
        success: true,
        totp_secret: secret,
        qr_uri: `otpauth://totp/${label}?secret=${secret}&issuer=Brontavel`,
      };
    }),

    'POST /api/director-auth/verify-2fa-setup': forAnyone(({ store, body }) => {
      const link = links(store).first({ purpose: 'setup', email: String(body.email) });
      if (!link?.secret || !isCode(link.secret, String(body.totp_code))) {
        throw refuseWith('Invalid code. Please try again.');
      }
      links(store).remove(link.id);
      return { success: true };
    }),

    'POST /api/director-auth/reset-password': forAnyone(({ store, body }) => {
      const link = links(store).first({ purpose: 'reset', token: String(body.reset_token) });
      const account = link?.email ? accountByEmail(store, link.email) : undefined;
      if (!link || !account) throw refuseWith('This reset link has been used or is not valid.');
      accounts(store).change(account.id, { password: sealPassword(checkPassword(body.password)), failed_tries: 0 });
      links(store).remove(link.id);
      return { success: true };
    }),
  },

  greeting: (_, address) => `A new director's account is set up once at ${address}/director/setup?token=demonstration`,

  seed: ({ store, person }) => {
    links(store).add({ purpose: 'setup', token: 'demonstration' });
    links(store).add({ purpose: 'reset', token: 'demonstration', email: person('director').email });
  },
});
