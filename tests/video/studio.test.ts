/*
 * Follows a video order from the typed script through image uploads, the order itself and the
 * status checks to the file saved in the drive. The page runs on a clock the tests can push
 * forward, so its timed checks need no real waiting. `backend` refuses, holds or loses chosen
 * answers and lists the requests made, which is how the tests count orders. The starting steps
 * leave a filled script and a page that says "Ready".
 */
import { driveFiles, readDocument } from '../../local/areas/drive/records.ts';
import { videoDefaults, videoJobs } from '../../local/areas/video/records.ts';
import { expect, expectTold, isReadBy, test } from '../fixtures.ts';
import { asksBeforeLeaving, photo, press } from '../rams/helpers.ts';

const studio = '/subcontractor/ai-video-studio';

test.beforeEach(async ({ page, signInAs }) => {
  await signInAs('site_manager');
  // Has to come before `goto`, so that the timers the page sets while loading already belong to
  // this clock.
  await page.clock.install();
  await page.goto(studio);
  await expect(page.locator('#jobDetail')).toHaveText('Ready');
  await page.getByLabel('Script').fill('Welcome to the site.');
});

test('a script becomes one video in the drive, announced once, and its choices the defaults', async ({
  page,
  demo,
  backend,
}) => {
  await page.getByLabel('Title').fill('Gate rules');
  // Counts from zero, so this is the third entry. After the reload it must come back as
  // "voice-owen".
  await page.getByLabel('Voice').selectOption({ index: 2 });
  await page.getByLabel('Primary').fill('112233');
  await page.getByLabel('Or upload a new image').setInputFiles(photo());
  // The wait for the status answer is set up together with the press, so a quick answer isn't
  // missed.
  await Promise.all([page.waitForResponse(/heygen\/status/), press(page, 'Generate & Save')]);
  await expect(page.locator('#jobDetail')).toContainText('Status: p');

  // The studio finds the video finished before the job's record does, and both go to save it.
  const job = videoJobs(demo).first({ title: 'Gate rules' })!;
  // `[^]*` also runs across line breaks. The order matters: logo, background image, and the script
  // as the very end of the prompt.
  expect(job.prompt).toMatch(/company logo asset_id[^]*background image asset_id[^]*Welcome to the site\.$/);
  backend.interfere(`GET /api/heygen/jobs/${job.id}`, { status: 500, times: 100 });
  // A start at zero lies so far back that any running time counted from it is over.
  videoJobs(demo).change(job.id, { started_at: 0 });
  await page.clock.runFor(5000);
  await expect(page.locator('#jobLabel')).toHaveText('Saved');
  await expect(page.getByText('New AI video ready: Gate rules')).toBeVisible();
  const path = await page.locator('#result b').innerText();
  expect(path).toBe('NORTHGATE/General/AI Videos/induction/Gate rules.webm');
  // "V_VP8" is the codec name inside a WebM file, so finding it shows that video data was stored
  // and not, say, an error text.
  expect(Buffer.from(readDocument(demo, path).content).includes('V_VP8')).toBe(true);
  // Matches by the beginning of the name, so a second copy saved under a longer name would be
  // counted too.
  expect(driveFiles(demo).all(({ name }) => name.startsWith('Gate rules'))).toHaveLength(1);

  await page.reload();
  await expect(page.locator('#jobs')).toContainText('Status: completed · Saved: ');
  await expect(page.locator('#announcement')).toBeHidden();
  await expect(page.getByLabel('Primary')).toHaveValue('#112233');
  await expect(page.getByLabel('Voice')).toHaveValue('voice-owen');
  await expect(page.locator('#imageAsset option')).toHaveText(['None', 'yard.png']);
});

