import type { Block, BoundBlock, FormPage } from '../engine/definition.ts';
import { replyTo } from '../engine/reply.ts';

/** Optional notes, typed by hand or written by the backend from the form's checks and defects. */
export interface AiNotesBlock extends Block<string> {
  kind: 'aiNotes';
  /** Has a button of its own that opens and closes the notes. Without it the form's "AI Notes" button does that too. */
  toggle?: true;
  offline: string;
  /** What the backend writes its summary from. */
  ask(page: FormPage): object;
}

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
    status.textContent = 'Generating AI notes...';
    status.textContent = await writeNotes();
  }

  async function writeNotes() {
    try {
      const reply = await replyTo('/api/ai/defect-summary', { method: 'POST', body: ask(page) });
      if (reply?.success !== true || !reply.summary) return 'AI endpoint not available yet.';
      notes.value = reply.summary;
      return 'AI notes added.';
    } catch {
      return 'AI failed (backend not ready).';
    }
  }

  const toggleNotes = () => open(Boolean(section.hidden));
  return {
    collect: () => notes.value.trim(),
    reset: () => void (notes.value = ''),
    actions: toggle
      ? { generateAiSummary, toggleNotes }
      : { toggleAiNotes: () => (section.hidden ? generateAiSummary() : open(false)) },
  };
}
