/*
 * Drives an inspection form the way a person at the screen would, and reads or fills the storage
 * of the device behind it. The helpers keep no state between calls, so their order is up to the
 * test. Those for local storage need a page of the site to be open already.
 */
import { expect, type Page } from '@playwright/test';
import type { FormSubmission } from '../../src/forms/engine/definition.ts';

/** What the tests of the inspection forms do again and again. */

export const formPage = (name: string) => `/subcontractor/blank forms/${name}`;

/**
 * No queue has been stored until something is saved, and that counts as an empty list.
 */
export const queuedForms = (page: Page): Promise<FormSubmission[]> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('offlineFormQueue') ?? '[]'));

/**
 * evaluate passes one argument into the browser, so key and text travel as a pair.
 */
export const keepOnDevice = (page: Page, key: string, value: unknown) =>
  page.evaluate(([name, text]) => localStorage.setItem(name!, text!), [key, JSON.stringify(value)]);

/**
 * The mouse moves in coordinates of the viewport, so the pad is scrolled into view before it is
 * measured. The steps produce moves in between, which make strokes of the two lines.
 */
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

export const answer = async (page: Page, answers: string[]) => {
  for (const [index, text] of answers.entries()) {
    await page.locator('.check').nth(index).getByText(text, { exact: true }).click();
  }
};

export const passes = (count: number) => Array<string>(count).fill('Pass');

export async function fillIn(page: Page, entries: Record<string, string>) {
  for (const [label, text] of Object.entries(entries)) await page.getByLabel(label, { exact: true }).fill(text);
}

/** The company's sites arrive with the first reply. */
export async function chooseSite(page: Page, label: string) {
  // One option means that just the placeholder is there. Choosing index 1 before the sites arrive
  // would find nothing.
  await expect(page.getByLabel(label).locator('option')).not.toHaveCount(1);
  await page.getByLabel(label).selectOption({ index: 1 });
}

export async function submit(page: Page, button: string) {
  // Listening starts before the click, or a quick request could be missed.
  const sent = page.waitForRequest('**/api/save-form');
  await page.getByRole('button', { name: button }).click();
  return (await sent).postDataJSON();
}
