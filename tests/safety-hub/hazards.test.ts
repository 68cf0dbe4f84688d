import type { Page } from '@playwright/test';
import { readDocument } from '../../local/areas/drive/records.ts';
import {
  actionKey,
  correctiveActions,
  hazardAttachments,
  hazardKey,
  hazards,
  raiseAction,
  raiseHazard,
  type SavedHazard,
} from '../../local/areas/safety-hub/records.ts';
import { localDayOf, localToday, oneDay } from '../../local/days.ts';
import { users } from '../../local/people.ts';
import type { Reach } from '../../local/store.ts';
import { answerDialog, expect, expectTold, isReadBy, test } from '../fixtures.ts';
import { applySite, ownSite, photo } from './site.ts';

const register = '/safety-hub/hazard-register';
const drawer = (page: Page) => page.locator('.bv-drawer');
const press = (page: Page, name: string) => drawer(page).getByRole('button', { name, exact: true }).click();
const toasts = (page: Page) => page.locator('.bv-toasts');
const rows = (page: Page) => page.locator('#records tbody tr');

async function addPhoto(page: Page, file = photo) {
  const chooser = page.waitForEvent('filechooser');
  await press(page, 'Add photo');
  await (await chooser).setFiles(file);
}

function hazardWithAction(demo: Reach, fields: Partial<SavedHazard> = {}) {
  const site_id = ownSite(demo);
  const hazard = raiseHazard(demo, { site_id, title: 'Open edge', risk_rating: 'High', ...fields });
  const action = raiseAction(demo, {
    site_id,
    action_text: 'Fit a rail',
    source_type: 'hazard',
    source_id: hazardKey(hazard),
  });
  return { site_id, hazard, action, address: `${register}?open_hazard=${hazardKey(hazard)}` };
}

test('a hazard is logged with a photo, and closes only after its action has, with evidence', async ({
  page,
  demo,
  signInAs,
}) => {
  await signInAs('supervisor');
  const site_id = ownSite(demo);
  await page.goto(register);
  await expect(rows(page).first()).toBeVisible();
  await page.getByRole('button', { name: 'New hazard' }).click();
  await expect(toasts(page)).toContainText('Select a site (or apply');
  await page.locator('#site').selectOption(site_id);
  await page.getByRole('button', { name: 'New hazard' }).click();

  await page.locator('#hzTitle').fill('Open edge <b>east</b>');
  await page.locator('#hzRisk').selectOption('High');
  await page.getByPlaceholder('Note (optional)').fill(' Level 2 ');
  await addPhoto(page);
  await expect(drawer(page).getByRole('listitem')).toContainText(/edge\.png.* • Level 2/s);
  await press(page, 'Create Corrective Action');
  await page.locator('#qaText').fill('Fit a guard rail');
  await page.locator('#qaAssigned').selectOption({ label: 'Simone Clarke' });
  await press(page, 'Create');
  await expect(page.getByRole('list', { name: 'Linked actions' })).toContainText('Assigned: Simone Clarke');
  await press(page, 'Save');
  await expect(rows(page)).toContainText([/Open edge <b>east<\/b>/]);
  await expect(rows(page).locator('[data-th="Open actions"]')).toHaveText('1');
  await expect(page.locator('#actionRequiredBadge')).toHaveText('Action required: 1');
  const hazard = hazards(demo).first({ site_id })!;
  const { stored_filename } = hazardAttachments(demo).first({ record: hazardKey(hazard) })!;
  expect(Buffer.from(readDocument(demo, stored_filename).content)).toEqual(photo.buffer);

  await page.locator('#hzStatus').selectOption('closed');
  await press(page, 'Save');
  await expect(page.locator('#hzCloseBlocked')).toContainText('Cannot close: 1 open action(s) linked.');
  await expect(page.getByRole('button', { name: 'Force close (admin)' })).toBeHidden();

  await press(page, 'Close');
  await expectTold(page, 'Discard your entries?');
  await page.getByRole('button', { name: /^More for/ }).click();
  await page.getByRole('link', { name: 'Create action' }).click();
  await page.getByRole('button', { name: 'Evidence' }).click();
  await press(page, 'Close action');
  await expect(toasts(page)).toContainText('Evidence note is required to close.');
  await page.locator('#acEvidenceNote').fill('Rail fitted');
  await press(page, 'Close action');
  await expect(toasts(page)).toContainText('Upload at least 1 evidence photo first.');
  await addPhoto(page, { ...photo, buffer: Buffer.alloc(0) });
  await expect(toasts(page)).toContainText('This file is empty.');
  await addPhoto(page);
  await expect(drawer(page).getByText('edge.png')).toBeVisible();
  const unsaved = drawer(page).getByText('Not saved', { exact: true });
  await expect(unsaved).toBeHidden();
  await page.locator('#acPriority').selectOption('Low');
  await press(page, 'Close action');
  await expect(page.locator('#acStatus')).toHaveValue('closed');
  await expect(unsaved).toBeInViewport();
  await press(page, 'Save');
  await expect(unsaved).toBeHidden();
  expect(correctiveActions(demo).first({ site_id })).toMatchObject({
    status: 'closed',
    close_evidence_note: 'Rail fitted',
    priority: 'Low',
  });

  await press(page, 'Open source');
  await page.locator('#hzStatus').selectOption('closed');
  await press(page, 'Save');
  await expect(drawer(page).getByText('Status: Closed')).toBeVisible();
});

