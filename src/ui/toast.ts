export interface ToastOptions {
  title?: string;
  description?: string;
  ms?: number;
  tone?: 'good' | 'warn' | 'bad' | 'blue';
}

const fading = 220;

/** A message that goes away by itself, for news that the screen shows elsewhere too. Gives what removes it sooner. */
export function toast({ title, description, ms = 2600, tone }: ToastOptions = {}) {
  const message = document.createElement('div');
  message.className = `bv-toast ${tone ?? ''}`;
  message.append(line('t', title || 'Updated'));
  if (description) message.append(line('d', description));
  const messages = (region ??= makeRegion());
  const show = () => messages.append(message);
  const showing = standAboveDialogs(messages) ? setTimeout(show, 50) : void show();
  setTimeout(() => {
    message.classList.add('fading');
    setTimeout(() => message.remove(), fading);
  }, ms);
  return () => {
    clearTimeout(showing);
    message.remove();
  };
}

function line(name: string, text: string) {
  const element = document.createElement('div');
  element.className = name;
  element.textContent = text;
  return element;
}

// A screen reader tells what comes into a region that it knows already. A script in a page's head finds no body yet.
let region = globalThis.document?.body ? makeRegion() : undefined;

function makeRegion() {
  const made = document.createElement('div');
  made.className = 'bv-toasts bv-theme-dark';
  made.setAttribute('role', 'status');
  document.body.append(made);
  return made;
}

/** An open dialog covers everything that was shown before it, and silences what stands outside. Tells whether it moved. */
function standAboveDialogs(messages: HTMLElement) {
  const dialog = [...document.querySelectorAll('dialog[open]')].at(-1);
  if (!dialog) return false;
  const moves = !dialog.contains(messages);
  if (moves) {
    dialog.append(messages);
    dialog.addEventListener('close', () => document.body.append(messages), { once: true });
  }
  if ('showPopover' in messages) {
    messages.popover = 'manual';
    if (messages.matches(':popover-open')) messages.hidePopover();
    messages.showPopover();
  }
  return moves;
}
