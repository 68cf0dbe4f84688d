/*
 * Opens the addresses given on the command line in the built site, first at phone size and then at
 * desk size, and saves a picture of each. One context and one page serve all addresses of a size,
 * so what a screen stores is there for the next. Errors in the page and failed answers are printed
 * as they come.
 */
import { mkdirSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { chromium } from '@playwright/test';
import { openBackend } from '../local/backend.ts';
import { demoCompany } from '../local/demo.ts';
import { users } from '../local/people.ts';
import { workFolder } from '../local/place.ts';
import { serveTogether } from '../local/serve.ts';
import type { UserRole } from '../src/runtime/roles.ts';
import { findBrowser } from '../tests/browser.ts';
import { keepSession } from '../tests/session.ts';

/**
 * Pictures of built screens at phone and desk size: npm run build && npm run look -- /login --as operative
 * --full takes the whole page; --press "Button" presses a button first, as often as it is given.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { as: { type: 'string' }, full: { type: 'boolean' }, press: { type: 'string', multiple: true } },
});

const backend = await openBackend({ quiet: true });
const { address, server } = await serveTogether(backend, `${workFolder}/dist`, 0);
const browser = await chromium.launch({ executablePath: findBrowser() });
mkdirSync(`${workFolder}/look`, { recursive: true });

for (const [size, viewport] of Object.entries({
  phone: { width: 390, height: 844 },
  desk: { width: 1280, height: 800 },
})) {
  const context = await browser.newContext({ viewport, locale: 'en-GB', hasTouch: size === 'phone' });
  await context.addInitScript((base) => void (window.BRONTAVEL_API ??= base), address);
  const page = await context.newPage();
  page.on('pageerror', (error) => console.log(`${size}: ${error.message}`));
  page.on('response', (reply) => reply.status() >= 400 && console.log(`${size}: ${reply.status()} ${reply.url()}`));
  // Done once for each size, because a new context knows no session. Without `--as` no session is
  // set.
  if (values.as) {
    const user = users(backend.store, demoCompany).first({ role: values.as as UserRole })!;
    await keepSession(context, address, backend.store, user, { hosted: true });
  }
  for (const screen of positionals) {
    await page.goto(address + screen);
    // Waits until the network has been quiet for half a second, so that data fetched after loading
    // is in the picture.
    await page.waitForLoadState('networkidle');
    // Presses in the order given, the first button that matches each time. The pause lets a press
    // take effect before the next one or the picture.
    for (const name of values.press ?? []) {
      await page.getByRole('button', { name }).first().click();
      await page.waitForTimeout(400);
    }
    // `/login` at phone size becomes `phone-login.png`.
    const file = `${workFolder}/look/${size}${screen.replace(/[^a-z0-9]+/gi, '-')}.png`;
    await page.screenshot({ path: file, fullPage: values.full });
    console.log(file);
  }
}
await browser.close();
server.close();
backend.close();
