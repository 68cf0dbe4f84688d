// @vitest-environment jsdom
import { beforeEach, expect, test } from 'vitest';
import { revealPasswords } from './password-eye.ts';

beforeEach(() => {
  document.body.innerHTML = '<form><input type="password" value="secret" /><input type="text" /></form>';
});

test('shows the password, hides it again, and leaves the typing position in the field', () => {
  revealPasswords();
  const input = document.querySelector<HTMLInputElement>('[value="secret"]')!;
  const eye = document.querySelector<HTMLButtonElement>('.bv-pw-eye')!;

  eye.click();
  expect([input.type, eye.getAttribute('aria-label')]).toEqual(['text', 'Hide password']);
  expect(document.activeElement).toBe(input);
  eye.click();
  expect([input.type, eye.getAttribute('aria-label')]).toEqual(['password', 'Show password']);
});

test('a script that is loaded twice adds one button', () => {
  revealPasswords();
  revealPasswords();
  expect(document.querySelectorAll('.bv-pw-eye, #bv-password-eye-styles')).toHaveLength(2);
});
