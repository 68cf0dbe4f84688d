import { html, nothing, render } from 'lit-html';
import { reasonOf } from '../runtime/request.ts';
import { asText, safeArray } from '../runtime/text.ts';
import { askForm } from '../ui/ask-form.ts';
import { byId, input } from '../ui/by-id.ts';
import { tell } from '../ui/dialogs.ts';
import { markInvalid } from '../ui/field-error.ts';
import { openFile } from '../ui/files.ts';
import { changeFrom } from '../ui/sending.ts';
import { whenSubmitted } from '../ui/submit.ts';
import type { RamsReviewFinding } from './records.ts';
import { requestReview, type ReviewDetail, reviewPdfPath, shareReview } from './requests.ts';

/** The page on which a subcontractor's RAMS is reviewed. Its buttons always act on the review that is shown. */

const results = byId('results');

function runReview() {
  const uploaded_asset_id = Number.parseInt(input('assetId').value, 10);
  if (!uploaded_asset_id) return markInvalid(input('assetId'), 'Enter uploaded_asset_id');
  const about = { site_id: input('siteId').value || null, subcontractor_id: input('subcontractorId').value || null };
  void changeFrom(byId('reviewButton'), 'Reviewing…', 'Review failed: ', async () => {
    const { id, detail } = await requestReview({ uploaded_asset_id, ...about });
    render(reviewView(id, uploaded_asset_id, detail), results);
    results.hidden = false;
    results.focus({ preventScroll: true });
    results.scrollIntoView({ block: 'nearest' });
  });
}

async function share(id: string) {
  const shared = await askForm({
    title: 'Share with subcontractor',
    fields: [
      {
        name: 'address',
        label: 'Subcontractor email to send the review to:',
        type: 'email',
        required: 'Enter an e-mail address.',
      },
    ],
    verb: 'Share',
    send: ({ address }) =>
      shareReview(id, address).catch((error) => Promise.reject(new Error(`Share failed: ${reasonOf(error)}`))),
  });
  if (shared) await tell('Shared (stub). Wire to email sender next.');
}

/** It stays while the next document is entered or cannot be reviewed, so it says whose verdict it is. */
const reviewView = (id: string, asset: number, { review, findings }: ReviewDetail) =>
  html`<h2>Results</h2>
    <p class="bv-meta">Of asset number ${asset}</p>
    <p>
      Score: <b>${review?.score}</b>/100 • Verdict: <b>${asText(review?.verdict).toUpperCase()}</b
      ><br />${review?.summary_text}
    </p>
    <div class="bv-buttons">
      <button class="bv-btn" @click=${() => openFile(reviewPdfPath(id), { what: 'PDF' })}>PDF</button>
      <button class="bv-btn" @click=${() => share(id)}>Share with subcontractor</button>
    </div>
    ${safeArray<RamsReviewFinding>(findings).map(findingView)}`;

const stripes: Record<string, string> = { critical: 'bad', major: 'warn', minor: 'good' };

const findingView = ({ severity, category, title, detail, recommendation_text }: RamsReviewFinding) =>
  html`<article class="finding ${stripes[severity] ?? 'blue'}">
    <p class="bv-meta"><b>[${asText(severity).toUpperCase()}]</b> ${category}</p>
    <h3>${title}</h3>
    <p class="bv-lines">${detail}</p>
    ${recommendation_text ? html`<p><b>Recommendation:</b> ${recommendation_text}</p>` : nothing}
  </article>`;

whenSubmitted(byId('reviewForm'), runReview);
