/*
 * Turns a submitted registration into an account, a session, a user document and a company link,
 * in that order, and then leaves for the subcontractor screen. Each step is awaited or finished
 * before the next, so a failure keeps the visitor on the page.
 */
import { faultAt } from '../../people/forms.ts';
import { createAccount } from '../../people/hosted-account.ts';
import { linkByCompanyId } from '../../people/joining/requests.ts';
import { normalizeCompanyId } from '../../people/records.ts';
import { wireRegistration, writeAuthUserDocument } from '../../people/registering/self-registration.ts';
import { beginSession } from '../../runtime/owner.ts';
import { roleRoutes } from '../../runtime/roles.ts';
import { typed } from '../../ui/by-id.ts';
import { leaveFor } from '../../ui/leave.ts';

/** Company registration for pages that bring a `registerForm` of their own. The common page is `/register`. */

wireRegistration(async (email, password) => {
  const company_name = typed('companyName');
  const company_id = normalizeCompanyId(company_name);
  // Checked before createAccount, so a name that gives no company id creates no account.
  if (!company_id) throw faultAt('companyName', 'Please enter a company name.');

  const { uid, token } = await createAccount(email, password);
  beginSession(email, token);
  const company = { email, company_id, company_name };
  // The document records the role "subcontractor", while the company link below records
  // "subcontractor_admin".
  await writeAuthUserDocument(uid, { ...company, name: company_name, role: 'subcontractor' });
  await linkByCompanyId({ ...company, display_name: company_name, role: 'subcontractor_admin' });
  await leaveFor(roleRoutes.subcontractor);
});
