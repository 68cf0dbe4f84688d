import { readFileSync } from 'node:fs';
import { documentBlocks, siteDocuments, temporaryWorks } from '../../local/areas/safety-hub/records.ts';
import { answerDialog, expect, expectTold, isReadBy, press, test } from '../fixtures.ts';
import { applySite, ownSite } from './site.ts';

test.beforeEach(async ({ page, demo, signInAs }) => {
  await signInAs('site_manager');
  await applySite(page, ownSite(demo));
});

test('a plan is written block by block, loses no edit on the way, and becomes a PDF', async ({
  page,
  demo,
  backend,
}) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click();
  await page.goto('/safety-hub/cpp-builder');
  await press('Add');
  await expect(page.getByRole('dialog')).toContainText('Select a CPP first.');
  await answerDialog(page, true);
  await page.getByLabel('Select CPP').selectOption({ label: 'Construction Phase Plan (A v1)' });
  await page.getByPlaceholder('Block text').fill('First draft');
  await press('Add');
  const text = page.getByLabel('Text of section 2.1');
  await text.fill('Permit to dig');

  await page.getByLabel('Block type').selectOption('image');
  await page.getByLabel('Asset').fill('42');
  await press('Add');
  await expect(page.getByText('asset_id: 42')).toBeVisible();
  await expect(text).toHaveValue('Permit to dig');

  const version_id = siteDocuments(demo).first({ site_id: 'T-1', doc_type: 'CPP' })!.id;
  const { id } = documentBlocks(demo).first({ version_id })!;
  for (const failure of [{ cut: true }, { status: 200, body: {} }]) {
    backend.interfere(`PUT /api/blocks/${id}`, failure);
    await press('Save');
    await expect(page.getByRole('dialog')).toContainText('Save failed: ');
    await answerDialog(page, true);
    await expect(page.getByText('Not saved')).toBeVisible();
  }
  await press('Save');
  await expect(page.getByText('Not saved')).toBeHidden();

  // As on a phone, which saves a PDF and shows none.
  await page.evaluate(() => void Object.defineProperty(navigator, 'pdfViewerEnabled', { value: false }));
  const saved = page.waitForEvent('download');
  await press('PDF');
  const pdf = await saved;
  expect(pdf.suggestedFilename()).toBe('Construction Phase Plan T-1.pdf');
  expect(readFileSync(await pdf.path(), 'latin1')).toMatch(/^%PDF.*Permit to dig/s);
  await expect.poll(() => page.context().pages(), 'no window is left behind').toHaveLength(1);
});

test('a preset goes into the assessment, and one that fails says so', async ({ page, backend }) => {
  await page.goto('/safety-hub/manual-handling');
  await page.getByLabel('Select / Build MHA').selectOption({ index: 1 });
  await page.getByRole('button', { name: 'Slab lifting preset' }).click();
  await expect(page.getByLabel('Text of section MHA.2')).toHaveValue(/^Task: Slab lifting/);
  const version = await page.getByLabel('Select / Build MHA').inputValue();
  backend.interfere(`POST /api/document-versions/${version}/blocks`, { status: 500, body: 'Disk full' });
  await page.getByRole('button', { name: 'Kerbing preset' }).click();
  await expect(page.getByRole('dialog')).toContainText('Add failed: Disk full');
});

test('a plan closes when another window has applied another site, whether or not that one loads', async ({
  page,
  backend,
}) => {
  await page.goto('/safety-hub/cpp-builder');
  await page.getByLabel('Select CPP').selectOption({ index: 1 });
  await expect(page.getByText('No blocks yet.')).toBeVisible();
  await page.evaluate(() => localStorage.setItem('brontavel_site_id', 'NO-1002'));
  backend.interfere('GET /api/sites/NO-1002/documents', { cut: true });
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect(page.locator('#siteId')).toHaveText('NO-1002');
  await expect(page.locator('#docSelect option')).toHaveText(['— Select CPP —']);
  await expect(page.locator('#blocks')).toHaveText('Select a CPP first.');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await expect(page.getByRole('dialog')).toContainText('Select a CPP first.');
});

