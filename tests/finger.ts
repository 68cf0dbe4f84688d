import type { Locator } from '@playwright/test';

/** Draws with a finger, not with the mouse, from point to point; each is given in parts of the element's size. */
export async function drawWithFinger(target: Locator, ...points: [number, number][]) {
  await target.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await target.boundingBox())!;
  const page = target.page();
  const device = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', point?: [number, number]) =>
    device.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: point ? [{ x: x + point[0] * width, y: y + point[1] * height }] : [],
    });
  const [start, ...others] = points;
  await touch('touchStart', start);
  for (const point of others) await touch('touchMove', point);
  await touch('touchEnd');
  await device.detach();
}
