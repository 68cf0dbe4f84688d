import { sitesOf } from '../../local/areas/sites/records.ts';
import { accountByEmail, addPerson, users, usersOnRecord } from '../../local/people.ts';
import { answerDialog, expect, press, pressAction, pressInMenu, test } from '../fixtures.ts';

const screen = '/admin-dashboard';

test('an administrator keeps users without changing what the list of roles does not know', async ({
  page,
  signInAs,
  backend,
}) => {
  const person = { company_id: 'NORTHGATE', email: 'ivy.stone@demo.example', contact_name: 'Ivy Stone' };
  const { id } = addPerson(backend.store, { ...person, role: 'contracts_manager' }, 'irrelevant');
  await signInAs('admin', { hosted: true });
  await page.goto(screen);
  await pressInMenu(page, 'Users');
  await page.getByRole('searchbox', { name: /Search users by name/ }).fill('ivy & co');
  await expect(page.getByText('No users found')).toBeVisible();
  await page.getByRole('searchbox', { name: /Search users by name/ }).fill('ivy');
  await page
    .getByRole('row', { name: /Ivy Stone/ })
    .getByRole('button', { name: 'Edit' })
    .click();

  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Name').fill(' ');
  await dialog.getByLabel('Email').fill('ivy stone@demo');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog.getByText('Name is required.')).toBeVisible();
  await expect(dialog.getByText('Valid email is required.')).toBeVisible();
  await dialog.getByLabel('Name').fill('Ivy Marsh');
  await dialog.getByLabel('Email').fill('ivy.marsh@demo.example');
  await dialog.getByLabel('Status').selectOption('Inactive');
  users(backend.store).change(id, { role: 'site_manager' });
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('row', { name: /Ivy Marsh/ })).toContainText('inactive');
  const saved = usersOnRecord(backend.store).first({ email: 'ivy.marsh@demo.example' })!;
  expect(saved, 'with the role that a colleague has given').toMatchObject({ role: 'site_manager', disabled: true });
  expect(accountByEmail(backend.store, 'ivy.marsh@demo.example')?.disabled).toBe(true);

  backend.interfere(`DELETE /api/users/${saved.id}`, { status: 500 });
  for (const failure of [true, false]) {
    await pressAction(page.getByRole('row', { name: /Ivy Marsh/ }), 'Delete');
    await answerDialog(page, true);
    if (!failure) break;
    await expect(page.getByText('Failed to delete user')).toBeVisible();
    await answerDialog(page, true);
  }
  await expect(page.getByText('No users found')).toBeVisible();
});

test('a site added in the console belongs to the chosen company', async ({ page, signInAs, backend }) => {
  await signInAs('platform_admin', { hosted: true });
  await page.goto(screen);
  await pressInMenu(page, 'Sites');
  await page.getByRole('button', { name: 'Add Site' }).dblclick();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Site Name').fill('Quay Street Roof');
  await dialog.getByLabel('Site Code').fill('CA-77');
  await dialog.getByLabel('Company').selectOption('Calder Roofing');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('row', { name: /Quay Street Roof/ })).toContainText('Calder Roofing');
  await expect(dialog).toBeHidden();
  const sites = sitesOf({ store: backend.store, company: 'CALDER' });
  expect(sites.first({ site_id: 'CA-77' })).toMatchObject({ site_name: 'Quay Street Roof' });

  await press(page, 'Add Site');
  await dialog.getByLabel('Site Name').fill('Another Roof');
  await dialog.getByLabel('Site Code').fill('ca-77');
  await dialog.getByLabel('Company').selectOption('Calder Roofing');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog.getByRole('alert')).toHaveText(
    'Failed to add site. Another site of this company has the code ca-77',
  );
});

test('the console’s own sign-in asks for the second step, and admits administrators only', async ({ page }) => {
  await page.goto(screen);
  const signIn = async (email: string) => {
    await page.getByRole('textbox', { name: 'Username (email)' }).fill(email);
    await page.getByRole('textbox', { name: 'Password' }).fill('demonstration');
    await page.getByRole('button', { name: 'Sign in' }).click();
  };
  await signIn('two.step@demo.example');
  await page.waitForURL(`**/2fa-verify?next=${encodeURIComponent(screen)}`);
  await page.evaluate(() => localStorage.clear());
  await page.goto(screen);
  await signIn('buyer@demo.example');
  await page.waitForURL((url) => url.pathname !== screen);
  await page.goto(screen);
  await page.waitForURL((url) => url.pathname !== screen);
});
