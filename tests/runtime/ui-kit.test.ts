import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures.ts';

const kit = '/ui-kit/ui.js';

/** A screen as the kit's users build it: header, search box, and a member of its own on the kit's object. */
async function openShell(page: Page) {
  await page.goto('/404');
  await page.evaluate(() => {
    document.body.innerHTML = `
      <button id="bvHamburger">Menu</button><h1 id="bvPageTitle"></h1><p id="bvPageSub"></p>
      <div class="bv-search"><input aria-label="Search" /><div class="bv-searchResults"></div></div>
      <button id="work">Work</button>`;
    Object.assign(window, { BV: { navigateFrame: () => 'kept' } });
  });
  await page.addScriptTag({ url: kit });
}

test('the kit joins an object that the screen has already made', async ({ page }) => {
  await openShell(page);
  const members = await page.evaluate(() => {
    const { BV } = window as any;
    BV.setHeader({ title: '<b>Hazards</b>' });
    return [BV.navigateFrame(), typeof BV.toast, document.getElementById('bvPageTitle')?.textContent];
  });
  expect(members).toEqual(['kept', 'function', '<b>Hazards</b>']);
});

for (const { reply, outcome } of [
  { reply: { status: 200, body: { count: 0 } }, outcome: { count: 0 } },
  { reply: { status: 200, body: '<html>' }, outcome: null },
  { reply: { status: 400, body: { error: 'No title', message: 'later' } }, outcome: 'No title' },
  { reply: { status: 502, body: 'Down for repair' }, outcome: 'Down for repair' },
  { reply: { status: 503, body: '' }, outcome: 'HTTP 503' },
]) {
  test(`a request of the kit answered ${reply.status} ${JSON.stringify(reply.body)}`, async ({ page }) => {
    await openShell(page);
    await page.route('**/api/hazards', (route) =>
      route.fulfill({
        status: reply.status,
        body: typeof reply.body === 'string' ? reply.body : JSON.stringify(reply.body),
      }),
    );
    const answer = await page.evaluate(() =>
      (window as any).BV.apiFetch('/api/hazards').catch((error: Error) => error.message),
    );
    expect(answer).toEqual(outcome);
  });
}

test('search finds by label and second line, shows eight at most and runs the chosen entry', async ({ page }) => {
  await openShell(page);
  await page.evaluate(() => {
    const entry = (label: string, meta: string) => ({
      label,
      meta,
      href: '/elsewhere',
      onSelect: () => (document.title = label),
    });
    window.BV_SEARCH_INDEX = Array.from({ length: 9 }, (_, place) => entry(`Module ${place}`, 'Safety <i>hub</i>'));
    window.BV_SEARCH_INDEX.push(entry('Permits', 'Hot works'));
    window.BV?.initGlobalSearch?.();
  });
  const search = page.getByRole('textbox', { name: 'Search' });
  const rows = page.locator('.bv-searchResults .row');
  await search.fill(' SAFETY <I> ');
  await expect(rows).toHaveCount(8);
  await search.fill('nothing like it');
  await expect(rows).toHaveText('No results Try a different search');
  await search.fill('hot');
  await rows.click();
  await expect(page).toHaveTitle('Permits');
  await expect(rows).toBeHidden();
  await search.fill('  ');
  await expect(rows).toBeHidden();
});

test('the drawer takes the focus, keeps it, and gives it back', async ({ page }) => {
  await openShell(page);
  await page.getByRole('button', { name: 'Work' }).focus();
  const open = (title: string) =>
    page.evaluate((text) => window.BV?.openDrawer?.({ title: text, html: '<a href="#">Evidence</a>' }), title);
  await open('Hazard 7');
  await open('Hazard 8');
  const drawer = page.getByRole('dialog', { name: 'Hazard 8' });
  await expect(drawer).toBeVisible();
  for (let presses = 0; presses < 4; presses++) await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Work', includeHidden: true })).not.toBeFocused();
  await page.keyboard.press('Escape');
  await expect(drawer).toBeHidden();
  await expect(page.getByRole('button', { name: 'Work' })).toBeFocused();
});

test('a toast shows text as text, above an open dialog, and goes by itself', async ({ page }) => {
  await page.clock.install();
  await openShell(page);
  // On a busy machine it would be gone before anybody has looked.
  await page.clock.pauseAt(Date.now() + 60_000);
  await page.evaluate(() => {
    const dialog = document.createElement('dialog');
    document.body.append(dialog);
    dialog.showModal();
    window.BV?.toast?.({ description: '<b>2</b> entries', ms: 600 });
  });
  await page.clock.runFor(100);
  const message = page.locator('.bv-toast');
  await expect(message).toHaveText('Updated<b>2</b> entries');
  await expect(page.locator('.bv-toasts:popover-open')).toBeVisible();
  await page.clock.runFor(1000);
  await expect(message).toHaveCount(0);
});

test('a toast shows also when the page loads the kit before it has a body', async ({ page }) => {
  const body = `<!doctype html><script src="${kit}"></script><body>Work</body>`;
  await page.route('**/from-elsewhere', (route) => route.fulfill({ contentType: 'text/html', body }));
  await page.goto('/from-elsewhere');
  await page.evaluate(() => void window.BV?.toast?.({ title: 'Saved' }));
  await expect(page.getByRole('status')).toHaveText('Saved');
});

test('screens and shared scripts put their objects on the window', async ({ page, signInAs }) => {
  await signInAs('admin');
  const expectFunctions = (...names: string[]) =>
    expect.poll(() => page.evaluate(`[${names}].every((member) => typeof member === 'function')`)).toBe(true);
  await page.goto('/safety-hub/safety-hub');
  await expectFunctions('BV.toast', 'BV.navigateFrame');
  await page.goto('/safety-hub/rams-builder');
  await expectFunctions('BV.openDrawer');
  await page.goto('/supplier/supplier-dashboard');
  await expectFunctions('navigateTo', 'logout', 'openChat', 'closeChat');

  await page.goto('/404?demo=1');
  await page.evaluate(() => (document.body.innerHTML = '<b id="bvHeaderUser"></b><b id="bvUserLabel"></b>'));
  const scripts = ['require-role', 'subcontractor-header', 'enterprise-shell', 'global', 'module-disabled'];
  for (const name of [...scripts.map((script) => `js/${script}`), 'shared/demo-portal']) {
    await page.addScriptTag({ url: `/${name}.js` });
  }
  await expectFunctions('BVRequireRole', 'navigateTo', 'BVRenderModuleDisabled');
  await expect(page.locator('#bvHeaderUser')).toHaveText('admin@demo.example');
  await expect(page.locator('#bvUserLabel')).not.toBeEmpty();
  await expect(page.getByText('DEMO MODE')).toBeVisible();
});
