/*
 * Drives the highways screens in a browser: jobs with their RAMS, checks, photos and signatures,
 * the packs made from them, and the authorising officer's folders. What the page tells is compared
 * with what the device holds, read straight from local storage and, for pictures, from IndexedDB.
 * The tests start signed in as a supervisor, and those about access sign in again as somebody
 * else. Failures are staged before the step that meets them: a cut or held backend call, a network
 * that is switched off, a full storage or a route with a different answer.
 */
import type { Page } from '@playwright/test';
import { type HighwaysJob, jobAddress, jobsAddress } from '../../src/highways/records.ts';
import { drawWithFinger } from '../finger.ts';
import { answerDialog, expect, expectTold, pressInMenu, test } from '../fixtures.ts';

// The position ends up in the caption of each photo as "51.47790, 0.00000". A longitude of 0 also
// shows that zero is not taken for a missing coordinate.
test.use({ permissions: ['geolocation'], geolocation: { latitude: 51.4779, longitude: 0 } });
test.beforeEach(({ signInAs }) => signInAs('supervisor'));

/**
 * A key that was never written reads as an empty list, so a test can expect [] without preparing
 * anything. The key travels as an argument because the callback runs in the browser and cannot see
 * variables of the test. Entry is a mere assertion: the parsed JSON is not checked.
 */
const stored = <Entry = HighwaysJob>(page: Page, key = 'highways_jobs') =>
  page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? '[]') as Entry[], key);
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
/**
 * The exact name keeps "Save" from matching "Save RAMS" too. Where several buttons share a name,
 * the first in document order is pressed; without that choice Playwright would refuse the
 * ambiguous click.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

/**
 * Waits until the dialog has gone, so that the next press cannot land while it still covers the
 * page.
 */
async function acknowledge(page: Page, text: string) {
  await expectTold(page, text);
  await expect(page.getByRole('dialog')).toBeHidden();
}

/** A job as an older version stored it, without pack and team. */
async function openJob(page: Page) {
  // Local storage belongs to an origin, so a page of the site has to be open before the job can be
  // planted; the second visit then reads it.
  await page.goto(jobsAddress);
  await page.evaluate(() =>
    localStorage.setItem('highways_jobs', '[{"id":"HW-1","workType":"Sign fault repair","status":"Open"}]'),
  );
  await page.goto(jobAddress('HW-1'));
  await expect(page.getByRole('heading', { name: 'HW-1 - Sign fault repair' })).toBeVisible();
}

/** As a PNG it is a sketch on a transparent ground. */
async function cameraShot(page: Page, mimeType = 'image/jpeg') {
  // Only the upper left 900 by 900 of the 2800 by 2100 canvas is painted. In a PNG the lower right
  // corner therefore stays transparent, which the test of unreadable pictures relies on.
  const dataUrl = await page.evaluate((type) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 2800, height: 2100 });
    canvas.getContext('2d')!.fillRect(0, 0, 900, 900);
    return canvas.toDataURL(type);
  }, mimeType);
  // The base64 data follows the first comma of the data URL. The file is called image.jpg whatever
  // its type, so only mimeType and the bytes tell a PNG apart.
  return { name: 'image.jpg', mimeType, buffer: Buffer.from(dataUrl.split(',')[1]!, 'base64') };
}

async function printed(page: Page, button: string) {
  // The wait begins before the press, as a popup that opened earlier would be missed.
  const opening = page.waitForEvent('popup');
  await press(page, button);
  return opening;
}

