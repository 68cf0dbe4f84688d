import { phonePhoto } from '../files.ts';
import { expect, test } from '../fixtures.ts';
import { formPage } from './inspections.ts';

const note = 'Hose to the dipper ram is split along its whole length and weeps under load: isolate until replaced';

for (const form of ['form-002-alloy-tower-inspection-checklist', 'form-018-excavator-daily-weekly-checkswbk']) {
  test(`${form}: all that was typed and a photo are on the paper`, async ({ page, signInAs }) => {
    await signInAs('site_manager');
    await page.goto(formPage(form));
    await expect(page.locator('#submitForm')).toBeEnabled();
    await page
      .locator('input[accept="image/*"]')
      .first()
      .setInputFiles(await phonePhoto(page, 'hose.jpg'));
    await expect(page.getByAltText('hose.jpg')).toBeAttached();
    const typed = await page
      .locator('form :is(textarea, input[type="text"], input:not([type]))')
      .evaluateAll((fields, text) => {
        for (const field of fields as HTMLInputElement[]) field.value = text;
        return fields.length;
      }, note);

    await page.emulateMedia({ media: 'print' });
    await page.setViewportSize({ width: 690, height: 1000 });
    await page.evaluate(() => dispatchEvent(new Event('beforeprint')));
    const printed = page.getByText(note).filter({ visible: true });
    await expect(printed).toHaveCount(typed);
    const cutOff = await printed.evaluateAll(
      (texts) =>
        texts.filter((text) => text.scrollWidth > text.clientWidth + 1 || text.scrollHeight > text.clientHeight + 1)
          .length,
    );
    expect(cutOff).toBe(0);
    await expect(page.getByAltText('hose.jpg')).toBeVisible();

    await page.evaluate(() => dispatchEvent(new Event('afterprint')));
    await expect(page.locator('.bv-onPaper')).toHaveCount(0);
  });
}
