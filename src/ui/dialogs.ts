import { html, nothing, render } from 'lit-html';

/** Questions to the user, one at a time. Cancel gives `null` and is not the same as an empty answer. */

export interface Question {
  text: string;
  /** The answer that stands there already; it may follow from the answers before. */
  answer?: string | ((answers: readonly string[]) => string);
  /** Offers these answers in place of a text field. */
  choices?: readonly string[];
  type?: 'text' | 'number' | 'date' | 'time' | 'email' | 'tel' | 'datetime-local';
  multiline?: boolean;
  /** Without an answer the questions end here, and those after it are not asked. */
  isRequired?: boolean;
  /** Left out, with an empty answer, when this says no. */
  when?: (answers: readonly string[]) => boolean;
}

export async function askText(text: string, answer = ''): Promise<string | null> {
  const answers = await askInTurn([{ text, answer }]);
  return answers ? (answers[0] ?? '') : null;
}

/** Steps through the questions and can go back. `null` when the user cancels: then nothing may be sent. */
export function askInTurn(questions: readonly Question[]): Promise<string[] | null> {
  return openDialog<string[]>((dialog, finish) => {
    const answers: string[] = [];
    const isAsked = (step: number) => questions[step]?.when?.(answers) ?? true;
    const asked: number[] = [];

    const show = (step: number, kept?: string) => {
      const question = questions[step];
      if (!question) return finish(answers);
      if (!isAsked(step)) {
        answers[step] = '';
        return show(step + 1);
      }
      const given = typeof question.answer === 'function' ? question.answer(answers) : question.answer;
      const isLast = questions.slice(step + 1).every((_, later) => !isAsked(step + 1 + later));
      const accept = (event: Event) => {
        event.preventDefault();
        answers[step] = String(new FormData(event.target as HTMLFormElement).get('answer') ?? '');
        if (question.isRequired && !answers[step].trim()) return finish(answers.slice(0, step + 1));
        asked.push(step);
        show(step + 1, answers[step + 1]);
      };
      const goBack = () => {
        const typed = dialog.querySelector<HTMLInputElement>('[name="answer"]')!.value;
        if (typed !== (kept ?? given ?? '')) answers[step] = typed;
        const before = asked.pop() ?? 0;
        show(before, answers[before]);
      };
      render(
        html`<form @submit=${accept}>
          ${questions.length > 1 ? html`<p class="bv-meta">Step ${step + 1} of ${questions.length}</p>` : nothing}
          <label>${question.text} ${field(question)}</label>
          <div class="bv-dialogButtons">
            ${
              asked.length > 0
                ? html`<button type="button" class="bv-btn back" @click=${goBack}>Back</button>`
                : nothing
            }
            <button type="button" class="bv-btn" @click=${() => finish(null)}>Cancel</button>
            <button class="bv-btn primary">${isLast ? 'OK' : 'Next'}</button>
          </div>
        </form>`,
        dialog,
      );
      dialog.setAttribute('aria-label', question.text);
      const input = dialog.querySelector<HTMLInputElement>('[name="answer"]');
      if (!input) return;
      input.value = kept ?? given ?? '';
      input.focus();
      if (input.type === 'text') input.select();
    };
    show(0);
  });
}

function field({ choices, multiline, type = 'text' }: Question) {
  if (choices) {
    return html`<select class="bv-select" name="answer">
      ${choices.map((choice) => html`<option>${choice}</option>`)}
    </select>`;
  }
  return multiline
    ? html`<textarea class="bv-input" name="answer" rows="4"></textarea>`
    : html`<input
        class="bv-input"
        name="answer"
        type=${type}
        step=${type === 'number' ? 'any' : nothing}
        autocomplete="off"
      />`;
}

export interface Confirmation {
  /** The record that it is about. */
  about?: string;
  /** What the button does: "Archive site". */
  verb?: string;
  /** Where "Cancel" could be taken for the deed itself: "Keep permit". */
  decline?: string;
  isDestructive?: boolean;
}

export async function askYesNo(text: string, confirmation: Confirmation = {}): Promise<boolean> {
  return (await showText(text, { decline: 'Cancel', ...confirmation })) === true;
}

export async function tell(text: string): Promise<void> {
  await showText(text, {});
}

const showText = (text: string, { about, verb = 'OK', decline, isDestructive }: Confirmation) =>
  openDialog<boolean>((dialog, finish) => {
    dialog.setAttribute('aria-label', text);
    render(
      html`${about ? html`<h2>${about}</h2>` : nothing}
        <p class="bv-dialogText">${text}</p>
        <div class="bv-dialogButtons">
          ${decline ? html`<button class="bv-btn" @click=${() => finish(null)}>${decline}</button>` : nothing}
          <button
            class="bv-btn primary ${isDestructive ? 'destructive' : ''}"
            ?autofocus=${!isDestructive}
            @click=${() => finish(true)}
          >
            ${verb}
          </button>
        </div>`,
      dialog,
    );
  });

/** A press on the dimmed area around a dialog closes it; one that began inside, to mark a text, does not. */
export function closeWhenPressedBeside(dialog: HTMLDialogElement, close: () => void) {
  const isBeside = ({ target, clientX, clientY }: MouseEvent) => {
    const { left, right, top, bottom } = dialog.getBoundingClientRect();
    return target === dialog && (clientX < left || clientX > right || clientY < top || clientY > bottom);
  };
  let beganBeside = false;
  dialog.addEventListener('pointerdown', (event) => void (beganBeside = isBeside(event)));
  dialog.addEventListener('click', (event) => void (beganBeside && isBeside(event) && close()));
}

type Draw<T> = (dialog: HTMLDialogElement, finish: (answer: T | null) => void) => void;

/** For a dialog with content of its own. Resolves with what `finish` was given, or `null` when it was closed. */
export function openDialog<T>(draw: Draw<T>): Promise<T | null> {
  return new Promise((resolve) => {
    const dialog = document.createElement('dialog');
    dialog.className = 'bv-dialog';
    document.body.append(dialog);
    let answer: T | null = null;
    dialog.addEventListener('close', () => {
      dialog.remove();
      resolve(answer);
    });
    draw(dialog, (given) => {
      answer = given;
      dialog.close();
    });
    ignoreDoublePress(dialog);
    dialog.showModal();
  });
}

const doublePressTime = 400;

/** A dialog can open right under a finger that presses twice, and must not take the second press for its answer. */
function ignoreDoublePress(dialog: HTMLDialogElement) {
  const openedAt = performance.now();
  let isTouch = false;
  let isFreshPress = false;
  dialog.addEventListener('pointerdown', ({ pointerType }) => void (isTouch = pointerType === 'touch'), true);
  dialog.addEventListener(
    'click',
    (event) => {
      // Not every phone counts quick taps, as a mouse does its clicks.
      const isQuickTap = isTouch && performance.now() - openedAt < doublePressTime;
      isFreshPress ||= event.detail < 2 && !isQuickTap;
      if (isFreshPress) return;
      event.preventDefault();
      event.stopPropagation();
    },
    true,
  );
}
