import type { Page } from '@playwright/test';
import type { FormSubmission } from '../src/forms/engine/definition.ts';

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

/** A photo of that size, drawn by the browser, with enough in it to weigh as much as a real one. */
export async function photo(page: Page, name: string, width = 2000, height = 1500) {
  const bytes = await page.evaluate(
    async ([w = 0, h = 0]) => {
      const canvas = new OffscreenCanvas(w, h);
      const context = canvas.getContext('2d')!;
      for (let spot = 0; spot < 4000; spot++) {
        context.fillStyle = `hsl(${(spot * 47) % 360} 40% ${20 + ((spot * 13) % 60)}%)`;
        context.fillRect((spot * 7919) % w, (spot * 104729) % h, 40 + (spot % 90), 30 + (spot % 70));
      }
      const picture = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
      return [...new Uint8Array(await picture.arrayBuffer())];
    },
    [width, height],
  );
  return { name, mimeType: 'image/jpeg', buffer: Buffer.from(bytes) };
}
