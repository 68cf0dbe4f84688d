import { settings } from '../runtime/settings.ts';

/** A talk with the assistant. Every answer finds its own question, in whatever order they come. */

const patience = 45_000;

export async function sendMessage() {
  const input = document.getElementById('chatInput') as HTMLInputElement | null;
  const message = input?.value.trim();
  if (!input || !message) return;
  addLine('You:', message);
  const answer = addLine('AI:', 'Thinking...');
  input.value = '';
  answer.textContent = await replyTo(message);
}

async function replyTo(message: string): Promise<string> {
  try {
    const response = await fetch(settings.chatUrl, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ message }),
      signal: AbortSignal.timeout(patience),
    });
    return (await response.json())?.response || 'Sorry, I didn’t understand that.';
  } catch (error) {
    console.error(error);
    return 'Error occurred. Please try again.';
  }
}

/** Gives back the place of the words, to be changed later. */
function addLine(speaker: string, words: string) {
  const line = document.createElement('p');
  const name = document.createElement('b');
  name.textContent = speaker;
  const text = document.createElement('span');
  text.textContent = words;
  line.append(name, ' ', text);
  document.getElementById('chatMessages')?.append(line);
  line.scrollIntoView({ block: 'nearest' });
  return text;
}

export function wireChat() {
  const button = document.getElementById('chatButton');
  const panel = document.getElementById('chatModal');
  if (!button || !panel) return;
  const show = (isOpen: boolean) => {
    panel.hidden = !isOpen;
    button.setAttribute('aria-expanded', String(isOpen));
    (isOpen ? document.getElementById('chatInput') : button)?.focus();
  };
  button.addEventListener('click', () => show(Boolean(panel.hidden)));
  document.getElementById('chatClose')?.addEventListener('click', () => show(false));
  panel.addEventListener('keydown', ({ key }) => key === 'Escape' && show(false));
  panel.querySelector('form')?.addEventListener('submit', (event) => {
    event.preventDefault();
    void sendMessage();
  });
}
