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
  // A screen reader tells what comes into a region that it knows already.
  const show = () => region?.append(message);
  const showing = standAboveDialogs() ? setTimeout(show, 50) : void show();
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

const region = globalThis.document?.body && makeRegion();

function makeRegion() {
  const made = document.createElement('div');
  made.className = 'bv-toasts bv-theme-dark';
  made.setAttribute('role', 'status');
  document.body.append(made);
  return made;
}

/** An open dialog covers everything that was shown before it, and silences what stands outside. Tells whether it moved. */
function standAboveDialogs() {
  const dialog = [...document.querySelectorAll('dialog[open]')].at(-1);
  if (!region || !dialog) return false;
  const moves = !dialog.contains(region);
  if (moves) {
    dialog.append(region);
    dialog.addEventListener('close', () => document.body.append(region), { once: true });
  }
  if ('showPopover' in region) {
    region.popover = 'manual';
    if (region.matches(':popover-open')) region.hidePopover();
    region.showPopover();
  }
  return moves;
}