test('a job goes from its order to a printed pack, without a signal once the jobs are open', async ({
  page,
  context,
}) => {
  // Triples the time limit for this long walk through all tabs.
  test.slow();
  await page.goto(jobsAddress);
  // The markup in the client's name has to come out on paper as typed, which the printed line
  // further down checks.
  await page
    .getByLabel('Order / Instruction')
    .fill('Client: <b>Salford</b>\nLocation: A6 slip road\nJoint the cut cable');
  await press(page, 'AI Extract Job Details');
  await expect(page.getByLabel('Work Type')).toHaveValue('Cable pull / jointing');
  // Without a service worker in control, nothing could answer the navigations that follow once the
  // network is off. The network stays off until the end of this test.
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await context.setOffline(true);
  await press(page, 'Create Job');

  await expect(page.getByRole('heading', { level: 1 })).toContainText('Cable pull / jointing');
  // Creating a job also enters its location as a live site in a second list, under a key of its
  // own.
  expect(await stored(page, 'brontavel_sites_hub_v1')).toMatchObject([{ name: 'A6 slip road', status: 'live' }]);
  // Tried once too early on purpose: an incomplete pack must be refused, while the same press
  // succeeds after the signatures.
  await press(page, 'Mark Ready');
  await acknowledge(page, 'Pack not complete yet.');

  await tab(page, 'RAMS');
  await press(page, 'Suggest RAMS');
  await page.getByLabel('Add operative name').fill('Ann Lee');
  await press(page, 'Add');
  await page.getByLabel('Sign RAMS (name)').fill('Stuart Bell');
  await press(page, 'Sign');
  await acknowledge(page, 'RAMS signed.');
  await tab(page, 'QA Checks');
  await press(page, 'Suggest checks');
  await press(page, 'Suggest kit');
  await acknowledge(page, 'Kit suggested (rules-based).');

  await tab(page, 'Photos');
  const shot = await cameraShot(page);
  for (const name of ['Before photos', 'After photos']) {
    const box = page.getByRole('group', { name });
    // Two pictures are picked at once and a third afterwards, with a single upload at the end.
    // Three captions show that a later pick adds to the earlier one instead of replacing it.
    await box.locator('input').setInputFiles([shot, shot]);
    await box.locator('input').setInputFiles(shot);
    await box.getByRole('button', { name: 'Upload' }).click();
    await expect(box.getByText('51.47790, 0.00000')).toHaveCount(3);
  }

  await tab(page, 'Signatures');
  for (const pad of ['#sigSup', '#sigOp']) await drawWithFinger(page.locator(pad), [0.2, 0.3], [0.5, 0.7], [0.8, 0.3]);
  for (const name of ['Supervisor signature', 'Operative signature']) {
    await page.getByRole('group', { name }).getByRole('button', { name: 'Save' }).click();
    await acknowledge(page, 'Signature saved.');
  }
  // Both signatures are stored by now, yet another Save without drawing is refused, so a signature
  // already saved does not count as a new one.
  await press(page, 'Save');
  await acknowledge(page, 'Sign on the pad first.');
  await press(page, 'Mark Ready');
  await acknowledge(page, 'Job marked Ready (pack complete).');

  const jobs = await stored(page);
  expect(jobs).toMatchObject([{ status: 'Ready', team: [{ name: 'Ann Lee' }] }]);
  // Six photos and two signatures would take far more than 5000 characters, so this fails as soon
  // as picture data slips into the job record.
  expect(JSON.stringify(jobs).length, 'local storage is left to the inspections').toBeLessThan(5000);

  // Still offline: the job has to come back from what the device holds before it is printed.
  await page.reload();
  const paper = await printed(page, 'Export/Print Pack');
  await expect(paper.getByText('Cable pull / jointing | <b>Salford</b> | A6 slip road')).toBeVisible();
  await expect(paper.getByText('Cable works: confirm service scan')).toBeVisible();
  await expect(paper.getByText('100% complete')).toBeVisible();
  // Three photos before, three after and two signatures make 8.
  await expect(paper.getByRole('img')).toHaveCount(8);

  await tab(page, 'Export');
  await press(page, 'Save to Packs Library');
  await acknowledge(page, 'Saved to Packs Library.');
  await page.getByRole('link', { name: 'Packs Library' }).click();
  // The row is found by the id of the stored job, since the pack carries it after "PACK-".
  const pack = page.getByRole('row').filter({ hasText: `PACK-${jobs[0]!.id}` });
  await expect(pack).toContainText('100%');
  await pack.getByRole('link', { name: 'Open Job' }).click();
  await press(page, 'Delete');
  await expectTold(page, 'Its pack in the Packs Library can then not be opened', false);
  // Each link is tried from the home page, again without a network. Searching inside the main area
  // leaves out links of the same name elsewhere on the page.
  for (const [link, heading] of Object.entries({ Packs: 'Highways Packs', Templates: 'Highways Standards' })) {
    await page.goto('/subcontractor/highways/highways-home');
    await page.getByRole('main').getByRole('link', { name: link, exact: true }).click();
    await expect(page.getByRole('heading', { name: heading })).toBeVisible();
  }
});

