/*
 * Imitates accidental input, such as stray keys, an attempt to close the page, a turned wheel or a
 * dropped file, and checks that no work is lost or sent by it. The incident tests use the real
 * dialog, with the request log or a held request to show what was sent. The last test builds a
 * bare page, so what holds back the browser's usual reactions is the script already loaded there.
 */
import type { Page } from '@playwright/test';
import { expect, press, test } from '../fixtures.ts';

/** What a clumsy hand does without meaning it. */

async function openIncident(page: Page) {
  await page.goto('/subcontractor/site-profile?site_pk=1&tab=safety&safety_subtab=incidents');
  await press(page, 'Raise incident');
  // The question about discarding is a dialog too, so `first()` picks the incident. The locator
  // searches anew at each use and also finds a dialog opened later.
  return page.getByRole('dialog').first();
}

test('neither Enter in a field nor Escape does away with a half-typed incident', async ({
  page,
  signInAs,
  backend,
}) => {
  await signInAs('site_manager');
  const incident = await openIncident(page);
  const location = incident.getByLabel('Location');
  await location.fill('Gate 2');
  await location.press('Enter');
  await location.press('Escape');
  // Found by its words, because the incident is open at the same time. The same locator serves for
  // the second question below.
  const question = page.getByRole('dialog').filter({ hasText: 'Discard your entries?' });
  await question.getByRole('button', { name: 'Go on' }).click();
  await expect(location).toHaveValue('Gate 2');
  expect(backend.requests.filter((request) => request.startsWith('POST /api/incidents'))).toEqual([]);

  await location.press('Escape');
  await question.getByRole('button', { name: 'Discard' }).click();
  await expect(incident).toHaveCount(0);
  await openIncident(page);
  // Nothing has been typed this time, so Escape closes the dialog at once; a question would count
  // as a dialog and fail the next line.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a half-typed incident does not go with its page, and one that is being sent tells its outcome', async ({
  page,
  signInAs,
  backend,
}) => {
  await signInAs('site_manager');
  await page.goto('/subcontractor/site-profile?site_pk=1');
  const incident = await openIncident(page);
  for (const field of await incident.getByRole('textbox').all()) {
    // A date field refuses words such as "Gate 2", and `fill` would fail on it.
    if ((await field.getAttribute('type')) !== 'datetime-local') await field.fill('Gate 2');
  }
  // Listening begins before the closing, so the browser's question cannot be missed. Dismissing it
  // keeps the page open.
  const asked = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  await (await asked).dismiss();

  // Holding the request gives time to press Escape while it is under way; the dialog must stay
  // until the outcome is known.
  const sending = backend.hold('POST /api/incidents/register/create');
  await incident.getByRole('button', { name: 'Raise incident' }).click();
  await sending.arrived;
  for (let times = 0; times < 3; times++) await page.keyboard.press('Escape');
  await expect(incident).toBeVisible();
  sending.release();
  await expect(incident).toBeHidden();
  await expect(page.getByRole('main')).toContainText('Gate 2');
});

test('a held key, the wheel and a strayed file change nothing', async ({ page }) => {
  await page.goto('/404');
  await page.evaluate(() => {
    document.body.innerHTML = `<button onclick="count.value++">Send</button><output id="count">0</output>
      <input id="points" type="number" value="12" /><input id="photo" type="file" />
      <form data-by-button onsubmit="count.value = 'sent'"><input id="name" /><button>Add</button></form>`;
  });
  await page.getByRole('button', { name: 'Send' }).focus();
  // Pressing down again without letting go arrives as a repeated key. Each repeat would click the
  // button, giving 5 instead of 1.
  for (let repeats = 0; repeats < 5; repeats++) await page.keyboard.down('Enter');
  await expect(page.locator('#count')).toHaveText('1');

  await page.locator('#name').press('Enter');
  await expect(page.locator('#count')).toHaveText('1');

  await page.locator('#points').click();
  await page.keyboard.press('End');
  // The pointer is still over the focused number field, where a turn of the wheel could step 12
  // down to 11. The 0 typed next would then make 110 instead of 120.
  await page.mouse.wheel(0, 300);
  await page.keyboard.type('0');
  await expect(page.locator('#points')).toHaveValue('120');

  const isKept = (selector: string) =>
    page.evaluate((target) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File(['x'], 'site.pdf'));
      // The event must be cancelable, or `defaultPrevented` would stay false whatever the page
      // does.
      const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true });
      document.querySelector(target)!.dispatchEvent(drop);
      return drop.defaultPrevented;
    }, selector);
  // On the body the drop must be stopped, or the browser could open the file in place of the page.
  // On the file field it must go through, since that is how the field receives a file.
  expect([await isKept('body'), await isKept('#photo')]).toEqual([true, false]);
});
