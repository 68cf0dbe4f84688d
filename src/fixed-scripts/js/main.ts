/*
 * Hands start to whenParsed, and start then runs the set-ups one after another. They share no
 * state, so their order carries no meaning. The chat is the only one that talks to a server: a
 * message goes from the field into the log, and its answer or an apology follows as a further
 * line.
 */
import { addLine, askChat, chatAddress, takeMessage } from '../../public-pages/chat.ts';
import { scrollWithinPage } from '../../public-pages/scrolling.ts';
import { whenParsed } from '../../runtime/page.ts';
import { settings } from '../../runtime/settings.ts';
import { tell } from '../../ui/dialogs.ts';

/** What the registration pages share. Each part looks for its own elements and leaves the page alone without them. */

const byId = <T extends HTMLElement>(id: string) => document.getElementById(id) as T | null;

function wireDarkMode() {
  byId('dark-mode-toggle')?.addEventListener('click', () => document.body.classList.toggle('dark-mode'));
}

/**
 * Stops a submit when email or password is missing or blank: a password of two spaces trims to
 * nothing and counts as empty. Otherwise the submit goes on untouched.
 */
function checkLoginForm() {
  const form = document.querySelector<HTMLFormElement>('.login-form');
  form?.addEventListener('submit', (event) => {
    const fields = new FormData(form);
    if (['email', 'password'].every((name) => String(fields.get(name) ?? '').trim())) return;
    event.preventDefault();
    void tell('All fields must be filled.');
  });
}

/**
 * Only ever reveals the link, so the page has to deliver it hidden. A stored "null" parses without
 * an error, which is why role is read with "?.".
 */
function showAdminLink() {
  const link = byId('adminDashLink');
  if (!link) return;
  try {
    if (JSON.parse(localStorage.getItem('user') ?? '{}')?.role === 'admin') link.hidden = false;
  } catch {
    // Not a stored user: nobody to show the link to.
  }
}

function wireChat() {
  const panel = byId('chatModal');
  const field = byId<HTMLInputElement>('chatInput');
  const log = byId('chatMessages');
  const button = byId('chatButton');
  // The panel and its button are required, while the field and the log may be missing.
  if (!panel || !button) return;

  button.addEventListener('click', () => {
    panel.hidden = false;
    field?.focus();
  });
  panel.querySelector('.chat-close')?.addEventListener('click', () => {
    panel.hidden = true;
    // The focus goes back to the button that opened the panel, as nothing inside a hidden panel
    // can hold it.
    button.focus();
  });
  field?.addEventListener('keydown', async (event) => {
    // The log is tested before takeMessage is called, so a message is taken only on Enter and when
    // there is somewhere to show it.
    const message = event.key === 'Enter' && log ? takeMessage(field) : '';
    if (!message || !log) return;
    addLine(log, 'You', message);
    try {
      addLine(log, 'AI', await askChat(chatAddress(settings.registrationChatUrl), { message, role: 'User' }));
    } catch (error) {
      console.error(error);
      addLine(log, 'AI', 'An error occurred. Please try again later.');
    }
  });
}

function start() {
  scrollWithinPage();
  wireDarkMode();
  checkLoginForm();
  showAdminLink();
  wireChat();
}

whenParsed(start);
