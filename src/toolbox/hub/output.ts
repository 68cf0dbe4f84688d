import { html, nothing, render } from 'lit-html';
import { firstText, safeArray } from '../../runtime/text.ts';
import { badge } from '../../ui/badge.ts';
import { byId } from '../../ui/by-id.ts';
import { copyText } from '../../ui/clipboard.ts';
import { tell } from '../../ui/dialogs.ts';
import { richText } from '../../ui/rich-text.ts';
import { complianceBand } from '../records.ts';
import type { AiReply } from '../requests.ts';

/** The card that shows the last result. */

const area = byId('outputArea');
const sendButton = byId('sendButton');

export const outputText = () => area.innerText;

export function hideOutput() {
  area.hidden = sendButton.hidden = true;
}

function show(card: unknown, canBeSent: boolean) {
  render(card, area);
  area.hidden = false;
  sendButton.hidden = !canBeSent;
  area.focus({ preventScroll: true });
  area.scrollIntoView();
}

function regulations(heading: string, { regulations_checked }: AiReply) {
  const names = safeArray(regulations_checked);
  return names.length === 0
    ? nothing
    : html`<div class="bv-note good">
        <b>${heading}</b>
        <div class="bv-buttons">${names.map((name) => badge(name, 'good'))}</div>
      </div>`;
}

const stamp = (verb: string, trade?: string) =>
  html`<p class="bv-meta"><b>${verb}:</b> ${new Date().toLocaleString('en-GB')}<br /><b>Trade:</b> ${trade}</p>`;

const button = (label: string, run: () => unknown) => html`<button class="bv-btn" @click=${run}>${label}</button>`;
const print = () => window.print();

export function displayOutput(reply: AiReply, title: string, card = '', content: unknown = documentText(reply)) {
  show(
    html`<h2>🤖 AI Generated ${title}</h2>
      ${card === 'red' ? badge('🔴 RED CARD - Serious Safety Breach', 'bad') : badge(`ℹ️ ${title}`, 'blue')}
      ${regulations('✅ UK HSE Regulations Checked:', reply)}
      <div class="bv-prose">${content}</div>
      ${stamp('Generated', reply.trade_type || 'General')}
      <div class="bv-buttons">
        ${button('🖨️ Print', print)} ${button('📱 Share', shareDocument)} ${button('📄 Save as PDF', print)}
      </div>`,
    true,
  );
}

const documentText = ({ ai_analysis, toolbox_talk, briefing }: AiReply) =>
  richText(firstText(ai_analysis, toolbox_talk, briefing));

export async function displayMarkup(reply: AiReply, title: string) {
  const { sanitised } = await import('../../ui/sanitise.ts');
  const content = sanitised(reply.updated_html ?? '');
  // Line breaks and asterisks count in the words alone. Between tags and in attributes they are not the writer's.
  const walker = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  for (const text of texts.filter(({ data }) => data.trim())) {
    const converted = document.createDocumentFragment();
    render(richText(text.data), converted);
    text.replaceWith(converted);
  }
  displayOutput(reply, title, '', content);
}

export function displayReview(reply: AiReply) {
  const { label, tone } = complianceBand(Number(reply.compliance_score));
  show(
    html`<h2>🔍 RAMS Compliance Review</h2>
      ${badge(`Score: ${reply.compliance_score ?? '—'}/10 - ${label}`, tone)}
      ${regulations('✅ Regulations Checked:', reply)}
      <div>${richText(reply.review)}</div>
      ${stamp('Reviewed', reply.trade_type)}
      <div class="bv-buttons">${button('🖨️ Print Review', print)} ${button('📱 Share', shareDocument)}</div>`,
    false,
  );
}

async function shareDocument() {
  const text = outputText();
  try {
    return await navigator.share({ title: 'Toolbox Talk - Safety Alert', text });
  } catch (error) {
    const wasClosed = (error as Error).name === 'AbortError';
    if (wasClosed) return;
  }
  if (await copyText(text, 'Copy this text:'))
    await tell('Toolbox Talk copied to clipboard. You can paste and share it.');
}
