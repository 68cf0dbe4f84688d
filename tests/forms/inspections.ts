import type { Page } from '@playwright/test';
import type { FormSubmission } from '../../src/forms/engine/definition.ts';

/** What the tests of the inspection forms do again and again. */

export const formPage = (name: string) => `/subcontractor/blank forms/${name}`;

export const queuedForms = (page: Page): Promise<FormSubmission[]> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('offlineFormQueue') ?? '[]'));

export const keepOnDevice = (page: Page, key: string, value: unknown) =>
  page.evaluate(([name, text]) => localStorage.setItem(name!, text!), [key, JSON.stringify(value)]);

export async function sign(page: Page, surface = 'sigCanvas') {
  const pad = page.locator(`#${surface}`);
  await pad.scrollIntoViewIfNeeded();
  const { x, y } = (await pad.boundingBox())!;
  await page.mouse.move(x + 30, y + 60);
  await page.mouse.down();
  await page.mouse.move(x + 90, y + 30, { steps: 4 });
  await page.mouse.move(x + 150, y + 70, { steps: 4 });
  await page.mouse.up();
}

/** A photo as a phone takes it, drawn by the browser. */
export async function photo(page: Page, name: string) {
  const picture = await page.evaluate(() => {
    const canvas = document.createElement('canvas');
    canvas.width = 2000;
    canvas.height = 1500;
    const context = canvas.getContext('2d')!;
    for (let spot = 0; spot < 300; spot++) {
      context.fillStyle = `hsl(${(spot * 47) % 360} 40% ${20 + ((spot * 13) % 60)}%)`;
      context.fillRect((spot * 7919) % 2000, (spot * 104729) % 1500, 200, 150);
    }
    return canvas.toDataURL('image/jpeg', 0.7);
  });
  return { name, mimeType: 'image/jpeg', buffer: Buffer.from(picture.split(',')[1]!, 'base64') };
}
