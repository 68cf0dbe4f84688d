/*
 * Checks how pages treat two quick clicks, with small bodies written into a page of the site. What
 * the test puts there has no protection of its own, so any swallowed click is the work of scripts
 * the page had already loaded. Both directions count: a second click must not hit a new target or
 * send twice, yet it must count on a plain button.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures.ts';

/** Rows that leave when their button is pressed, so that the next one slides under the pointer; and one that stays. */
async function openList(page: Page) {
  await page.goto('/404');
  await page.evaluate(() => {
    const row = (name: string) => `<li><button onclick="this.parentNode.remove()">Approve</button> ${name}</li>`;
    document.body.innerHTML = `<button onclick="count.value++">More</button><output id="count">0</output>
      <ul>${['Ann', 'Stranger'].map(row).join('')}</ul>`;
  });
  // Returns fixed coordinates, five pixels inside the first button, instead of a locator. The
  // second click thus lands on whatever row has moved up there.
  const { x, y } = (await page.getByRole('button', { name: 'Approve' }).first().boundingBox())!;
  return [x + 5, y + 5] as const;
}

test('a double click decides one row, and counts twice on a button that stays', async ({ page }) => {
  await page.mouse.dblclick(...(await openList(page)));
  // Ann's row went with the first click; the second fell on Stranger's button and must have done
  // nothing.
  await expect(page.getByRole('listitem')).toHaveText(['Approve Stranger']);
  await page.getByRole('button', { name: 'More' }).dblclick();
  await expect(page.locator('#count')).toHaveText('2');
  await page.getByRole('button', { name: 'Approve' }).click();
  await expect(page.getByRole('listitem')).toHaveCount(0);
});

test('a double click sends once, however quick the answer is', async ({ page }) => {
  await page.goto('/404');
  await page.evaluate(() => {
    document.body.innerHTML = `<button>Send</button><output id="count">0</output>`;
    const [button, count] = [document.querySelector('button')!, document.querySelector('output')!];
    button.addEventListener('click', async () => {
      count.value = String(Number(count.value) + 1);
      // The button is disabled for no longer than a microtask, so it is ready again before the
      // second click arrives. Disabling alone would let the count reach 2.
      button.disabled = true;
      await Promise.resolve();
      button.disabled = false;
    });
  });
  await page.getByRole('button').dblclick();
  await expect(page.locator('#count')).toHaveText('1');
  // A later, separate click must still count, so the count goes from 1 to 2.
  await page.getByRole('button').click();
  await expect(page.locator('#count')).toHaveText('2');
});
