/*
 * Draws a titled dialog around a body that its caller supplies, and offers the button templates
 * used inside. The body function runs again at each redraw, so whatever must outlast a redraw
 * belongs in the caller's own variables.
 */
import { html, render } from 'lit-html';
import { openDialog } from '../../ui/dialogs.ts';

interface Modal {
  close(): void;
  redraw(): void;
}

/** The demonstration's one kind of dialog: a title, a way out, and a body. Gives the dialog as it was first drawn. */
export function openModal(title: string, body: (modal: Modal) => unknown) {
  // Filled in by the callback below, so openDialog has to call it before returning; otherwise the
  // caller would get undefined.
  let opened!: HTMLDialogElement;
  void openDialog((dialog, finish) => {
    const close = () => finish(null);
    const redraw = () =>
      void render(
        html`<div>
          <div class="bv-dialogHead">
            <h2>${title}</h2>
            <button class="bv-btn" aria-label="Close dialog" @click=${close}>×</button>
          </div>
          ${body({ close, redraw })}
        </div>`,
        dialog,
      );
    opened = dialog;
    dialog.classList.add('large');
    dialog.setAttribute('aria-label', title);
    redraw();
  });
  return opened;
}

/**
 * The pressed button is handed to the action so that it can be shown as busy; actions that do not
 * need it ignore it.
 */
export const button = (label: string, run: (pressed: HTMLButtonElement) => unknown, kind = '') =>
  html`<button
    type="button"
    class="bv-btn ${kind}"
    @click=${({ currentTarget }: Event) => run(currentTarget as HTMLButtonElement)}
  >
    ${label}
  </button>`;

export const buttons = (...row: unknown[]) => html`<div class="bv-buttons">${row}</div>`;
