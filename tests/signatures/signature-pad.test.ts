import type { Locator, Page } from '@playwright/test';
import { rolldown } from 'rolldown';
import type { SignatureOptions, SignaturePad } from '../../src/ui/signature-pad.ts';
import { drawWithFinger } from '../finger.ts';
import { expect, test } from '../fixtures.ts';

declare global {
  interface Window {
    signing: typeof import('../../src/ui/signature-pad.ts');
    pad: SignaturePad;
    changes: boolean[];
  }
}

let script = '';
test.beforeAll(async () => {
  const bundle = await rolldown({ input: 'src/ui/signature-pad.ts' });
  const { output } = await bundle.generate({ format: 'iife', name: 'signing' });
  script = output[0].code;
});

async function openPad(page: Page, options: SignatureOptions = {}, style = 'width: 50vw; height: 100px') {
  await page.setContent(`<body style="margin: 0"><canvas style="display: block; ${style}"></canvas>`);
  await page.addScriptTag({ content: script });
  await page.evaluate((given) => {
    window.changes = [];
    const onChange = (pad: SignaturePad) => window.changes.push(pad.isEmpty());
    window.pad = window.signing.setupSignatureCanvas(document.querySelector('canvas')!, { ...given, onChange });
  }, options);
  return page.locator('canvas');
}

/** Draws straight lines from point to point, given in parts of the pad. */
async function draw(pad: Locator, ...points: [number, number][]) {
  const { x, y, width, height } = (await pad.boundingBox())!;
  const { mouse } = pad.page();
  const [start, ...others] = points.map(([across, down]) => [x + across * width, y + down * height] as const);
  await mouse.move(...start!);
  await mouse.down();
  for (const point of others) await mouse.move(...point);
  await mouse.up();
}

/** The picture's size, and which part of it the ink covers. */
const picture = (page: Page) =>
  page.evaluate(async () => {
    const image = new Image();
    image.src = window.pad.toDataURL();
    await image.decode();
    const copy = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
    copy.drawImage(image, 0, 0);
    const { data } = copy.getImageData(0, 0, image.width, image.height);
    let [left, right, top, bottom] = [Infinity, 0, Infinity, 0];
    for (let pixel = 0; pixel < data.length / 4; pixel++) {
      const [red = 0, green = 0, blue = 0, opacity = 0] = data.slice(pixel * 4, pixel * 4 + 4);
      if (opacity < 128 || red + green + blue > 600) continue;
      const [across, down] = [pixel % image.width, Math.floor(pixel / image.width)];
      [left, right] = [Math.min(left, across), Math.max(right, across)];
      [top, bottom] = [Math.min(top, down), Math.max(bottom, down)];
    }
    const part = (value: number, whole: number) => Math.round((value / whole) * 20) / 20;
    const ink =
      right === 0
        ? undefined
        : [part(left, image.width), part(right, image.width), part(top, image.height), part(bottom, image.height)];
    return { width: image.width, height: image.height, ink, corner: Array.from(data.slice(0, 4)) };
  });

const isEmpty = (page: Page) => page.evaluate(() => window.pad.isEmpty());

test('only a drawn line is a signature', async ({ page }) => {
  const pad = await openPad(page);
  await draw(pad, [0.5, 0.5], [0.505, 0.51], [0.5, 0.5]);
  await page.mouse.down({ button: 'right' });
  await page.mouse.move(20, 20);
  await page.mouse.up({ button: 'right' });
  expect(await isEmpty(page)).toBe(true);

  await draw(pad, [0.25, 0.5], [0.75, 0.5]);
  expect(await isEmpty(page)).toBe(false);
  expect((await picture(page)).ink).toEqual([0.25, 0.75, 0.5, 0.5]);

  await page.evaluate(() => window.pad.clear());
  expect(await isEmpty(page)).toBe(true);
  expect(await picture(page)).toMatchObject({ ink: undefined, corner: [0, 0, 0, 0] });
  expect(await page.evaluate(() => window.changes)).toEqual([false, true]);
});

test('a line that leaves the pad goes on when it comes back', async ({ page }) => {
  const pad = await openPad(page);
  await draw(pad, [0.5, 0.5], [0.5, 1.5], [0.75, 0.25]);
  expect((await picture(page)).ink).toEqual([0.5, 0.75, 0.25, 1]);
});

