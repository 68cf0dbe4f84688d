import AxeBuilder from '@axe-core/playwright';
import type { Page, Request } from '@playwright/test';
import { everyScreen } from './every-screen.ts';
import { expect, test } from './fixtures.ts';

/** Waits until the page asks for nothing more. Playwright's own "networkidle" sometimes never comes on a busy machine. */
function watchRequests(page: Page) {
  const open = new Set<Request>();
  let lastChange = Date.now();
  const change = (how: 'add' | 'delete') => (request: Request) => {
    open[how](request);
    lastChange = Date.now();
  };
  page.on('request', change('add'));
  page.on('requestfinished', change('delete'));
  page.on('requestfailed', change('delete'));
  return () => expect.poll(() => open.size === 0 && Date.now() - lastChange > 400, { timeout: 20_000 }).toBe(true);
}

/** A form to which no script listens is what every form is until its script has come. */
function submitsUnheardForm() {
  const form = document.body.appendChild(document.createElement('form'));
  return form.dispatchEvent(new SubmitEvent('submit', { bubbles: true, cancelable: true }));
}

// The accessibility check reads every field of a weekly grid, which takes its time on a busy machine.
test.describe.configure({ timeout: 90_000 });

for (const { address, role, query = '', status = 200, leads = false, probes = [] } of everyScreen()) {
  test(`${address} opens without a fault`, async ({ page, signInAs }) => {
    if (role) await signInAs(role);
    const faults: string[] = [];
    page.on('pageerror', (error) => faults.push(`error: ${error.message}`));
    page.on('requestfailed', (request) => {
      // A page that leads on takes back what it had asked for, and a map that moves its tiles.
      const mayBeTakenBack = leads || request.url().includes('/tiles/');
      if (mayBeTakenBack && request.failure()?.errorText === 'net::ERR_ABORTED') return;
      faults.push(`${request.failure()?.errorText}: ${request.method()} ${request.url()}`);
    });
    page.on('response', (response) => {
      // Whoever is not signed in may be told so.
      if (response.status() === 401 && !role) return;
      if (probes.includes(new URL(response.url()).pathname)) return;
      if (response.status() >= 400 && response.request().resourceType() !== 'document') {
        faults.push(`${response.status()}: ${response.request().method()} ${response.url()}`);
      }
    });
    const hasSettled = watchRequests(page);
    const response = await page.goto(address + query);
    expect(response?.status()).toBe(status);
    await hasSettled();
    if (!leads) expect(decodeURI(new URL(page.url()).pathname)).toBe(address);
    expect(await page.title()).not.toBe('');
    expect(await page.evaluate(() => document.documentElement.scrollWidth), 'wider than the phone').toBeLessThanOrEqual(
      390,
    );

    const { violations } = await new AxeBuilder({ page })
      // Describing everything that passes takes longer than the check itself.
      .options({ resultTypes: ['violations'] })
      .setLegacyMode()
      .withTags(['wcag2a', 'wcag2aa', 'wcag21aa', 'wcag22aa'])
      .analyze();
    const serious = violations.filter(({ impact }) => impact === 'serious' || impact === 'critical');
    expect([...faults, ...serious.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)]).toEqual([]);

    expect(await page.evaluate(submitsUnheardForm), 'Enter would load the page anew').toBe(false);
  });
}
