/*
 * Shows three dialogs: a share link, an assistant and a list of security notes. The link is only
 * put together as text, and the assistant's answers come from the keyword tables in rules.ts. The
 * assistant is the one dialog that changes while open: it stores its answer and asks for a redraw.
 */
import { html, nothing } from 'lit-html';
import { settings } from '../../runtime/settings.ts';
import { byId, input } from '../../ui/by-id.ts';
import { button, buttons, openModal } from './modal.ts';
import { answerAI } from './rules.ts';

/** Dialogs that only tell how it would be in production. */

export function shareLink() {
  // Takes the reference shown on the page, or RAMS if that is empty. Encoding keeps a space or
  // slash in it from changing the shape of the address.
  const link = `${settings.demoShareAddress}/share/${encodeURIComponent(byId('ramsRef').textContent || 'RAMS')}`;
  openModal('Share (Demo)', ({ close }) => {
    const copy = () => {
      // Browsers offer the clipboard only on secure pages and may refuse the write. Both cases
      // pass silently, and the dialog closes without waiting for the result.
      navigator.clipboard?.writeText(link).catch(() => {});
      close();
    };
    return html`<p>In production this would generate a secure share link with expiry + permissions.</p>
      <label>Share URL <input class="bv-input" readonly value=${link} /></label>
      ${buttons(button('Copy', copy, 'primary'))}`;
  });
}

export function openAIAssistant() {
  // Kept outside the body function, which runs again at each redraw and would otherwise reset the
  // answer to empty.
  let answer = '';
  openModal('Brontavel AI (Demo)', ({ close, redraw }) => {
    const ask = () => {
      // The question must be read before the redraw that shows its answer. An empty question
      // matches no keyword and gets the general advice.
      answer = answerAI(input('aiQuestion').value);
      redraw();
    };
    return html`<p>
        Ask about RAMS, controls, permits, the method sequence or ISO gaps. (Demo uses rules, not real OCR.)
      </p>
      <label>
        Ask a question
        <textarea
          class="bv-input"
          id="aiQuestion"
          autofocus
          placeholder="e.g. What controls do we need for drainage excavation near services?"
        ></textarea>
      </label>
      ${buttons(button('Ask', ask, 'primary'), button('Close', close))}
      <div role="status">
        ${answer ? html`<div class="bv-note blue"><b>AI Response (Demo)</b><span class="bv-lines">${answer}</span></div>` : nothing}
      </div>`;
  });
}

/**
 * The keys are the headings as displayed, and the groups and lines appear in the order written.
 * These are statements about production, not settings that the demonstration reads.
 */
const securityNotes = {
  'Core protections': [
    'MFA, with conditional access by role or site',
    'Encryption in transit and at rest, with a key for each company',
    'WORM storage for signed RAMS and inductions',
    'Audit logs of view, upload, edit, share and print, with an immutable history',
    'Least-privilege permissions by role',
    'Backups, disaster recovery and ransomware protection',
  ],
  'ISO compliance hooks': [
    'Controlled templates, approvals and revision control',
    'Folder enforcement and required file checks',
    'Evidence tracking, with expiry alerts for accreditations and competence',
    'Exportable audit reports for ISO, CHAS and Constructionline',
  ],
};

/**
 * The body here is an array, which lit-html renders item by item: first the notes, then the row
 * with the button.
 */
export const openSecurity = () =>
  openModal('Security in production (Demo)', ({ close }) => [
    Object.entries(securityNotes).map(
      ([heading, lines]) =>
        html`<div class="bv-note">
          <b>${heading}</b>
          <ul>
            ${lines.map((line) => html`<li>${line}</li>`)}
          </ul>
        </div>`,
    ),
    buttons(button('OK', close, 'primary')),
  ]);
