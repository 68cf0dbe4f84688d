import { html, nothing, render } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { openDialog } from '../../ui/dialogs.ts';
import type { ToolProfile } from '../records.ts';
import type { Catalogue } from './catalogue.ts';
import { nameOf } from './tool-rules.ts';

/** A press that was meant for a tool which stood there a moment ago must not book another. */
const timeToSeeChangeMs = 500;

const choice = (tool: ToolProfile, pick: (tool: ToolProfile) => void) => {
  const category = tool.category || tool.havsClass;
  return html`<button type="button" @click=${() => pick(tool)}>
    <span><b>${nameOf(tool)}</b> ${category ? html`<span class="bv-meta">Category: ${category}</span>` : nothing}</span>
    <span class="bv-badge blue">Select</span>
  </button>`;
};

const keyOf = (tool: ToolProfile) => `${tool.id} ${nameOf(tool)}`;

/**
 * `null` when it is closed without a choice: then a tool that is set stays, and without one the work waits for its name.
 * The company's tools may come while it is open.
 */
export async function askForTool(catalogue: Catalogue, isToolSet: boolean) {
  const listening = new AbortController();
  const answer = await openDialog<ToolProfile>((dialog, finish) => {
    let offered = '';
    let changedAt = -Infinity;
    const pick = (tool: ToolProfile) => performance.now() - changedAt > timeToSeeChangeMs && finish(tool);

    function draw() {
      const { choices } = catalogue;
      const offer = choices.map(keyOf).join();
      if (offered && offer !== offered) changedAt = performance.now();
      offered = offer;
      render(
        html`<div>
          <header class="bv-dialogHead">
            <h2 id="toolQuestion">What tool are you using?</h2>
            <button type="button" class="bv-btn" @click=${() => finish(null)}>Close</button>
          </header>
          ${isToolSet ? nothing : html`<p>If you skip, we’ll log as UNASSIGNED and ask later.</p>`}
          <div class="bv-card bv-list">${repeat(choices, keyOf, (tool) => choice(tool, pick))}</div>
          <p class="bv-meta">This choice is stored client-side for the current session.</p>
        </div>`,
        dialog,
      );
    }

    dialog.classList.add('havs');
    dialog.setAttribute('aria-labelledby', 'toolQuestion');
    draw();
    catalogue.addEventListener('change', draw, { signal: listening.signal });
  });
  listening.abort();
  return answer;
}