test('a signal too weak to answer leaves the job open, and a refusal then leads to the sign-in', async ({
  page,
  backend,
}) => {
  await openJob(page);
  // The clock must be replaced before the reload, so that the timers of the reloaded page run on
  // it and can be moved forward below.
  await page.clock.install();
  // A cut connection is no answer about the user, so the job must stay open and can still be
  // saved. A 401 is an answer, and leads to the sign-in.
  backend.interfere('GET /api/users/me', { cut: true });
  const failure = page.waitForEvent('requestfailed');
  await page.reload();
  await failure;
  await page.getByLabel('Client / Contract').fill('Salford');
  await press(page, 'Save');
  await acknowledge(page, 'Saved.');

  backend.interfere('GET /api/users/me', { status: 401, body: { error: 'token invalid' } });
  // Each attempt moves the page's clock on by 30 seconds and looks at the address again, so the
  // test depends neither on real waiting nor on the exact moment of the next check.
  await expect(async () => {
    await page.clock.fastForward(30_000);
    expect(page.url()).toContain('/login?next=');
  }).toPass();
});

test('a changed RAMS loses its signature, after a question', async ({ page }) => {
  await openJob(page);
  await tab(page, 'RAMS');
  await page.getByLabel('Sign RAMS (name)').fill('Stuart Bell');
  await press(page, 'Sign');
  await acknowledge(page, 'RAMS signed.');
  await page.getByLabel('RAMS text').fill('Work live');
  await expect(page.getByText('Not saved yet: RAMS')).toBeVisible();
  // The new text exists only in the field so far. Signing is refused here, as the signature on
  // record belongs to the older text.
  await press(page, 'Sign');
  await expectTold(page, 'The text has changed since Stuart Bell signed it.', false);
  await press(page, 'Save RAMS');
  await answerDialog(page, false);
  // After "no" the stored record is untouched: the text is still the empty one that was signed,
  // and the signature stands.
  expect((await stored(page))[0]!.pack.rams).toMatchObject({ text: '', signedBy: 'Stuart Bell' });
  await press(page, 'Save RAMS');
  await answerDialog(page, true);
  await expect(page.getByText('Not signed yet')).toBeAttached();
  // After "yes" text and signature change together. toEqual allows no further fields, so a
  // leftover signing date would fail.
  expect((await stored(page))[0]!.pack.rams).toEqual({ text: 'Work live', signedBy: '', signedAt: '' });
});

test('nothing is called saved on a full device, or when the job has been deleted', async ({ page }) => {
  await openJob(page);
  await page.evaluate(() => {
    // Starts with 4,194,304 characters and halves down to 1, keeping each piece that fits. As long
    // as the quota is below twice the first size, only a few characters stay free, too few for the
    // longer job record.
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(`filler ${size}`, 'x'.repeat(size));
      } catch {
        // Half as much may still fit.
      }
    }
  });
  await page.getByLabel('Client / Contract').fill('Salford');
  await press(page, 'Save');
  await acknowledge(page, 'Not saved: this device has no room left.');
  // A failed save must not cost the user what was typed.
  await expect(page.getByLabel('Client / Contract')).toHaveValue('Salford');

  // Stands for a deletion elsewhere while this page is open. Saving must then report the missing
  // job and return to the list, not bring the job back.
  await page.evaluate(() => localStorage.removeItem('highways_jobs'));
  await press(page, 'Save');
  await acknowledge(page, 'Job not found.');
  await expect(page).toHaveURL(jobsAddress);
});