test('a signature outlives every change of the pad', async ({ page }) => {
  const pad = await openPad(page);
  await draw(pad, [0.25, 0.25], [0.75, 0.75]);
  const ink = [0.25, 0.75, 0.25, 0.75];

  await page.setViewportSize({ width: 844, height: 390 });
  expect(await picture(page)).toMatchObject({ width: 422, ink });

  await page.evaluate(() => {
    const canvas = document.querySelector('canvas')!;
    for (const width of ['10px', '300px', '0', '200px', '120px']) {
      canvas.style.width = width;
      window.dispatchEvent(new Event('resize'));
    }
  });
  expect(await picture(page)).toMatchObject({ width: 120, ink });

  await pad.evaluate((canvas) => (canvas.style.display = 'none'));
  expect(await isEmpty(page)).toBe(false);
  expect(await picture(page)).toMatchObject({ width: 120, ink });

  await pad.evaluate((canvas: HTMLCanvasElement) => canvas.getContext('2d')!.clearRect(0, 0, 999, 999));
  expect((await picture(page)).ink).toEqual(ink);
});

test('a pad that was set up while hidden can be signed once it shows', async ({ page }) => {
  const pad = await openPad(page, {}, 'width: 200px; height: 100px; display: none');
  expect(await picture(page)).toMatchObject({ width: 1, height: 1 });
  await pad.evaluate((canvas) => (canvas.style.display = 'block'));
  await draw(pad, [0.25, 0.5], [0.75, 0.5]);
  expect(await picture(page)).toMatchObject({ width: 200, height: 100, ink: [0.25, 0.75, 0.5, 0.5] });
});

test('the options fix the picture, fill the paper and count a tap', async ({ page }) => {
  const pad = await openPad(page, { picture: { width: 800, height: 320 }, paper: '#ffffff', tapCounts: true });
  await pad.click();
  const { ink, ...rest } = await picture(page);
  expect(ink).toBeDefined();
  expect(rest).toEqual({ width: 800, height: 320, corner: [255, 255, 255, 255] });
  await page.evaluate(() => window.pad.undo());
  expect(await isEmpty(page)).toBe(true);
});

test('a kept signature comes back, unless the person signs anew meanwhile', async ({ page }) => {
  const pad = await openPad(page);
  await draw(pad, [0.25, 0.5], [0.75, 0.5]);
  const restored = await page.evaluate(async () => {
    const { pad } = window;
    const kept = pad.toDataURL();
    pad.clear();
    const overtaken = pad.restore(kept);
    pad.clear();
    return [await overtaken, await pad.restore('data:image/png;base64,AAAA'), pad.isEmpty(), await pad.restore(kept)];
  });
  expect(restored).toEqual([false, false, true, true]);
  expect((await picture(page)).ink).toEqual([0.25, 0.75, 0.5, 0.5]);
});

test.describe('on a dense screen', () => {
  test.use({ deviceScaleFactor: 3 });
  test('the picture is as sharp as the screen', async ({ page }) => {
    await openPad(page, {}, 'width: 300px; height: 280px');
    expect(await picture(page)).toMatchObject({ width: 900, height: 840 });
  });
});

test('the first tap after a brisk stroke counts, and a tap on the pad closes the keyboard', async ({ page }) => {
  const pad = await openPad(page, {}, 'width: 300px; height: 100px');
  await page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<input /><button>Submit</button><div style="height: 200vh"></div>');
    document.querySelector('button')!.addEventListener('click', ({ target }) => (target as Element).append(' ✓'));
  });
  await page.getByRole('textbox').tap();
  await drawWithFinger(pad, [0.1, 0.5], [0.3, 0.4], [0.5, 0.6], [0.7, 0.3], [0.9, 0.9]);
  await page.getByRole('button').tap();
  await expect(page.getByRole('button')).toHaveText('Submit ✓');

  await page.getByRole('textbox').tap();
  await pad.tap();
  await expect(page.getByRole('textbox')).not.toBeFocused();
});

test('a drawing handed in goes with its signer’s name, once another one stands there', async ({ page }) => {
  const pad = await openPad(page);
  await page.evaluate(() => document.body.insertAdjacentHTML('beforeend', '<form><input value="Ann Lee" /></form>'));
  const name = page.getByRole('textbox');
  const handIn = () => page.evaluate(() => window.pad.keepFor(document.querySelector('input')!, document.forms[0]!));
  await draw(pad, [0.25, 0.25], [0.75, 0.25]);
  await handIn();
  await name.fill('Ann Le');
  await name.fill('Ann Lee');
  await name.blur();
  expect(await isEmpty(page)).toBe(false);

  // Drawn while the field still has the focus, as a finger does.
  await name.fill('Bob Hart');
  await drawWithFinger(pad, [0.25, 0.75], [0.75, 0.75]);
  expect((await picture(page)).ink).toEqual([0.25, 0.75, 0.75, 0.75]);
  await handIn();
  await name.fill('Cal Moss');
  expect(await isEmpty(page)).toBe(true);
});
