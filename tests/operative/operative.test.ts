import type { Page } from '@playwright/test';
import { operativeProfiles, safetyReports } from '../../local/areas/operative/records.ts';
import { register } from '../../local/areas/registers/records.ts';
import { demoPassword } from '../../local/demo.ts';
import { addPerson, userByEmail, users } from '../../local/people.ts';
import { answerDialog, expect, test } from '../fixtures.ts';
import { cardPicture } from '../training/pictures.ts';

const press = (page: Page, name: string) => page.getByRole('button', { name }).first().click();

test.beforeEach(({ signInAs }) => signInAs('operative'));

async function saveProfile(page: Page) {
  await press(page, 'Save Profile');
  await expect(page.getByText('Profile saved successfully!')).toBeVisible();
}

test('changing a boot size wipes no medical data, which no device holds, and brings back no former next of kin', async ({
  page,
  demo,
}) => {
  await page.goto('/operative/operative-profile');
  await page.getByLabel('Change your photo').setInputFiles(cardPicture());
  await page.getByLabel('Medical Conditions').fill('Penicillin allergy');
  await page.getByLabel('Respiratory issues').check();
  await page.getByLabel('Next of Kin Name').fill('May Lee');
  await saveProfile(page);
  const onAnotherPhone = (nokName: string) =>
    operativeProfiles(demo).change(operativeProfiles(demo).all()[0]!.id, { nokName });
  onAnotherPhone('Ben Lee');
  await page.getByLabel('Boot Size').selectOption('10');
  await saveProfile(page);
  expect(operativeProfiles(demo).all()).toMatchObject([{ bootSize: '10', nokName: 'Ben Lee' }]);
  await page.reload();
  onAnotherPhone('Kit Lee');
  await page.getByLabel('Boot Size').selectOption('11');
  await saveProfile(page);
  expect(operativeProfiles(demo).all()).toMatchObject([
    {
      bootSize: '11',
      nokName: 'Kit Lee',
      medConditions: 'Penicillin allergy',
      respiratory: true,
      profileImage: expect.stringMatching(/^data:image/),
    },
  ]);
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toMatch(/Penicillin|respiratory|data:image/);
});

test('a new phone wipes nothing, and a field emptied without a signal is emptied at the next save', async ({
  page,
  context,
  demo,
}) => {
  const known = { nokName: 'May Lee', mobile: '07700 900123', profileImage: 'data:image/png;base64,AA==' };
  operativeProfiles(demo).add({ user_id: users(demo.store, demo.company).first({ role: 'operative' })!.id, ...known });
  await page.goto('/operative/operative-profile');
  await page.getByLabel('Boot Size').selectOption('11');
  await saveProfile(page);
  await page.reload();
  await saveProfile(page);
  expect(operativeProfiles(demo).all()).toMatchObject([{ ...known, bootSize: '11' }]);

  await page.getByLabel('Mobile Number').fill('0');
  await page.getByLabel('Mobile Number').clear();
  await context.setOffline(true);
  await press(page, 'Save Profile');
  await expect(page.getByText('has not been saved')).toBeVisible();
  await context.setOffline(false);
  await page.reload();
  await saveProfile(page);
  expect(operativeProfiles(demo).all()).toMatchObject([{ ...known, mobile: '' }]);
});

test('on a shared phone each operative finds their own profile', async ({ page, signInAs, demo }) => {
  const mobile = page.getByLabel('Mobile Number');
  await page.goto('/operative/operative-profile');
  await mobile.fill('07700 900123');
  await saveProfile(page);
  await page.goto('/field/index');
  await signInAs(userByEmail(demo.store, 'chidi.eze@demo.example')!);
  await page.goBack();
  await expect(mobile).toHaveValue('');
  await saveProfile(page);
  await signInAs('operative');
  await page.reload();
  await expect(mobile).toHaveValue('07700 900123');
});

