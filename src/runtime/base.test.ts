import { expect, test } from 'vitest';
import { resolveBase, resolveOlderBase } from './base.ts';
import { hosts } from './settings.ts';

const { defaultBackend, localBackend, productDomain, backendHostingSuffix, frontendHostingSuffix } = hosts;

interface Place {
  address: string;
  globals?: object;
  stored?: string;
  meta?: string;
}

function pageAt({ address, globals, stored, meta }: Place) {
  const { protocol, hostname, search, origin } = new URL(address);
  return {
    location: { protocol, hostname, search, origin },
    localStorage: { getItem: () => stored ?? null },
    document: { querySelector: () => (meta ? { content: meta } : null) },
    ...globals,
  } as unknown as Window;
}

const inShell = { BrontavelShell: { isNativePlatform: () => true } };
const besideShell = { BrontavelShell: { isNativePlatform: () => false } };

test.each<[string, Place, string]>([
  [
    'keeps a preset base as it is',
    { address: 'https://any.example/', globals: { BRONTAVEL_API: 'https://x/' } },
    'https://x/',
  ],
  ['a page opened from a file', { address: 'file:///login.html?apiBase=http://x' }, defaultBackend],
  [
    'an override on a developer’s machine',
    { address: 'http://localhost:1/?apiBase=http://x/&api=http://y' },
    'http://x',
  ],
  [
    'a blank override gives way to the other one',
    { address: 'http://localhost:1/?apiBase=%20&api=http://y' },
    'http://y',
  ],
  ['no override elsewhere', { address: 'https://any.example/?apiBase=http://x' }, 'https://any.example'],
  ['no override in the phone app', { address: 'http://localhost/?apiBase=http://x', globals: inShell }, defaultBackend],
  ['the app’s object in a browser', { address: 'http://localhost:1/', globals: besideShell }, 'http://localhost:1'],
  [
    'the host page’s base',
    { address: 'https://any.example/', globals: { __BRONTAVEL_API_BASE__: ' http://x// ' } },
    'http://x',
  ],
  [
    'a host with pages and backend',
    { address: `https://a${backendHostingSuffix}/` },
    `https://a${backendHostingSuffix}`,
  ],
  ['a host with pages only', { address: `https://a${frontendHostingSuffix}/` }, defaultBackend],
  ['the product’s own domain', { address: `https://www.${productDomain}/` }, defaultBackend],
  ['a domain that merely ends alike', { address: `https://not${productDomain}/` }, `https://not${productDomain}`],
])('the base for %s', (_, place, base) => {
  expect(resolveBase(pageAt(place))).toBe(base);
});

test.each<[string, Place, boolean, string]>([
  ['a developer’s machine', { address: 'http://127.0.0.1:1/' }, false, localBackend],
  ['the phone app', { address: 'http://localhost/', globals: inShell }, true, defaultBackend],
  ['an unlisted host', { address: 'https://any.example/' }, true, ''],
  ['a developer’s stored override', { address: 'https://any.example/', stored: 'http://x/' }, false, 'http://x'],
  [
    'a page that names its base',
    { address: 'https://any.example/', stored: 'http://x', meta: 'http://y' },
    false,
    'http://y',
  ],
])('the older base for %s', (_, place, knowsNativeShell, base) => {
  expect(resolveOlderBase(knowsNativeShell, pageAt(place))).toBe(base);
});