test('a plan that is being written stays open, whatever another window applies', async ({ page, demo, backend }) => {
  const version_id = siteDocuments(demo).add({ site_id: 'T-1', doc_type: 'CPP', title: 'Plan' }).id;
  const { id } = documentBlocks(demo).add({
    version_id,
    section_key: '2.1',
    block_type: 'text',
    content_text: '',
    sort_order: 1,
  });
  await page.goto('/safety-hub/cpp-builder');
  await page.getByLabel('Select CPP').selectOption({ index: 1 });
  const text = page.getByLabel('Text of section 2.1');
  await text.fill('Permit to dig');
  await page.evaluate(() => localStorage.setItem('brontavel_site_id', 'NO-1002'));
  backend.interfere(`PUT /api/blocks/${id}`, { cut: true });
  const listedAnew = page.waitForResponse('**/api/sites/T-1/documents');
  await press(page, 'Save');
  await expectTold(page, 'Save failed: ');
  await isReadBy(page, listedAnew);
  await press(page, 'Refresh');
  await expect(text).toHaveValue('Permit to dig');
  await press(page, 'Save');
  await expect(page.getByText('Not saved')).toBeHidden();
  await press(page, 'Refresh');
  await expect(page.locator('#siteId')).toHaveText('NO-1002');
});

test('temporary works are added trimmed, by their button alone, and saved as typed; adding keeps the edits of other rows', async ({
  page,
  demo,
}) => {
  const add = async (reference: string) => {
    await page.getByLabel('TW Ref').fill(reference);
    await page.getByPlaceholder('Title').fill(' Props ');
    await page.keyboard.press('Enter');
    await page.getByRole('button', { name: 'Add', exact: true }).click();
  };
  await page.goto('/safety-hub/temporary-works');
  await expect(page.getByText('No TW items yet.')).toBeVisible();
  await add('  ');
  await expect(page.getByRole('dialog')).toContainText('TW Ref and Title are required.');
  await answerDialog(page, true);
  await add('TW-1');
  await expect(page.getByLabel('Title of TW-1')).toHaveValue('Props');
  await page.getByLabel('Notes of TW-1').fill(' Hold point\nInspect ');
  await page.getByLabel('Status of TW-1').selectOption('checked');
  await add('TW-2');
  await expect(page.getByLabel('Title of TW-2')).toBeVisible();
  await page.getByRole('button', { name: 'Save' }).first().click();
  await expect(page.getByText('Not saved')).toBeHidden();
  expect(temporaryWorks(demo).first({ tw_ref: 'TW-1' })).toMatchObject({
    notes: ' Hold point\nInspect ',
    status: 'checked',
  });
});

test('saving a row keeps a status that the list of choices lacks, and what a colleague has noted', async ({
  page,
  demo,
}) => {
  const blank = { title: 'Props', category: '', designer: '', checker: '', notes: '' };
  const { id } = temporaryWorks(demo).add({ ...blank, site_id: 'T-1', tw_ref: 'TW-9', status: 'on hold' });
  await page.goto('/safety-hub/temporary-works');
  await expect(page.getByLabel('Status of TW-9')).toHaveValue('on hold');
  await page.getByLabel('Checker of TW-9').fill('R. Okoye');
  const noted = { designer: 'Pennine Design', notes: 'DO NOT LOAD before Friday' };
  temporaryWorks(demo).change(id, noted);
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByLabel('Notes of TW-9')).toHaveValue(noted.notes);
  expect(temporaryWorks(demo).get(id)).toMatchObject({ ...noted, checker: 'R. Okoye', status: 'on hold' });

  // A field on paper shows no more than fits into it.
  await page.evaluate(() => dispatchEvent(new Event('beforeprint')));
  await page.emulateMedia({ media: 'print' });
  await expect(page.getByText(noted.notes)).toBeVisible();
});
