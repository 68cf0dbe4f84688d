import type { Page } from '@playwright/test';
import { expect, test } from '../fixtures.ts';

const screen = '/health-dashboard';
const row = (page: Page, label: string) => page.getByRole('listitem').filter({ hasText: label });

test('everything passes for a director, until the backend fails', async ({ page, signInAs, backend }) => {
  await signInAs('director');
  await page.goto(screen);
  await expect(page.locator('.probes > .good')).toHaveCount(21);

  backend.interfere('GET /api/public/firebase-config', { status: 500 });
  backend.interfere('GET /api/storage/ping', { cut: true });
  await page.getByRole('button', { name: 'Run All Tests' }).click();
  await expect(page.getByRole('status')).toContainText('6 failed');
  await expect(row(page, 'Database')).toContainText('❌');
  await expect(row(page, 'Storage API')).toContainText('❌ Offline');
});

test('a stranger is asked to sign in, and a bad token is a mark and no redirect', async ({ page, signInAs }) => {
  await page.goto(screen);
  await expect(page.getByText('⏳ Sign in first')).toHaveCount(3);

  await signInAs('director', { token: 'garbage' });
  await page.reload();
  await expect(page.getByRole('status')).toContainText('Last run');
  await expect(row(page, 'Directors Access')).toContainText('❌ Token invalid');
  await expect(page).toHaveURL(screen);
});
