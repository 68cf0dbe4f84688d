export interface ToastOptions {
  title?: string;
  description?: string;
  ms?: number;
}

const fading = 220;

/** A message that goes away by itself, for news that the screen shows elsewhere too. */
export function toast({ title, description, ms = 2600 }: ToastOptions = {}) {
  const message = document.createElement('div');
  message.className = 'bv-toast';
  message.append(line('t', title || 'Updated'));
  if (description) message.append(line('d', description));
  container().append(message);
  setTimeout(() => {
    message.classList.add('fading');
    setTimeout(() => message.remove(), fading);
  }, ms);
}

function line(name: string, text: string) {
  const element = document.createElement('div');
  element.className = name;
  element.textContent = text;
  return element;
}

function container() {
  const existing = document.querySelector('.bv-toasts');
  if (existing) return existing;
  const created = document.createElement('div');
  created.className = 'bv-toasts';
  created.setAttribute('role', 'status');
  document.body.append(created);
  return created;
}
