// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { sanitisedText } from './sanitise.ts';

test.each([
  ['<p onclick="go()" id="bvLogoutBtn" style="position:fixed">Stay <b>clear</b></p>', '<p>Stay <b>clear</b></p>'],
  ['<a href="javascript:go()">Plan</a>', '<a target="_blank" rel="noopener noreferrer">Plan</a>'],
  ['<form action="//elsewhere.example"><input name="password"></form><base href="//elsewhere.example">', ''],
  ['<svg><script>go()</script></svg><iframe srcdoc="x"></iframe><style>*{display:none}</style>', ''],
])('%s', (markup, safe) => {
  expect(sanitisedText(markup)).toBe(safe);
});
