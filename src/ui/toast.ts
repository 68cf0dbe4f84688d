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
  const messages = container();
  messages.append(message);
  standAboveDialogs(messages);
  setTimeout(() => {
    message.classList.add('fading');
    setTimeout(() => message.remove(), fading);
  }, ms);
  return () => message.remove();
}

function line(name: string, text: string) {
  const element = document.createElement('div');
  element.className = name;
  element.textContent = text;
  return element;
}

function container() {
  const existing = document.querySelector<HTMLElement>('.bv-toasts');
  if (existing) return existing;
  const created = document.createElement('div');
  created.className = 'bv-toasts bv-theme-dark';
  created.setAttribute('role', 'status');
  document.body.append(created);
  return created;
}

/** An open dialog covers everything that was shown before it. */
function standAboveDialogs(messages: HTMLElement) {
  if (!document.querySelector('dialog[open]') || !('showPopover' in messages)) return;
  messages.popover = 'manual';
  if (messages.matches(':popover-open')) messages.hidePopover();
  messages.showPopover();
}
