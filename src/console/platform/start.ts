import { html, render } from 'lit-html';
import { fetchMe } from '../../runtime/me.ts';
import { beginSession } from '../../runtime/owner.ts';
import { reasonOf } from '../../runtime/request.ts';
import { isPlatformAdmin, normalizeRole } from '../../runtime/roles.ts';
import { asBearer } from '../../runtime/session.ts';
import { logout } from '../../runtime/sign-out.ts';
import { refreshToken } from '../../runtime/token.ts';
import { checkLogin, secondStepAddress } from '../../signing-in/requests.ts';
import { leaveFor } from '../../ui/leave.ts';
import { signInRefusal } from '../../runtime/sign-in-refusals.ts';
import { byId } from '../../ui/by-id.ts';
import { whileBusy } from '../../ui/busy.ts';
import { tell } from '../../ui/dialogs.ts';
import { revealPasswords } from '../../ui/password-eye.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { panels } from './panels.ts';

/** The developer console: its own sign-in in front, then the panels. */

const showProblem = (text: string) => (byId('signInProblem').textContent = text);

wireSignIn();
wireConsole();
void open();

async function open() {
  const token = await refreshToken();
  if (!token) return showSignIn();
  await enter(token);
}

function showSignIn() {
  byId('checking').hidden = true;
  byId('signInPanel').hidden = false;
}

/** Whoever the hosted service knows comes in, if the backend says that they run the platform. */
async function enter(bearer: string) {
  const me = await fetchMe(bearer);
  if (!me) {
    showSignIn();
    return showProblem('Your user record could not be loaded. Please sign in again.');
  }
  if (!isPlatformAdmin(normalizeRole(me.user?.role))) return leaveFor('/index');
  byId('signInPage').hidden = true;
  byId('console').hidden = false;
  await showPanel('companies');
}

function wireSignIn() {
  revealPasswords();
  const email = () => byId<HTMLInputElement>('email').value.trim();
  const password = () => byId<HTMLInputElement>('password').value;
  const registerButton = byId<HTMLButtonElement>('registerBtn');
  const attempt = (button: HTMLButtonElement, label: string, work: () => Promise<unknown>) => {
    showProblem('');
    void whileBusy(button, label, () =>
      work().catch((error: Error) => showProblem(signInRefusal(error) ?? error.message)),
    );
  };

  whenSubmitted(byId<HTMLFormElement>('signInForm'), () =>
    attempt(byId<HTMLButtonElement>('signInBtn'), 'Signing in...', () => signIn(email(), password())),
  );
  registerButton.addEventListener('click', () =>
    attempt(registerButton, 'Registering...', async () => {
      const hosted = await import('../../runtime/hosted.ts');
      await hosted.createAccount(email(), password());
      await hosted.endHostedSignIn();
      showProblem('Registered! You can now sign in.');
    }),
  );
}

/** The same check and second step as on the common sign-in page. */
async function signIn(email: string, password: string) {
  const hosted = await import('../../runtime/hosted.ts');
  const { uid, token } = await hosted.signIn(email, password);
  beginSession(email, token);
  const { requires_2fa } = await checkLogin(email, uid, token);
  if (requires_2fa) return leaveFor(secondStepAddress(location.pathname));
  return enter(asBearer(token));
}

async function showPanel(id: string) {
  for (const opener of document.querySelectorAll<HTMLElement>('[data-panel-name]')) {
    opener.ariaCurrent = opener.dataset.panelName === id ? 'page' : null;
  }
  const area = document.createElement('section');
  area.className = 'bv-card';
  byId('panelArea').replaceChildren(area);
  const panel = panels.find((entry) => entry.id === id);
  try {
    if (panel) await panel.show(area);
    else render(html`<p class="bv-cardBody">Panel not found or mount missing.</p>`, area);
  } catch (error) {
    render(html`<p class="bv-cardBody">Error rendering panel: ${reasonOf(error)}</p>`, area);
  }
}

function wireConsole() {
  render(
    panels.map(
      ({ id, label, icon }) =>
        html`<button data-panel-name=${id} @click=${() => showPanel(id)}>
          <span aria-hidden="true">${icon}</span>${label}
        </button>`,
    ),
    byId('panelNavigation'),
  );
  const palette = byId<HTMLDialogElement>('commandPalette');
  byId('paletteBtn').addEventListener('click', () => palette.showModal());
  byId('refreshDataBtn').addEventListener('click', () => location.reload());
  byId('demoDataBtn').addEventListener('click', () => tell('Demo data simulation not yet implemented.'));
  byId('logoutBtn').addEventListener('click', logout);
}
