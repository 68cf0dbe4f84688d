import { backendBase, joinUrl } from '../runtime/base.ts';

/** The two chats of the public pages: each asks a service of its own and writes into the log of its page. */

const notUnderstood = 'Sorry, I didn’t understand that.';

/** Adds a line to the log. What it says can be changed later, when the answer is there. */
export function addLine(log: HTMLElement, speaker: string, text: string) {
  const line = document.createElement('p');
  const name = document.createElement('strong');
  name.textContent = `${speaker}:`;
  const words = document.createTextNode(` ${text}`);
  line.append(name, words);
  log.append(line);
  log.scrollTop = log.scrollHeight;
  return (newText: string) => {
    words.data = ` ${newText}`;
    log.scrollTop = log.scrollHeight;
  };
}

/** A service that the settings name by its path alone is the backend's, which may have another origin than the page. */
export const chatAddress = (service: string) => new URL(joinUrl(backendBase(), service), location.href).href;

const patience = 60_000;

/** A refusal that carries a reply is an answer too. Rejects when there is none. */
export async function askChat(address: string, question: object): Promise<string> {
  const answer = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(question),
    signal: AbortSignal.timeout(patience),
  });
  const reply = await answer.json();
  return reply?.response || notUnderstood;
}

/** The text in the field, which is emptied for the next one. */
export function takeMessage(field: HTMLInputElement) {
  const message = field.value.trim();
  if (message) field.value = '';
  return message;
}
