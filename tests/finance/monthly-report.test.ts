import { driveFiles } from '../../local/areas/drive/records.ts';
import { sitesOf } from '../../local/areas/sites/records.ts';
import { users } from '../../local/people.ts';
import type { Reach } from '../../local/store.ts';
import { issueToken } from '../../local/tokens.ts';
import { answerDialog, expect, expectTold, press, test } from '../fixtures.ts';

const filed = (demo: Reach) => driveFiles(demo).all(({ folder }) => folder.startsWith('Monthly reports'));

test.beforeEach(async ({ page, signInAs }) => {
  await signInAs('qs');
  await page.goto('/subcontractor/mcr-generator');
  await page.getByLabel('Report Month').fill('2020-03');
  await page.getByLabel('Job / Project').selectOption('JOB002');
});

test('a programme becomes one approved PDF in the drive', async ({ page, demo }) => {
  await press(page, 'Upload Programme');
  await expectTold(page, 'Upload & Parse');
  await expect(page.getByText('Please select a file')).toBeVisible();
  const buffer = Buffer.from('Task,Location,Start,Finish\n<b>Piling</b>,Block B,2020-03-02,2020-04-10');
  await page.getByLabel('Select Programme File').setInputFiles({ name: 'b.csv', mimeType: 'text/csv', buffer });
  await answerDialog(page, true);
  await expectTold(page, 'Success! 1 tasks imported');
  await press(page, 'Generate MCR');
  await expectTold(page, 'MCR generated successfully!');
  await expect(page.locator('#works')).toContainText('<b>Piling</b>');

  await press(page, 'Approve & Generate PDF');
  await expectTold(page, 'JOB002, 2020-03', false);
  expect(filed(demo)).toEqual([]);
  for (let approval = 0; approval < 2; approval++) {
    await press(page, 'Approve & Generate PDF');
    await expectTold(page, 'Approve this MCR');
    await expectTold(page, 'PDF saved to Kestrelbox!', false);
  }
  await expect(page.locator('#status')).toHaveText('Approved');
  expect(filed(demo)).toMatchObject([{ folder: 'Monthly reports/2020-03', name: 'MCR JOB002 2020-03.pdf' }]);
  expect(String(Buffer.from(demo.store.bytes.read(filed(demo)[0]!.content)))).toMatch(/^%PDF[^]*Piling/);
});

test('with auto-save off, no PDF is said to be saved', async ({ page, demo, request }) => {
  const path = `/api/mcr/settings/${demo.company}`;
  const headers = { Authorization: issueToken(demo.store, users(demo.store, demo.company).first({ role: 'admin' })!) };
  const stored = async () => (await (await request.get(path, { headers })).json()).settings;
  await press(page, 'Settings');
  await page.getByLabel('Auto-save PDF').uncheck();
  const byColleague = { ...(await stored()), mcr_pull_from_programme: false };
  await request.put(path, { headers, data: byColleague });
  await press(page, 'Save Settings');
  await expectTold(page, 'Settings saved successfully!');
  expect(await stored()).toEqual({ ...byColleague, mcr_auto_save_pdf: false });
  await press(page, 'Generate MCR');
  await expectTold(page, 'MCR generated successfully!');
  await press(page, 'Approve & Generate PDF');
  await expectTold(page, 'Approve this MCR');
  await expectTold(page, 'No PDF was saved');
  expect(filed(demo)).toEqual([]);
});

test('a site of the company has its report, too', async ({ page, demo }) => {
  const { site_id } = sitesOf(demo).first({})!;
  await expect(page.getByLabel('Job / Project')).toHaveValue('JOB002');
  await page.getByLabel('Job / Project').selectOption(site_id);
  await press(page, 'Generate MCR');
  await expectTold(page, 'MCR generated successfully!');
  await expect(page.locator('#shownReport')).toHaveText(`Showing ${site_id}, 2020-03`);
});
