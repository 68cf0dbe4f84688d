import { html, nothing, render } from 'lit-html';
import { openDialog } from '../../ui/dialogs.ts';
import type { ToolProfile } from '../records.ts';
import { nameOf } from './tool-rules.ts';

const choice = (tool: ToolProfile, pick: (tool: ToolProfile) => void) => {
  const category = tool.category || tool.havsClass;
  return html`<button type="button" @click=${() => pick(tool)}>
    <span><b>${nameOf(tool)}</b> ${category ? html`<span class="bv-meta">Category: ${category}</span>` : nothing}</span>
    <span class="bv-badge blue">Select</span>
  </button>`;
};

/** `null` when it is closed without a choice. */
export const askForTool = (choices: ToolProfile[]) =>
  openDialog<ToolProfile>((dialog, finish) => {
    dialog.classList.add('havs');
    dialog.setAttribute('aria-labelledby', 'toolQuestion');
    render(
      html`<div>
        <header class="bv-dialogHead">
          <h2 id="toolQuestion">What tool are you using?</h2>
          <button type="button" class="bv-btn" @click=${() => finish(null)}>Close</button>
        </header>
        <p>If you skip, we’ll log as UNASSIGNED and ask later.</p>
        <div class="bv-card bv-list">${choices.map((tool) => choice(tool, finish))}</div>
        <p class="bv-meta">This choice is stored client-side for the current session.</p>
      </div>`,
      dialog,
    );
  });
