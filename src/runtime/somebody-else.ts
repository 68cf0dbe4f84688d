import { hasSomebodyElseSignedIn, pageUser } from './owner.ts';

export const somebodyElse = 'Somebody else has signed in on this device.';

let notice: HTMLElement | undefined;

/** Stops a request that would go out under another's name. The page says why itself: not every screen tells a reason. */
export function refuseUnderAnotherName() {
  if (!hasSomebodyElseSignedIn()) return;
  if (!notice) {
    notice = Object.assign(document.createElement('p'), { className: 'bv-note bad bv-somebodyElse' });
    notice.setAttribute('role', 'alert');
    notice.textContent = `${somebodyElse} This page sends nothing until ${pageUser()} signs in again in another tab.`;
    addEventListener('storage', () => hasSomebodyElseSignedIn() || notice?.remove());
  }
  document.body.append(notice);
  throw new Error(somebodyElse);
}
