// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { wireDevelopmentLogin } from './development-login.ts';

test('a refusal is shown in full, and the empty field means the developer’s own address', async () => {
  document.body.innerHTML = `<p id="unavailable"></p><div id="offer" hidden>
    <form id="f" data-role="operative"><input id="email" /><button id="btn">Go</button><p id="err" hidden></p></form></div>`;
  const request = vi.fn(async () => new Response('Sessions are off', { status: 403 }));
  vi.stubGlobal('fetch', request);
  wireDevelopmentLogin();
  document.querySelector('button')!.click();
  await vi.waitFor(() =>
    expect(document.getElementById('err')!.textContent).toBe('Login failed (403)\nSessions are off'),
  );
  expect(request).toHaveBeenCalledWith(
    '/api/auth/session-login',
    expect.objectContaining({ body: '{"email":"developer@demo.example","role":"operative"}' }),
  );
  expect(document.querySelector('button')!.disabled).toBe(false);
});
