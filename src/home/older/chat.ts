/*
 * Keeps a conversation in memory: a submitted question joins the history, the whole history is
 * posted, and the reply or an error sentence joins it as the assistant's turn. The list is redrawn
 * after each addition, so the question already shows while the answer is awaited.
 */
import { html, render } from 'lit-html';
import { patienceForAi } from '../../rams/records.ts';
import { apiData } from '../../runtime/request.ts';
import { byId, input, typed } from '../../ui/by-id.ts';
import { whenSubmitted } from '../../ui/submit.ts';

const history: { role: 'user' | 'assistant'; content: string }[] = [];

export function startChat() {
  whenSubmitted(byId('chatForm'), async () => {
    const content = typed('question');
    if (!content) return;
    history.push({ role: 'user', content });
    input('question').value = '';
    renderChat();
    const answer = await ask();
    history.push({ role: 'assistant', content: answer });
    renderChat();
  });
}

async function ask() {
  try {
    const { reply, raw } = await apiData<{ reply?: string; raw?: string }>('/api/ai-chat', {
      method: 'POST',
      body: { messages: [...history] },
      patience: patienceForAi,
    });
    // Any defined raw, even an empty one, falls through to the error sentence, which then stays in
    // the history and goes out with the next question.
    if (raw === undefined) return reply || 'No response.';
  } catch {
    // Told in the same words as an answer that cannot be read.
  }
  return 'Error contacting AI backend.';
}

function renderChat() {
  const turns = byId('chat');
  render(
    history.map(
      ({ role, content }) =>
        html`<p><b>${role === 'user' ? 'You:' : 'AI:'}</b> <span class="bv-lines">${content}</span></p>`,
    ),
    turns,
  );
  turns.scrollTop = turns.scrollHeight;
}