test('an unreadable picture is named, the others are kept readable, and all go with their job', async ({ page }) => {
  await openJob(page);
  await tab(page, 'Photos');
  const shot = await cameraShot(page);
  await page
    .locator('#beforePicker')
    .setInputFiles([
      shot,
      { ...shot, name: 'broken.jpg', buffer: Buffer.from('no') },
      await cameraShot(page, 'image/png'),
    ]);
  await press(page, 'Upload');
  await acknowledge(page, 'broken.jpg');
  await expect(page.getByText('Before photos: 2/3')).toBeVisible();
  // Photo 2 is the PNG, because the broken file takes up no number.
  const ground = await page.getByRole('img', { name: 'Photo 2' }).evaluate((sketch: HTMLImageElement) => {
    const context = document.createElement('canvas').getContext('2d')!;
    // Copies the single pixel in the lower right corner, which was transparent in the sketch.
    // Opaque white means that a ground was laid beneath it; otherwise the black drawing could end
    // up on black.
    context.drawImage(sketch, sketch.naturalWidth - 1, sketch.naturalHeight - 1, 1, 1, 0, 0, 1, 1);
    return [...context.getImageData(0, 0, 1, 1).data];
  });
  expect(ground, 'a sketch stays readable').toEqual([255, 255, 255, 255]);

  await press(page, 'Delete');
  await answerDialog(page, true);
  await expect(page.getByText('No jobs on this device yet.')).toBeVisible();
  const picturesLeft = await page.evaluate(async () => {
    // Turns an IndexedDB request into a promise. Errors are not passed on, so a failing request
    // would show as a timeout of the test.
    const result = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => (request.onsuccess = () => resolve(request.result)));
    return result((await result(indexedDB.open('brontavel'))).transaction('pictures').objectStore('pictures').count());
  });
  expect(picturesLeft).toBe(0);
});

// Creating a job empties the order field, while merely opening another job keeps the half-written
// text. Both have to hold when the list is reached again through the browser's history.
test('after "Back" the next job begins empty, and half an order is still there', async ({ page }) => {
  const order = page.getByLabel('Order / Instruction');
  await page.goto(jobsAddress);
  await order.fill('Joint the cut cable');
  await press(page, 'Create Job');
  await expect(page.getByRole('tab', { name: 'RAMS' })).toBeVisible();
  await page.goBack();
  await expect(order).toHaveValue('');
  await order.fill('Replace the lamp');
  await page.locator('#jobs a').first().click();
  await expect(page.getByRole('tab', { name: 'RAMS' })).toBeVisible();
  await page.goBack();
  await expect(order).toHaveValue('Replace the lamp');
});

test('an order fills in what it says and nothing else, and a failure is told', async ({ page, backend }) => {
  await page.goto(jobsAddress);
  await page.getByLabel('Work Type').selectOption('Column installation');
  await press(page, 'AI Extract Job Details');
  await acknowledge(page, 'The order could not be read');
  // "Gritting" is not taken over, so the chosen work type stays, while the two places are joined
  // to "A6, M60".
  const suggestion = { work_type: 'Gritting', locations: ['A6', 'M60'] };
  backend.interfere('POST /api/highways/ai/extract-job', { status: 200, body: { suggestion } });
  await press(page, 'AI Extract Job Details');
  await expect(page.getByLabel('Main Location')).toHaveValue('A6, M60');
  await expect(page.getByLabel('Work Type')).toHaveValue('Column installation');
  await page.getByLabel('Client').fill('Trafford');
  // A reading without places clears the place that came from the previous order, but leaves the
  // client that was typed by hand.
  const next = { status: 200, body: { suggestion: { locations: [] } } };
  backend.interfere('POST /api/highways/ai/extract-job', next);
  await press(page, 'AI Extract Job Details');
  await expect(page.getByLabel('Main Location'), 'the last order’s place').toHaveValue('');
  await expect(page.getByLabel('Client')).toHaveValue('Trafford');

  await press(page, 'Add Demo Jobs');
  // The second press must add nothing: two jobs remain, not four.
  await press(page, 'Add Demo Jobs');
  await acknowledge(page, 'Demo jobs already exist');
  expect(await stored(page)).toHaveLength(2);
});

test('the authorising officer creates, withdraws and prints a folder', async ({ page }) => {
  await page.goto('/subcontractor/highways/ao-dashboard');
  await page.getByLabel('Operative name').fill('Ann Lee');
  await page.getByLabel('Qualifying Supervisor Name').fill('Sheila Grant');
  // The empty entries between and after the commas are dropped, which leaves "LV isolation, column
  // works" on the printed folder.
  await page.getByLabel('Scope').fill('LV isolation, , column works,');
  await press(page, 'Create');
  await expect(page.getByRole('alert')).toHaveText('Both supervisor roles are required.');
  // Exact, because "Qualifying Supervisor Name" contains this label.
  await page.getByLabel('Supervisor Name', { exact: true }).fill('Stuart Bell');
  // Enter in a text field must not create the folder; only the button does.
  await page.keyboard.press('Enter');
  expect(await stored(page, 'highways_folders')).toEqual([]);
  await page.getByLabel('D&A status').selectOption('Valid');
  await press(page, 'Create');
  await expect(page.getByLabel('Operative name')).toBeEmpty();
  await expect(page.getByLabel('D&A status'), 'the next operative has yet to be tested').toHaveValue('Unknown');
  await press(page, 'Approve/Withdraw');

  const paper = await printed(page, 'Export');
  await expect(paper.getByText('Scope: LV isolation, column works')).toBeVisible();
  // The history is printed with the latest entry first.
  await expect(paper.getByRole('listitem')).toHaveText([/Status set to Withdrawn/, /Created & Approved/]);
});