test('a director forces a close, whatever the status field shows by then', async ({ page, demo, signInAs }) => {
  await signInAs('director');
  const { hazard, address } = hazardWithAction(demo);
  await page.goto(address);
  await page.locator('#hzStatus').selectOption('closed');
  await press(page, 'Save');
  await expect(page.locator('#hzCloseBlocked')).toBeVisible();
  await page.locator('#hzStatus').selectOption('open');
  await press(page, 'Force close (admin)');
  await expect(page.locator('#hzStatus')).toHaveValue('closed');
  expect(hazards(demo).get(hazard.id)!.status).toBe('closed');
});

test('a save takes back neither a colleague’s changes nor a close that is under way', async ({
  page,
  demo,
  backend,
  signInAs,
}) => {
  await signInAs('director');
  const { hazard, action, address, site_id } = hazardWithAction(demo);
  await page.goto(address);
  await page.locator('#hzControls').fill('Barrier');
  hazards(demo).change(hazard.id, { status: 'closed', risk_rating: 'Low' });
  await press(page, 'Save');
  await expect(drawer(page).getByText('Status: Closed')).toBeVisible();
  expect(hazards(demo).get(hazard.id)).toMatchObject({ controls: 'Barrier', status: 'closed', risk_rating: 'Low' });

  await page.goto(`/safety-hub/corrective-actions?site_id=${site_id}`);
  await page.getByRole('button', { name: 'Fit a rail', exact: true }).click();
  await page.locator('#acEvidenceNote').fill('Rail fitted');
  const closing = backend.hold(`POST /api/actions/${actionKey(action)}/close`);
  await press(page, 'Close action');
  await closing.arrived;
  await page.locator('#acPriority').selectOption('Low');
  await press(page, 'Save');
  closing.release();
  await expect(toasts(page)).toContainText('Action updated');
  expect(correctiveActions(demo).get(action.id)).toMatchObject({ status: 'closed', priority: 'Low' });
});

test('neither a late answer nor a slip takes away what is being typed, and a colleague’s close is shown', async ({
  page,
  demo,
  backend,
  signInAs,
}) => {
  await signInAs('director');
  const { action, site_id } = hazardWithAction(demo);
  await page.goto(`/safety-hub/corrective-actions?site_id=${site_id}`);
  const creating = backend.hold('POST /api/actions');
  await page.getByRole('button', { name: 'New action' }).click();
  await creating.arrived;
  await page.getByRole('button', { name: 'Fit a rail', exact: true }).click();
  const note = page.locator('#acEvidenceNote');
  await note.fill('Rail fitted');
  creating.release();
  await expect(rows(page)).toHaveCount(2);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog', { name: 'Discard your entries?' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog', { name: 'Discard your entries?' })).toBeHidden();
  await expect(note).toBeVisible();
  await expect(note).toHaveValue('Rail fitted');

  correctiveActions(demo).change(action.id, { status: 'closed' });
  await press(page, 'Close action');
  await expect(toasts(page)).toContainText('This action is closed already');
  await expect(toasts(page)).toContainText('This is how the action stands now.');
  await expect(page.locator('#acStatus')).toHaveValue('closed');
  await press(page, 'Close');
  await answerDialog(page, true);
  await expect(note).toBeHidden();
});

