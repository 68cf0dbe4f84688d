import type { Page } from '@playwright/test';
import { olderSignatures } from '../../local/areas/signatures/records.ts';
import { drawWithFinger } from '../finger.ts';
import { answerDialog, expect, expectTold, test } from '../fixtures.ts';

const draw = (page: Page) => drawWithFinger(page.locator('canvas'), [0.2, 0.3], [0.5, 0.7], [0.8, 0.4]);
const submit = (page: Page) => page.locator('#submitButton').click();

const pages = [
  [
    '/operative/operative-sign-rams',
    '/api/rams/signature',
    'name operativeId ramsDocId signature timestamp',
    'RAMS signature submitted successfully!',
  ],
  [
    '/operative/operative-signature',
    '/api/signature/save',
    'name signature timestamp',
    'Signature submitted successfully!',
  ],
  [
    '/operative/rams-signature',
    '/api/rams/signature',
    'name operativeId ramsDocId signature timestamp',
    '✓ Signature submitted successfully!',
  ],
  [
    '/operative/signature_capture_html',
    '/api/save-rams-signature',
    'name operative_id rams_document_id signature',
    'Signature saved successfully!',
  ],
  ['/signature', '/api/save-signature', 'operative_id document_type signature_data', 'Signature saved.'],
] as const;

for (const [address, endpoint, fields, success] of pages) {
  test(`${address} speaks of success only when the backend has the signature`, async ({
    page,
    backend,
    demo,
    signInAs,
  }) => {
    const { id } = await signInAs('operative');
    await page.goto(address);
    for (const field of await page.locator('#signForm input').all()) {
      await field.fill((await field.getAttribute('id')) === 'operative-id' ? String(id) : 'Ann Lee');
    }
    await draw(page);
    const failing = backend.hold(`POST ${endpoint}`, { status: 200, body: '<html>Sign in to the site wifi</html>' });
    await submit(page);
    await failing.arrived;
    await expect(page.getByText(success)).toBeHidden();
    failing.release();
    await expect(page.getByRole('alert')).toContainText('Failed to save signature.');

    const [request] = await Promise.all([page.waitForRequest(`**${endpoint}`), submit(page)]);
    expect(Object.keys(request.postDataJSON()).join(' ')).toBe(fields);
    await expect(page.getByText(success)).toBeVisible();
    if (address === '/signature') await answerDialog(page, true);
    await submit(page);
    await expect(page.getByRole('alert')).toContainText(/^Please provide (your|a) signature/);
    expect(olderSignatures(demo).all()).toMatchObject([{ operative_id: id, name: 'Ann Lee' }]);
  });
}

test('a number that was refused for a slip is put right beside the same drawing', async ({ page, demo, signInAs }) => {
  const { id } = await signInAs('operative');
  await page.goto('/signature');
  await page.getByLabel('Operative ID').fill(`${id}9`);
  await draw(page);
  await submit(page);
  await expect(page.getByRole('alert')).toContainText('You can only sign for yourself');
  await page.getByLabel('Operative ID').fill(String(id));
  await submit(page);
  await expectTold(page, 'Signature saved.');
  expect(olderSignatures(demo).all()).toMatchObject([{ operative_id: id }]);
});

test('nobody signs for another, and signing out takes the copy off the device', async ({ page, signInAs }) => {
  const { id } = await signInAs('operative');
  await page.goto('/operative/operative-sign-rams');
  await submit(page);
  await expect(page.getByRole('alert')).toHaveText('Please enter your name');
  await page.getByLabel('Full Name').fill('Ann Lee');
  await page.getByLabel('Operative ID').fill(String(id + 1));
  await submit(page);
  await expect(page.getByRole('alert')).toHaveText('Please provide your signature');
  await draw(page);
  await submit(page);
  await expect(page.getByRole('alert')).toContainText('You can only sign for yourself');

  const copy = () => page.evaluate(() => localStorage.lastRAMSSignature);
  expect(await copy()).toContain('Ann Lee');
  await page.goto('/logout');
  await page.waitForURL((address) => address.pathname !== '/logout');
  await expect(async () => expect(await copy()).toBeUndefined()).toPass();
});