test('a safety report without a signal is not called submitted, and stays in the form', async ({
  page,
  context,
  demo,
}) => {
  await page.clock.setFixedTime('2027-06-14T16:40:00+01:00');
  await page.goto('/operative/operative-safety');
  await page.goto('/field/index');
  await page.clock.setFixedTime('2027-06-14T17:00:00+01:00');
  await page.goBack();
  await expect(page.getByLabel('Date & Time')).toHaveValue('2027-06-14T17:00');
  await page.clock.setFixedTime('2027-06-15T07:40:00+01:00');
  await page.getByLabel('Incident Type').selectOption('Near Miss');
  await page.clock.setFixedTime('2027-06-15T07:50:00+01:00');
  await page.getByLabel('Description').fill('A brick fell.');
  await press(page, 'Submit Safety Report');
  await expect(page.getByLabel('Location')).toBeFocused();
  await page.getByLabel('Location').fill('Gate 2');
  await context.setOffline(true);
  await press(page, 'Submit Safety Report');
  await expect(page.getByText('Not sent.')).toBeInViewport();
  await expect(page.getByText('submitted successfully')).toBeHidden();
  await context.setOffline(false);
  await press(page, 'Submit Safety Report');
  await expect(page.getByText('submitted successfully')).toBeInViewport();
  await expect(page.getByLabel('Description')).toHaveValue('');
  expect(safetyReports(demo).all()).toMatchObject([
    { type: 'Near Miss', date: '2027-06-15T07:40', location: 'Gate 2', description: 'A brick fell.' },
  ]);
});

test('a major injury stands in the site’s register as grave and to be investigated', async ({ page, demo }) => {
  await page.goto('/operative/operative-safety');
  await page.getByLabel('Incident Type').selectOption('Major Injury');
  await page.getByLabel('Location').fill('Gate 2');
  await page.getByLabel('Description').fill('A broken leg.');
  await press(page, 'Submit Safety Report');
  await expect(page.getByText('submitted successfully')).toBeVisible();
  expect(register(demo, 'incidents').all({ type: 'Major Injury' })).toMatchObject([
    { severity: 'High', investigation_required: true },
  ]);
});

test('whoever belongs to no company yet is told that nobody has their report', async ({ page, backend, signInAs }) => {
  const newcomer = { company_id: '', email: 'jo@new.example', role: 'operative', contact_name: 'Jo' } as const;
  await signInAs(addPerson(backend.store, newcomer, demoPassword));
  await page.goto('/operative/operative-safety');
  await page.getByLabel('Incident Type').selectOption('Major Injury');
  await page.getByLabel('Location').fill('Gate 2');
  await page.getByLabel('Description').fill('A broken leg.');
  await press(page, 'Submit Safety Report');
  await expect(page.getByText('Not sent.')).toHaveText(
    'Not sent. You belong to no company here yet. Tell your supervisor now. Your report is still in the form.',
  );
  await expect(page.getByLabel('Description')).toHaveValue('A broken leg.');
});

