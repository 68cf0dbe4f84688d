import { getPermissions } from './me.ts';
import { hasPermission as isGranted } from './permissions.ts';
import { writeStored } from './stored.ts';

export const hasPermission = (key: unknown) => isGranted(key, getPermissions());

/** Hides what the user may not see. Run it again on markup that is added later. */
export function applyPermissionVisibility(root: ParentNode = document) {
  for (const element of root.querySelectorAll<HTMLElement>('[data-permission]')) {
    if (!hasPermission(element.dataset.permission)) element.style.display = 'none';
  }
}

/** Once the user is known. The next page leaves the same things out from the start (`components/HiddenAtFirst.astro`). */
export function showWhatIsPermitted() {
  applyPermissionVisibility();
  const elements = [...document.querySelectorAll<HTMLElement>('[data-permission]')];
  if (elements.length === 0) return;
  const hidden = new Set(elements.map(({ dataset }) => dataset.permission).filter((key) => !hasPermission(key)));
  writeStored(
    'bvHiddenAtFirst',
    [...hidden].map((key) => `[data-permission="${key}"] { display: none !important }`).join('\n'),
  );
  document.getElementById('bvHiddenAtFirst')?.remove();
}