test('the backend refuses the ways round its rules', async ({ page, demo, backend, signInAs }) => {
  const { hazard, action, site_id } = hazardWithAction(demo);
  const foreign = raiseHazard({ store: backend.store, company: 'CALDER' }, { site_id, title: 'Theirs' });
  await signInAs('site_manager');
  await page.goto(register);
  const Authorization = `Bearer ${await page.evaluate(() => localStorage.firebaseIdToken)}`;
  const attempts = [
    [`/api/hazards/${hazardKey(hazard)}`, { status: 'closed', override: true }, 403],
    [`/api/hazards/${hazardKey(hazard)}`, { due_date: '2026-02-31' }, 400],
    [`/api/actions/${actionKey(action)}`, { status: 'closed' }, 409],
    [`/api/hazards/${hazardKey(foreign)}`, { title: 'Mine' }, 404],
  ] as const;
  for (const [path, data, status] of attempts) {
    expect((await page.request.patch(path, { data, headers: { Authorization } })).status(), path).toBe(status);
  }
});

test('a save keeps an assignee whom the list lacks, and a failed one keeps what was typed', async ({
  page,
  demo,
  backend,
  signInAs,
}) => {
  await signInAs('site_manager');
  const { uid } = users(demo.store, demo.company).first({ role: 'supervisor' })!;
  const { hazard, address } = hazardWithAction(demo, { assigned_to_user_id: uid });
  backend.interfere('GET /api/site-assignments/users', { status: 500 });
  await page.goto(address);
  await expect(page.locator('#hzAssigned option')).toHaveText(['Unassigned']);
  await expect(drawer(page)).toContainText('Stays Stuart Bell');
  await page.locator('#hzControls').fill('Barrier');
  backend.interfere(`PATCH /api/hazards/${hazardKey(hazard)}`, { cut: true });
  await press(page, 'Save');
  await expect(toasts(page)).toContainText(/Save failed.*No answer came\. It may have arrived/);

  const saving = backend.hold(`PATCH /api/hazards/${hazardKey(hazard)}`);
  await press(page, 'Save');
  await saving.arrived;
  await page.locator('#hzControls').fill('Barrier and sign');
  saving.release();
  await expect(page.locator('#hzAssigned')).toHaveValue(uid);
  await expect(page.locator('#hzControls')).toHaveValue('Barrier and sign');
  expect(hazards(demo).get(hazard.id)).toMatchObject({ assigned_to_user_id: uid, controls: 'Barrier' });

  const lastSave = backend.hold(`PATCH /api/hazards/${hazardKey(hazard)}`);
  await press(page, 'Save');
  await lastSave.arrived;
  await press(page, 'Close');
  lastSave.release();
  await expect(page.locator('#hzControls')).toBeHidden();
  expect(hazards(demo).get(hazard.id)).toMatchObject({ controls: 'Barrier and sign' });
});

test('late replies show neither an earlier filter’s rows nor an earlier record', async ({
  page,
  demo,
  backend,
  signInAs,
}) => {
  await signInAs('site_manager');
  const { hazard, site_id } = hazardWithAction(demo);
  raiseHazard(demo, { site_id, title: 'Dust', risk_rating: 'Low' });
  await applySite(page, site_id);
  await page.goto(register);
  await expect(rows(page)).toHaveCount(2);

  const record = backend.hold(`GET /api/hazards/${hazardKey(hazard)}`);
  await page.getByRole('button', { name: 'Open edge', exact: true }).click();
  await record.arrived;
  await press(page, 'Close');
  await page.getByRole('button', { name: 'Dust', exact: true }).dblclick();
  await expect(page.locator('#hzTitle')).toHaveValue('Dust');
  const lastReply = page.waitForResponse('**/api/site-assignments/users*');
  record.release();
  await isReadBy(page, lastReply);
  await expect(page.locator('#bvDrawerTitle')).toContainText('Dust');
  await expect(page.locator('#hzTitle')).toHaveValue('Dust');
  await press(page, 'Close');

  const list = backend.hold('GET /api/hazards');
  await page.locator('#risk').selectOption('High');
  await list.arrived;
  await expect(rows(page)).toHaveCount(0);
  const dropped = page.waitForEvent('requestfailed');
  await page.locator('#risk').selectOption('Low');
  await dropped;
  list.release();
  await expect(rows(page)).toContainText(['Dust']);
  await expect(toasts(page)).toBeHidden();
  await page.getByRole('searchbox').pressSequentially('edge');
  await expect(page.getByText('No hazards found')).toBeVisible();
  await page.locator('#risk').selectOption('');
  await expect(rows(page)).toContainText(['Open edge']);
});

