import { html, nothing } from 'lit-html';
import { badge, type Tone } from '../../../ui/badge.ts';
import { type FormRecommendation, pageOfRecommended, type QuickAnalyzeResult } from './records.ts';

/** Throws for an answer that lacks what is shown, before anything of it is on the page. */
export const panelsOf = (answer: QuickAnalyzeResult) => ({
  recommendations: recommendationsView(answer),
  analysis: analysisView(answer),
  insights: insightsView(answer),
});

const tones: Record<string, Tone> = { high: 'bad', medium: 'warn', low: 'blue' };

const tile = (count: number, label: string, tone: Tone) =>
  html`<p class="bv-card figure ${tone}"><b>${count}</b><span class="bv-meta">${label}</span></p>`;

/** "0 mandatory forms" would read as if the work needed none. */
const noneKnown = 'No rule knows this work. Ask your safety adviser which forms it needs.';

function recommendationsView({ recommendations }: QuickAnalyzeResult) {
  if (recommendations.length === 0)
    return html`<p class="bv-empty">No forms recommended for this work description. ${noneKnown}</p>`;
  const ranked = (wanted: string) => recommendations.filter(({ priority }) => priority === wanted).length;
  return html`<div class="bv-grid cols-4 counters">
      ${tile(ranked('High'), '🔴 High Priority', 'bad')} ${tile(ranked('Medium'), '🟡 Medium Priority', 'warn')}
      ${tile(ranked('Low'), '🔵 Low Priority', 'blue')} ${tile(recommendations.length, '📋 Total Forms', 'good')}
    </div>
    <h2>📋 Recommended Forms for Your Project</h2>
    <div class="cards">${recommendations.map(card)}</div>`;
}

const card = ({ form_id, title, frequency, priority, reasons, mandatory }: FormRecommendation) =>
  html`<a class="bv-card formCard" href=${pageOfRecommended(form_id)} target="_blank">
    <div class="bv-row">
      <span class="bv-meta">${form_id}</span
      ><span class="end">${badge(priority.toUpperCase(), tones[priority.toLowerCase()])}</span>
    </div>
    <h3>${title}</h3>
    <p class="bv-meta">📅 ${frequency}</p>
    <ul>
      ${reasons.slice(0, 3).map((reason) => html`<li>${reason}</li>`)}
    </ul>
    ${mandatory ? html`<b class="bad">⚠️ MANDATORY</b>` : nothing}
  </a>`;

const chips = (heading: string, words: readonly string[], none: string) =>
  html`<h2>${heading} (${words.length})</h2>
    ${words.length > 0 ? html`<p class="bv-chips">${words.map((word) => html`<span>${word.toUpperCase()}</span>`)}</p>` : html`<p>${none}</p>`}`;

const analysisView = ({ identified_trades = [], identified_hazards = [] }: QuickAnalyzeResult) =>
  html`<div class="bv-card bv-cardBody">
    ${chips('🏗️ Identified Trades', identified_trades, 'No specific trades identified')}
    ${chips(
      '⚠️ Identified Hazards',
      identified_hazards.map((hazard) => hazard.replaceAll('_', ' ')),
      'No specific hazards identified',
    )}
  </div>`;

function insightsView({ recommendations }: QuickAnalyzeResult) {
  if (recommendations.length === 0) return html`<p class="bv-empty">${noneKnown}</p>`;
  const due = (when: string) =>
    recommendations.filter(({ frequency }) => frequency.toLowerCase().includes(when)).length;
  return html`<div class="bv-card bv-cardBody">
      <h2>💡 Key Recommendations</h2>
      <ul>
        <li>
          <b>${recommendations.filter(({ mandatory }) => mandatory).length} Mandatory Forms</b> must be completed for
          HSE compliance
        </li>
        <li><b>${due('daily')} Daily Forms</b> require completion every working day</li>
        <li><b>${due('weekly')} Weekly Forms</b> should be scheduled for completion</li>
        <li>Start with <b>High Priority forms</b> to ensure critical compliance</li>
        <li>Assign forms to specific operatives based on their trade and role</li>
      </ul>
    </div>
    <div class="bv-card bv-cardBody">
      <h2>🎯 Next Steps</h2>
      <ol>
        <li>Review all recommended forms with your team</li>
        <li>Assign form completion responsibilities</li>
        <li>Set up daily/weekly reminders in system</li>
        <li>Ensure all operatives are inducted and trained</li>
        <li>Monitor compliance through Quality Dashboard</li>
      </ol>
    </div>`;
}