test('the folders are shown to signed-in staff alone, also while the guard has no answer', async ({
  page,
  context,
  backend,
  signInAs,
}) => {
  const dashboard = '/subcontractor/highways/ao-dashboard';
  const folders = page.locator('#folders li');
  // Counts the folders instead of asking whether they are hidden, so that records left in the page
  // out of sight fail as well.
  async function expectShut() {
    await expect(page.getByText('These records are for signed-in staff.')).toBeVisible();
    await expect(folders).toHaveCount(0);
    await expect(page.getByLabel('Operative name')).toBeHidden();
  }
  await page.goto(dashboard);
  await press(page, 'Demo');
  await page.getByLabel('Operative name').fill('Ann Lee');
  await page.waitForFunction(() => navigator.serviceWorker.controller);

  // A second page of the same context shares the sign-in, so its logout has to reach the dashboard
  // that is still open. The folders vanish there, but the half-filled form keeps its text for the
  // next sign-in.
  const other = await context.newPage();
  await other.goto(jobsAddress);
  await pressInMenu(other, 'Logout');
  await expect(folders.first()).toBeHidden();
  await expect(page.getByLabel('Operative name')).toHaveValue('Ann Lee');
  await signInAs('supervisor');
  await expect(folders.first()).toBeVisible();

  await other.goto(jobsAddress);
  await pressInMenu(other, 'Logout');
  await other.waitForURL('/login');
  await context.setOffline(true);
  // A reload without a network leaves the browser under test saying that it has one.
  await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { get: () => false }));
  await page.reload();
  await expectShut();

  // Leaves the dashboard first, so that the page opened below starts afresh with the new user and
  // the held request.
  await page.goto('about:blank');
  await context.setOffline(false);
  await signInAs('operative');
  // With the guard's question unanswered the records must already be shut; the answer then sends
  // the operative to their own home screen.
  const guard = backend.hold('GET /api/users/me');
  await page.goto(dashboard);
  await expectShut();
  guard.release();
  await expect(page).toHaveURL('/operative/operative-dashboard');
});

test('a job opens after an update that was cut short, and while host and backend answer 503', async ({
  page,
  context,
  backend,
}) => {
  const heading = page.getByRole('heading', { name: 'HW-1 - Sign fault repair' });
  await openJob(page);
  await page.waitForFunction(() => navigator.serviceWorker.controller);

  // The job page now asks for a script that cannot be fetched, as after an update that broke off
  // halfway. The pattern matches the address with and without a query.
  await context.route('**/highways/job{,?*}', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<script type="module" src="/_astro/new.js"></script>' }),
  );
  await context.route('**/_astro/new.js', (route) => route.abort());
  const outcome = await page.evaluate(async () => {
    // A different script address makes the browser install a new worker beside the active one. Its
    // first change of state tells the outcome: "redundant" means that the installation failed and
    // the old worker stays in charge.
    const { installing } = await navigator.serviceWorker.register('/subcontractor/highways/sw.js?new');
    await new Promise((resolve) => installing!.addEventListener('statechange', resolve));
    return installing!.state;
  });
  expect(outcome).toBe('redundant');
  await page.reload();
  await expect(heading).toBeVisible();

  // Playwright asks the latest matching route first, so this one overrides the page given above.
  await context.route('**/highways/job{,?*}', (route) => route.fulfill({ status: 503 }));
  backend.interfere('GET /api/users/me', { status: 503, times: 9 });
  await page.reload();
  await expect(heading).toBeVisible();
  // A 503 gives null, not an exception, and the job can still be saved.
  expect(await page.evaluate(() => window.BVAuth!.loadMe())).toBeNull();
  await press(page, 'Save');
  await acknowledge(page, 'Saved.');
});
