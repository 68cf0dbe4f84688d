/*
 * Opens a company's account together with its first user, and lets the owner of a dormant account
 * switch it on again. A registration passes its field, password and known-address checks before it
 * writes anything. Then the company, the account and the membership are made in that order,
 * because each later step needs what the earlier one returned. A known address leads to a refusal
 * that tells the client whether to sign in or to reactivate. Both ways in end in the same reply,
 * which carries a fresh access token.
 */
import { asText } from '../../../src/runtime/text.ts';
import { area, type Asked, forAnyone, refuse } from '../../area.ts';
import { demoPassword, otherCompany } from '../../demo.ts';
import { accountByEmail, accounts, addAccount, type SavedUser, tryPassword, users } from '../../people.ts';
import type { Store } from '../../store.ts';
import { issueToken } from '../../tokens.ts';
import { foundCompany, joinCompany } from './membership.ts';
import { checkedEmail } from './records.ts';

/** A company opens its account. Its first user is its administrator. */

const required = {
  companyName: 'Company name',
  companyEmail: 'Company email',
  companyMobile: 'Mobile number',
  contactName: 'Contact name',
  companyAddress: 'Company address',
};

/**
 * The name is split at white space: "Mary Ann Lee" gives first_name "Mary" and last_name "Ann
 * Lee". A single word leaves last_name as an empty string.
 */
function welcome(store: Store, user: SavedUser) {
  const [first_name, ...others] = user.contact_name.split(/\s+/);
  const { id, role, email, company_id } = user;
  return {
    success: true,
    access_token: issueToken(store, user),
    user: { id, role, email, company_id, first_name, last_name: others.join(' ') },
  };
}

/** An owner whose account was switched off may open it again. Somebody whom a company has disabled may not. */
const dormantOwner = (store: Store, uid: string) =>
  accounts(store).first({ uid })?.dormant ? users(store).first({ uid, role: 'company_admin' }) : undefined;

/**
 * Returns quietly only when no account has this address; otherwise it ends in a 409. The extra
 * fields tell the client which way to go on: can_reactivate comes with the user_id that reactivate
 * expects in its body.
 */
function refuseKnownAddress(store: Store, email: string) {
  const account = accountByEmail(store, email);
  if (!account) return;
  const owner = dormantOwner(store, account.uid);
  if (owner) {
    const message = 'This account exists but is deactivated.';
    throw refuse(409, message, { can_reactivate: true, user_id: owner.id, message });
  }
  const message = 'Sign in, or reset your password.';
  throw refuse(409, 'An account with this email already exists.', { can_login: true, login_url: '/login', message });
}

function register({ store, body }: Asked) {
  // The labels are checked in the order of the object above, so the reply names the first missing
  // field only.
  for (const [field, label] of Object.entries(required)) {
    if (!asText(body[field])) throw refuse(400, `${label} is required.`);
  }
  const email = checkedEmail(body.companyEmail);
  // A password that is missing becomes an empty string and fails on its length. The confirmation
  // is compared as it was sent, without conversion to text.
  const password = String(body.password ?? '');
  if (password.length < 8) throw refuse(400, 'Password must be at least 8 characters.');
  if (password !== body.confirmPassword) throw refuse(400, 'Passwords do not match.');
  refuseKnownAddress(store, email);

  const mobile = asText(body.companyMobile);
  const { company_id } = foundCompany(store, {
    company_name: asText(body.companyName),
    registration: {
      number: asText(body.companyReg),
      address: asText(body.companyAddress),
      landline: asText(body.companyLandline),
      email,
      mobile,
    },
  });
  const owner = { company_id, contact_name: asText(body.contactName), mobile, source: 'registration' };
  // The role matters later too: dormantOwner finds an owner by 'company_admin', so a first user
  // with another role could not reactivate the account.
  return welcome(store, joinCompany(store, addAccount(store, email, password), { ...owner, role: 'company_admin' }));
}

/** The user's number is no secret: only the account's own password proves who asks. */
function reactivate({ store, body }: Asked) {
  // The number sent serves only to reach a uid. From there on the work is done with the
  // company_admin record that dormantOwner finds for that uid.
  const owner = dormantOwner(store, users(store).get(body.user_id)?.uid ?? '');
  const account = owner && accounts(store).first({ uid: owner.uid });
  // An unknown number, an account that is not dormant and a wrong password get the same answer, so
  // the reply does not tell which it was. The password is tried only once a dormant owner has been
  // found.
  if (!owner || !account || tryPassword(store, account, body.password) !== 'right') {
    throw refuse(403, 'Use the password that the account had, or reset it first.');
  }
  // With dormant cleared, dormantOwner no longer finds this owner, so a second call is refused.
  accounts(store).change(account.id, { dormant: false, disabled: false });
  return { ...welcome(store, owner), message: 'Your account is active again.' };
}

export default area({
  routes: {
    'POST /auth/register-subcontractor': forAnyone((asked) => asked.store.together(() => register(asked))),
    // The early front door's form names no role, so it makes no account: it leads on to the choice of one.
    'POST /register': forAnyone(({ origin }) => Response.redirect(`${origin}/register`, 303)),
    'POST /auth/reactivate-account': forAnyone(reactivate),
  },
  // Gives the demonstration an account that can be reactivated. It needs the company_admin role as
  // well as the dormant flag, or dormantOwner would pass it over.
  seed({ store }) {
    const account = addAccount(store, 'dormant@calder.example', demoPassword);
    joinCompany(store, account, { company_id: otherCompany, role: 'company_admin', contact_name: 'Neil Calder' });
    accounts(store).change(account.id, { dormant: true, disabled: true });
  },
});
