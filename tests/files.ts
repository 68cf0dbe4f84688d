import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';

/** Files as a file field takes them. */

export const smallPicture = (name: string) => ({
  name,
  mimeType: 'image/png',
  buffer: readFileSync('public/images/logo.png'),
});

/** A photo as a phone takes it, drawn by the browser. */
export async function phonePhoto(page: Page, name: string) {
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
