/*
 * Checks what a person is told when a sent form gets no clear answer, and when it may go again.
 * The page has to tell three outcomes apart: it may have arrived, it was refused, or it did not
 * leave the device. Repeating the same content needs a yes in the first case and none in the other
 * two. The backend's log and the visible list show how often something really went.
 */
import type { Page } from '@playwright/test';
import { answerDialog, expect, expectTold, press, test } from '../fixtures.ts';

const report = 'POST /api/safety/report';

/**
 * Fills in the report without sending it, so that each test can first arrange how the sending goes
 * wrong.
 */
async function fillInReport(page: Page) {
  await page.goto('/operative/operative-safety');
  await page.locator('#incidentType').selectOption({ index: 1 });
  await page.locator('#location').fill('Stair core');
  await page.locator('#description').fill('Handrail missing');
}

// Both leave the sender in doubt: a gateway that gave up waiting says nothing about whether the
// backend stored the report.
for (const [name, loss] of [
  ['a cut connection', { loseAnswer: true }],
  ["a gateway's error", { status: 504, body: '<h1>Gateway Timeout</h1>' }],
] as const) {
  test(`after ${name} a report may have arrived, and goes again only when asked`, async ({
    page,
    signInAs,
    backend,
  }) => {
    await signInAs('operative');
    await fillInReport(page);
    // A function, because the log is read again after each attempt.
    const timesSent = () => backend.requests.filter((request) => request === report).length;
    backend.interfere(report, loss);
    await page.locator('#submit').click();
    await expect(page.locator('#failed')).toHaveText(/^No answer came\. It may have arrived all the same\./);

    // Adding a witness does not make it another report, so the question must still come.
    await page.locator('#witnesses').fill('Ben Ashworth');
    await page.locator('#submit').click();
    await expectTold(page, 'Send again?', false);
    await expect(page.locator('#failed')).toHaveText(/^It was not sent again\./);
    // After a no, the log still holds just the first sending.
    expect(timesSent()).toBe(1);

    await page.locator('#submit').click();
    await answerDialog(page, true);
    await expect(page.locator('#submitted')).toBeVisible();
    // Two are the lost one and the one agreed to.
    expect(timesSent()).toBe(2);
  });
}

test('another accident goes at once, whatever became of the report before', async ({ page, signInAs, backend }) => {
  await signInAs('operative');
  await fillInReport(page);
  backend.interfere(report, { loseAnswer: true });
  await page.locator('#submit').click();
  await expect(page.locator('#failed')).toHaveText(/^No answer came/);
  // Another description makes it another report, which must go without a question even though the
  // earlier one is unresolved.
  await page.locator('#description').fill('A man was hit by a lorry');
  await page.locator('#submit').click();
  await expect(page.locator('#submitted')).toBeVisible();
});

test('what was refused, or never left the phone, goes again without a question', async ({
  page,
  context,
  signInAs,
  backend,
}) => {
  await signInAs('operative');
  await fillInReport(page);
  // Offline and a refusal with status 400 both have a known outcome: nothing was stored. A repeat
  // cannot make a second report, so it needs no question.
  await context.setOffline(true);
  await page.locator('#submit').click();
  await expect(page.locator('#failed')).toContainText('Not sent. No connection.');
  await context.setOffline(false);
  backend.interfere(report, { status: 400, body: { error: 'Too short.' } });
  await page.locator('#submit').click();
  await expect(page.locator('#failed')).toContainText('Not sent. Too short.');
  await page.locator('#submit').click();
  await expect(page.locator('#submitted')).toBeVisible();
});

test('a list shows what arrived without an answer, and a repeat asks first', async ({ page, signInAs, backend }) => {
  await signInAs('site_manager');
  // Set before the page's scripts run on each load. The site must be the one in the address
  // interfered with below.
  await page.addInitScript(() => localStorage.setItem('brontavel_site_id', 'NO-1001'));
  await page.goto('/safety-hub/temporary-works');
  await page.locator('#addItem [name="tw_ref"]').fill('TW-77');
  await page.locator('#addItem [name="title"]').fill('Propping');
  backend.interfere('POST /api/sites/NO-1001/temporary-works/items', { loseAnswer: true });
  await press(page, /^Add/);
  await expectTold(page, 'Create failed: No answer came. It may have arrived all the same.');
  // The item appears although its answer was lost, so the list was fetched again after the
  // failure.
  await expect(page.getByLabel('Title of TW-77')).toHaveCount(1);
  await press(page, /^Add/);
  await expectTold(page, 'Send again?', false);
  // Still one: without the question, the second press could have added TW-77 twice.
  await expect(page.getByLabel('Title of TW-77')).toHaveCount(1);
});
