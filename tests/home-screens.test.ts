/*
 * Takes a new operative through first-time setup in the browser and checks the field home with and
 * without a signed-in user. People are changed and read directly in the backend's store, while
 * single replies are replaced to stage a refusal or a fixed number of signatures.
 */
import { users } from '../local/people.ts';
import { expect, test } from './fixtures.ts';

test('first-time setup keeps what was typed until the backend has it, and opens the home screen once', async ({
  page,
  backend,
  signInAs,
}) => {
  const person = users(backend.store).first({ email: 'harvey.stone@demo.example' })!;
  // The flag has to be set before the visit, as it is what diverts the dashboard to the setup.
  await signInAs(users(backend.store).change(person.id, { needs_onboarding: true, contact_name: '' })!);
  await page.goto('/operative/operative-dashboard');
  await expect(page).toHaveURL('/operative/operative-onboarding');

  backend.interfere('POST /api/operative/onboarding/complete', { status: 400, body: { error: 'Name is taken' } });
  await page.getByLabel('Full name').fill(' Harvey Stone ');
  await page.getByRole('button', { name: 'Finish setup' }).click();
  await expect(page.getByRole('alert')).toHaveText('Name is taken');
  // The refused text stays exactly as typed, spaces included; only the stored name is trimmed.
  await expect(page.getByLabel('Full name')).toHaveValue(' Harvey Stone ');

  await page.getByRole('button', { name: 'Finish setup' }).dblclick();
  await expect(page).toHaveURL('/operative/operative-dashboard');
  expect(users(backend.store).get(person.id)).toMatchObject({ contact_name: 'Harvey Stone', needs_onboarding: false });
  const sent = backend.requests.filter((request) => request === 'POST /api/operative/onboarding/complete');
  // One refused request and one from the double click: the second click must send nothing.
  expect(sent).toHaveLength(2);
});

test('the field home works without signing in', async ({ page }) => {
  await page.goto('/field/index');
  await expect(page.getByText('Not logged in')).toBeVisible();
  // Without a user there is no count, which a dash shows rather than a zero.
  await expect(page.getByRole('link', { name: /My Signatures/ })).toContainText('—');
});

test('the field home tells who is signed in and how much waits for a signature', async ({
  page,
  backend,
  signInAs,
}) => {
  await signInAs('operative');
  backend.interfere('GET /api/operative/signatures/inbox', {
    status: 200,
    body: { counters: { outstanding_signatures: 3 } },
  });
  await page.goto('/field/index');
  await expect(page.getByText('operative@demo.example • NORTHGATE')).toBeVisible();
  await expect(page.getByText('3 outstanding')).toBeVisible();
});
