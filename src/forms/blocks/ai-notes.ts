import { newestWins } from '../../runtime/request.ts';
import type { Block, BoundBlock, FormPage } from '../engine/definition.ts';
import { summariseDefects } from '../engine/requests.ts';

/** Optional notes, typed by hand or written by the backend from the form's checks and defects. */
export interface AiNotesBlock extends Block<string> {
  kind: 'aiNotes';
  /** Has a button of its own that opens and closes the notes. Without it the form's "AI Notes" button does that too. */
  toggle?: true;
  offline: string;
  /** What the backend writes its summary from. */
  ask(page: FormPage): object;
}

const generating = 'Generating AI notes...';

export const aiNotes = (options: Omit<AiNotesBlock, 'kind' | 'bind' | 'name'>): AiNotesBlock => ({
  kind: 'aiNotes',
  name: 'ai_summary',
  ...options,
  bind: (root, page) => bindNotes(options, root, page),
});

function bindNotes(
  { toggle, offline, ask }: Omit<AiNotesBlock, 'kind' | 'bind' | 'name'>,
  root: HTMLElement,
  page: FormPage,
): BoundBlock<string> {
  const notes = root.querySelector('textarea')!;
  const section = root.querySelector<HTMLElement>('.notes')!;
  const status = root.querySelector<HTMLElement>('#aiSummaryStatus')!;
  const toggleButton = root.querySelector<HTMLButtonElement>('[aria-expanded]');
  const startRequest = newestWins();

  const open = (isOpen: boolean) => {
    section.hidden = !isOpen;
    if (toggleButton) toggleButton.ariaExpanded = String(isOpen);
  };

  async function generateAiSummary() {
    status.hidden = false;
    open(true);
    if (!navigator.onLine) {
      status.textContent = offline;
      return;
    }
    status.textContent = generating;
    const isWanted = startRequest();
    const { text, summary } = await askForSummary();
    if (!isWanted()) return;
    status.textContent = text;
    if (!summary) return;
    notes.value = summary;
    notes.dispatchEvent(new Event('input', { bubbles: true }));
  }

  async function askForSummary(): Promise<{ text: string; summary?: string }> {
    try {
      const reply = await summariseDefects(ask(page));
      if (reply?.success !== true || !reply.summary) return { text: 'AI endpoint not available yet.' };
      return { text: 'AI notes added.', summary: reply.summary };
    } catch {
      return { text: 'AI failed (backend not ready).' };
    }
  }

  const toggleNotes = () => open(Boolean(section.hidden));
  return {
    collect: () => notes.value.trim(),
    reset() {
      notes.value = '';
      // A summary that is still on its way tells of the inspection before.
      startRequest();
      if (status.textContent === generating) status.hidden = true;
    },
    actions: toggle
      ? { generateAiSummary, toggleNotes }
      : { toggleAiNotes: () => void (section.hidden ? generateAiSummary() : open(false)) },
  };
}
