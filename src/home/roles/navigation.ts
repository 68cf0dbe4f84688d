import { whenParsed } from '../../runtime/page.ts';
import { getStoredToken } from '../../runtime/session.ts';
import { signOut } from '../../runtime/sign-out.ts';
import { tell } from '../../ui/dialogs.ts';

/** Functions on the window, for handlers that stand in a page's markup. */

const navigateTo = (address: string) => location.assign(address);

export async function logout() {
  // Whoever walks away from the message is signed out already.
  if (window.BVAuth) signOut();
  await tell('Logging out...');
  // The message may stand until the next person has signed in.
  if (window.BVAuth && !getStoredToken()) window.BVAuth.logout();
  else navigateTo('/login');
}

const showChat = (display: string) => document.getElementById('chatModal')?.style.setProperty('display', display);
const openChat = () => showChat('block');
const closeChat = () => showChat('none');

export function publishNavigation() {
  Object.assign(window, { navigateTo, logout, openChat, closeChat });
  whenParsed(() => document.getElementById('chatButton')?.addEventListener('click', openChat));
}
