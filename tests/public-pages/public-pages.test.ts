import { clientErrors } from '../../local/areas/public-pages.ts';
import { answerDialog, expect, test } from '../fixtures.ts';

test('each chat answer lands on the line of its own message, whatever the order', async ({ page, backend }) => {
  const chat = 'POST /chat-service/chat';
  const first = backend.hold(chat, { status: 500, body: { response: 'First <b>answer</b>' } });
  const second = backend.hold(chat, { status: 200, body: {} });
  backend.interfere(chat, { status: 200, body: '<html>' });
  await page.goto('/chat');
  await page.getByRole('button', { name: 'Chat with Brontavel AI' }).click();
  const field = page.getByPlaceholder('Type a message...');
  for (const message of ['one', '  ', '<i>two</i>', 'three']) {
    const sent = message.trim() ? page.waitForRequest('**/chat-service/chat') : undefined;
    await field.fill(message);
    await page.getByRole('button', { name: 'Send' }).click();
    await sent;
  }
  await expect(page.getByText('Error occurred.')).toBeVisible();
  second.release();
  await expect(page.getByText('Sorry, I didn’t')).toBeVisible();
  first.release();
  await expect(page.locator('#chatMessages p')).toHaveText([
    'AI: Hello! How can I help you today?',
    'You: one',
    'AI: First <b>answer</b>',
    'You: <i>two</i>',
    'AI: Sorry, I didn’t understand that.',
    'You: three',
    'AI: Error occurred. Please try again.',
  ]);
});

test('a contact message that is refused stays in the form until it has been sent', async ({ page, backend }) => {
  await page.goto('/contact');
  await page.getByLabel('Your Name').fill('Ann Lee');
  await page.getByLabel('Email Address').fill('ann@site.example');
  await page.getByLabel('Subject').fill('Price');
  await page.getByRole('textbox', { name: 'Message' }).fill('Forty people, two sites');
  backend.interfere('POST /api/send-admin-message', { status: 400 });
  const send = page.getByRole('button', { name: 'Send Message' });
  await send.click();
  await expect(page.getByRole('dialog')).toContainText('There was an error sending your message. Please try again.');
  await answerDialog(page, true);
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue('Forty people, two sites');
  await send.click();
  await expect(page.getByText("✓ Message sent successfully! We'll get back to you soon.")).toBeVisible();
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue('');
  expect(backend.messages.at(-1)?.text).toContain('Forty people, two sites');
});

test('the menu of the features page closes after a choice on a phone', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto('/features');
  const link = page.getByRole('navigation', { name: 'Main' }).getByRole('link', { name: 'Features' });
  await expect(link).toBeHidden();
  await page.getByRole('button', { name: 'Menu' }).click();
  await link.evaluate((element) => element.addEventListener('click', (event) => event.preventDefault()));
  await link.click();
  await expect(link).toBeHidden();
});

test('the script of the registration pages wires what it finds there', async ({ page, backend }) => {
  await page.goto('/404');
  await page.evaluate(() => {
    localStorage.setItem('user', '{"role":"admin"}');
    document.body.innerHTML = `
      <a href="#gone">Nowhere</a><a id="adminDashLink" hidden href="/admin-dashboard">Admin</a>
      <form class="login-form"><input name="email" value="a@b.example" /><input name="password" value="  " /><button>Go</button></form>
      <button id="chatButton">Chat</button>
      <div id="chatModal" hidden><div id="chatMessages"></div><input id="chatInput" aria-label="Message" /></div>`;
  });
  await page.addScriptTag({ url: '/js/main.js' });
  await page.getByRole('link', { name: 'Nowhere' }).click();
  expect(new URL(page.url()).hash).toBe('');
  await expect(page.getByRole('link', { name: 'Admin' })).toBeVisible();

  await page.getByRole('button', { name: 'Go' }).click();
  await expect(page.getByRole('dialog')).toContainText('All fields must be filled.');
  await answerDialog(page, true);

  await page.getByRole('button', { name: 'Chat' }).click();
  const field = page.getByRole('textbox', { name: 'Message' });
  await field.fill('   ');
  await field.press('Enter');
  backend.interfere('POST /registration-chat-service/chat', { cut: true });
  await field.fill('Hello');
  await field.press('Enter');
  await expect(page.locator('#chatMessages p')).toHaveText([
    'You: Hello',
    'AI: An error occurred. Please try again later.',
  ]);
});

test('the error reporter reports once, never about itself, and without one-time tokens', async ({ page, backend }) => {
  const log = 'POST /api/health/log-error';
  const reports = () => clientErrors(backend.store).all();
  await page.goto('/404?token=secret');
  await page.addScriptTag({ url: '/js/error-logger.js' });

  backend.interfere(log, { status: 500 });
  const before = backend.requests.filter((request) => request === log).length;
  await page.evaluate(() => console.error('Saving failed', { site: 7 }));
  await expect.poll(() => backend.requests.filter((request) => request === log).length).toBe(before + 1);

  const answer = await page.evaluate(() => fetch('/api/nowhere?token=secret').then((response) => response.json()));
  expect(answer).toMatchObject({ error: 'Not found' });
  await expect
    .poll(() => reports().at(-1))
    .toMatchObject({
      error_type: 'api_error',
      severity: 'error',
      message: 'API Error: 404 Not Found - /api/nowhere?token=…',
      url: expect.stringMatching(/\/404\?token=…$/),
      user_id: null,
    });
  expect(backend.requests.filter((request) => request === log)).toHaveLength(before + 2);
});

test('the early front door draws a screen for each of its routes and nothing for others', async ({ page }) => {
  await page.goto('/404');
  await page.evaluate(() => {
    document.body.innerHTML = '<div id="root"></div>';
    history.replaceState(null, '', '/');
  });
  await page.addScriptTag({ url: '/bundle.js' });
  await page.getByRole('button', { name: 'Go to Dashboard' }).click();
  await expect(page.getByRole('heading')).toHaveText('📊 Brontavel Dashboard');
  await page.goBack();
  await page.getByRole('button', { name: 'Operative Matrix' }).click();
  await expect(page.locator('#root main')).toHaveCount(0);
});