test('a failed list says so, still opens the linked hazard, and never counts a false zero', async ({
  page,
  demo,
  backend,
  signInAs,
}) => {
  await signInAs('site_manager');
  const { address, site_id, hazard, action } = hazardWithAction(demo);
  await applySite(page, site_id);
  backend.interfere('GET /api/hazards', { status: 500, body: { error: 'Database down' } });
  backend.interfere('GET /api/sites/list', { status: 500 });
  await page.goto(address);
  await expect(page.locator('#hzTitle')).toHaveValue('Open edge');
  await expect(toasts(page)).toContainText('Failed to load hazardsDatabase down');
  await press(page, 'Close');
  const noSites = page.locator('#siteFailure');
  await expect(noSites).toContainText('The sites could not be loaded.');
  await noSites.getByRole('button', { name: 'Try again' }).click();
  await expect(noSites).toBeHidden();
  await expect(page.locator('#site')).toHaveValue(site_id);
  const count = rows(page).locator('[data-th="Open actions"]');
  backend.interfere('GET /api/actions', { status: 500 });
  const refused = page.waitForResponse('**/api/actions?*');
  await page.getByRole('button', { name: 'Try again' }).click();
  await isReadBy(page, refused);
  await expect(count).toHaveText('—');

  raiseAction(demo, { site_id, action_text: 'Fit a sign', source_type: 'hazard', source_id: hazardKey(hazard) });
  await page.getByRole('searchbox').fill('edge');
  await expect(count).toHaveText('2');
  await page.getByRole('button', { name: 'Open edge', exact: true }).click();
  correctiveActions(demo).change(action.id, { status: 'closed' });
  await press(page, 'Save');
  await expect(count).toHaveText('1');
});

test('actions follow the address’s site and hazard, their filters and the board', async ({ page, demo, signInAs }) => {
  const { uid } = await signInAs('site_manager');
  const { site_id, hazard } = hazardWithAction(demo);
  raiseAction(demo, {
    site_id,
    action_text: 'Late one',
    due_date: '2020-01-01',
    assigned_to_user_id: uid,
    status: 'in_progress',
  });
  await applySite(page, 'ELSEWHERE');
  await page.goto(`/safety-hub/corrective-actions?site_id=${site_id}&from_hazard=${hazardKey(hazard)}`);
  await expect(page.locator('#overdueBadge')).toHaveText('Overdue: 1');
  await page.getByRole('button', { name: 'New action' }).click();
  await expect(drawer(page)).toContainText(`hazard:${hazardKey(hazard)}`);
  await press(page, 'Close');
  await page.locator('#site').selectOption('NO-1001');
  await page.getByRole('button', { name: 'New action' }).click();
  await expect(drawer(page)).toContainText('No source linked');
  await press(page, 'Close');
  await page.locator('#site').selectOption(site_id);

  await page.locator('#assigned').selectOption(uid);
  await expect(rows(page)).toContainText(['Late one']);
  await expect(rows(page)).toHaveCount(1);
  await page.locator('#site').selectOption('');
  await expect(rows(page)).toHaveCount(3);
  await page.getByLabel('Overdue only').check();
  await page.getByRole('button', { name: 'Toggle Kanban' }).click();
  await expect(page.locator('#kanbanView section')).toHaveText([
    /Open\s*0/,
    /In Progress\s*1.*Late one/s,
    /Closed\s*0/,
  ]);
});

test('a register that stayed open over night shows what is due today', async ({ page, demo, signInAs }) => {
  await signInAs('site_manager');
  const [today, tomorrow] = [localToday(), localDayOf(new Date(Date.now() + oneDay))];
  const { site_id, hazard } = hazardWithAction(demo, { due_date: tomorrow });
  await applySite(page, site_id);
  await page.clock.install({ time: Date.now() - oneDay });
  await page.goto(register);
  await expect(rows(page)).toContainText('Due in 1 day');
  hazards(demo).change(hazard.id, { due_date: today });
  await page.clock.setSystemTime(Date.now());
  await page.locator('#actionRequiredBadge').click();
  await expect(rows(page)).toContainText('Due today');
});

test('without a sign-in nothing is asked for', async ({ page }) => {
  const asked: string[] = [];
  page.on('request', (request) => /api\/(hazards|sites)/.test(request.url()) && asked.push(request.url()));
  await page.goto(register);
  await expect(toasts(page)).toContainText('Not signed in');
  await expect(page.getByRole('link', { name: 'Log in' })).toBeVisible();
  expect(asked).toEqual([]);
});