test('cancelled during an upload and started again, one video is ordered', async ({ page, backend }) => {
  const slow = backend.hold('POST /api/heygen/upload-company-logo');
  await press(page, 'Generate & Save');
  await slow.arrived;
  await press(page, 'Cancel');
  await expect(page.locator('#jobDetail')).toHaveText('Cancelled');
  // A status answer shows that the second run has placed its order before the first run's upload
  // is let go.
  await Promise.all([page.waitForResponse(/heygen\/status/), press(page, 'Generate & Save')]);
  const late = page.waitForResponse(/upload-company-logo/);
  slow.release();
  await isReadBy(page, late);
  // The first run, woken by its late upload answer, must stop there. If it went on, a second order
  // would stand in this list.
  expect(backend.requests.filter((request) => request.endsWith('video-agent'))).toHaveLength(1);
  // Cancel must still work for the second run; the end of the cancelled one may not switch it off.
  await expect(page.getByRole('button', { name: 'Cancel' })).toBeEnabled();
});

test('the script outlives a refused refresh, a sign-in that has ended, and a page left by mistake', async ({
  page,
  backend,
  signInAs,
}) => {
  const jobs = 'GET /api/heygen/jobs';
  // Meets the timed refresh, not a press: the fifteen seconds below bring it about. The page has
  // to stay where it is.
  backend.interfere(jobs, { status: 401, body: { error: 'Unauthorized' } });
  const refused = page.waitForResponse(/heygen\/jobs/);
  await page.clock.runFor(15_000);
  await isReadBy(page, refused);
  backend.interfere(jobs, { status: 403 });
  await press(page, 'Refresh');
  await expect(page.getByText('Could not load jobs.')).toBeVisible();
  await expect(page.locator('#bvDashError')).toContainText(
    'Access denied. You do not have permission to view this data.',
  );
  await expect(page).toHaveURL(studio);

  // The same status as the first refusal but with another message, and here the page tells the
  // user that the entries are kept.
  backend.interfere(jobs, { status: 401, body: { error: 'token invalid' } });
  await press(page, 'Refresh');
  await expectTold(page, 'Your entries are still here.', false);
  await asksBeforeLeaving(page);
  // Registered before `goto`, because leaving with entries in the form raises a question that has
  // to be answered first.
  page.once('dialog', (question) => question.accept());
  await page.goto('/login');
  await signInAs('site_manager');
  backend.interfere(jobs, { status: 503 });
  await page.goto(studio);
  await expect(page.getByLabel('Script')).toHaveValue('Welcome to the site.');
  await expect(page.locator('#jobs')).toContainText('Could not load jobs.');
  await press(page, 'Try again');
  await expect(page.locator('#jobs')).toContainText('No jobs yet.');

  await page.goto('/subcontractor/kestrelbox');
  await page.goBack();
  await expect(page.getByLabel('Script')).toHaveValue('Welcome to the site.');
});

for (const failing of ['GET /api/company/ai-video-defaults', 'GET /api/heygen/voices']) {
  test(`the company's voice outlasts a job after ${failing} has failed`, async ({ page, backend, demo }) => {
    await page.getByLabel('Voice').selectOption('voice-owen');
    await press(page, 'Save defaults');
    await expectTold(page, 'Defaults saved.');
    // Cut after the defaults were saved, so the reloaded page lacks either the defaults or the
    // list of voices. Generating also stores the choices made, and an unfilled voice must not
    // replace "voice-owen".
    backend.interfere(failing, { cut: true });
    await page.reload();
    await expect(page.locator('#jobDetail')).toHaveText('Ready');
    await Promise.all([page.waitForResponse(/video-agent/), press(page, 'Generate & Save')]);
    expect(videoDefaults(demo).all()).toMatchObject([{ voice_id: 'voice-owen' }]);
  });
}

test('an order without an answer is not paid for twice unasked', async ({ page, backend }) => {
  // The order arrives but its answer is lost, so the page can't tell whether it was placed.
  backend.interfere('POST /api/heygen/video-agent', { loseAnswer: true });
  await press(page, 'Generate & Save');
  await expect(page.locator('#jobDetail')).toContainText('Failed to create job. No answer came. It may have arrived');
  await press(page, 'Generate & Save');
  await expectTold(page, 'Send again?', false);
  await expect(page.locator('#jobDetail')).toContainText('It was not sent again.');
  // Still one after the second press, since the question "Send again?" was answered with no.
  expect(backend.requests.filter((request) => request === 'POST /api/heygen/video-agent')).toHaveLength(1);
});