test.describe('attendance', () => {
  const inside = { latitude: 51.5091, longitude: -0.1278 };
  const outside = { latitude: 51.5093, longitude: -0.1278 };
  test.use({ permissions: ['geolocation'], geolocation: inside });

  async function isTold(page: Page, text: string) {
    await expect(page.getByRole('dialog')).toContainText(text);
    await answerDialog(page, true);
  }

  test('a shift outlasts a reload, ends at the fence and can be edited into a night shift', async ({
    page,
    context,
  }) => {
    await page.clock.setFixedTime('2027-06-14T00:30:00+01:00');
    await page.goto('/operative/operative-attendance');
    await isTold(page, 'Clocked in at Central Plaza Site');
    await page.clock.setFixedTime('2027-06-14T09:00:00+01:00');
    await page.reload();
    await expect(page.getByText('You are here')).toBeVisible();
    await context.setGeolocation(outside);
    await isTold(page, 'Clocked out. Attendance saved.');
    await expect(page.getByTitle('Central Plaza Site: 8.50h')).toHaveText(/^\s*14/);
    await press(page, 'Edit');
    await page.getByLabel('Edit clock-in time').fill('22:00');
    await page.getByLabel('Edit clock-out time').fill('06:15');
    await answerDialog(page, true);
    await expect(page.getByRole('row', { name: /2027-06-14/ })).toContainText('8.25h');
  });

  test('a shift that was left open does not swallow the night and the next day', async ({ page }) => {
    await page.clock.setFixedTime('2027-06-14T07:00:00+01:00');
    await page.goto('/operative/operative-attendance');
    await isTold(page, 'Clocked in');
    await page.clock.setFixedTime('2027-06-15T07:00:00+01:00');
    await page.reload();
    await expect(page.getByText('You did not clock out on 14/06/2027')).toBeVisible();
    await isTold(page, 'Clocked in');
    await page.clock.setFixedTime('2027-06-15T15:00:00+01:00');
    await press(page, 'Clock Out');
    await isTold(page, 'Clocked out');
    await expect(page.getByRole('row', { name: /2027-06-15/ })).toContainText('8.00h');
    await expect(page.getByRole('row', { name: /2027-06-14/ })).toContainText('0.00h');
  });

  test('a shift whose end nobody saw stops at the last fix on site, and a day shows all its hours', async ({
    page,
    context,
  }) => {
    const at = (time: string) => page.clock.setFixedTime(`2027-06-14T${time}:00+01:00`);
    await at('07:00');
    await page.goto('/operative/operative-attendance');
    await isTold(page, 'Clocked in');
    await at('11:00');
    await page.reload();
    await expect(page.getByText('Within Central Plaza Site')).toBeVisible();
    await page.goto('about:blank');
    await at('12:30');
    await context.setGeolocation(outside);
    await page.goto('/operative/operative-attendance');
    await expect(page.locator('#forgotten')).toContainText('ends at 11:00');

    // The second shift ends while the page is open, but asleep.
    await context.setGeolocation(inside);
    await isTold(page, 'Clocked in');
    await at('17:00');
    await page.reload();
    await expect(page.getByText('Within Central Plaza Site')).toBeVisible();
    await at('22:30');
    await context.setGeolocation(outside);
    await expect(page.locator('#forgotten')).toContainText('ends at 17:00');
    await expect(page.getByTitle('Central Plaza Site: 4.00h')).toContainText('8.50h');
  });

  test('a day on site counts whole on a device that reports its position only when it moves', async ({
    page,
    context,
  }) => {
    await page.clock.install({ time: '2027-06-14T07:00:00+01:00' });
    await page.goto('/operative/operative-attendance');
    await isTold(page, 'Clocked in');
    await page.clock.runFor('08:00:00');
    await context.setGeolocation(outside);
    await isTold(page, 'Clocked out');
    await expect(page.getByRole('row', { name: /2027-06-14/ })).toContainText('8.00h');
  });

  test('whoever clocks out on site stays out until they have left and come back', async ({ page, context }) => {
    await page.clock.setFixedTime('2027-06-14T23:50:00+01:00');
    await page.goto('/operative/operative-attendance');
    await isTold(page, 'Clocked in');
    await press(page, 'Clock Out');
    await isTold(page, 'Clocked out');
    await page.clock.setFixedTime('2027-06-15T00:05:00+01:00');
    await page.reload();
    await expect(page.getByText('Within Central Plaza Site')).toBeVisible();
    await expect(page.locator('#statusBadge')).toHaveText('Clocked Out');
    await context.setGeolocation(outside);
    await expect(page.getByText('Not within any site')).toBeVisible();
    await context.setGeolocation(inside);
    await isTold(page, 'Clocked in');
  });

  test('hours that the device refuses are not called saved', async ({ page }) => {
    await page.goto('/operative/operative-attendance');
    await isTold(page, 'Clocked in');
    await page.evaluate(() => {
      Storage.prototype.setItem = () => {
        throw new Error('Full');
      };
    });
    await press(page, 'Clock Out');
    await expect(page.getByText('This device is full')).toBeVisible();
    await expect(page.locator('#statusBadge')).toHaveText('Clocked In');
  });
});

test('the record pages promise nothing that does not happen, and let no password out', async ({ page }) => {
  await page.goto('/operative/operative-hmrc');
  await page.getByLabel('Password').fill('secret');
  await press(page, 'Link My HMRC Account');
  await expect(page.getByRole('dialog')).toContainText('not available yet');
  await expect(page.getByLabel('Password')).toHaveValue('');
  await expect(page).toHaveURL('/operative/operative-hmrc');

  await page.evaluate(() => localStorage.setItem('operativeSettings', '{"shareProfile":false}'));
  await page.goto('/operative/operative-settings');
  await expect(page.getByRole('checkbox', { checked: false })).toHaveAccessibleName('Share Profile');
  await press(page, 'Delete My Account');
  await answerDialog(page, 'DELETE');
  await expect(page.getByText('nothing has been deleted')).toBeVisible();

  await page.goto('/operative/operative-documents');
  await page.locator('#documentFiles').setInputFiles([cardPicture('<b>one.png'), cardPicture('two.png')]);
  await expect(page.locator('#documents button')).toHaveText([/<b>one.png/, /two.png/]);
});
