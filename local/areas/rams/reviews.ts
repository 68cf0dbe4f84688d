/*
 * Judges an uploaded RAMS by its asset number, saves the outcome and gives it out as JSON, as a
 * PDF or by e-mail. The judging is done once, when the review is made. The other routes read the
 * saved review, so they agree with each other even if the rules in judge change later.
 */
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, fileAnswer, forStaff, found, refuse } from '../../area.ts';
import { makePdf } from '../../pdf.ts';
import { judge } from './judging.ts';
import { ramsFiles, reviews, type SavedReview } from './records.ts';

function review(asked: AskedByUser) {
  const { body } = asked;
  const { path, text } = found(ramsFiles(asked).get(body.uploaded_asset_id), 'Asset');
  // An empty text must not reach judge, which would report each subject as missing and save a
  // score of 6.
  if (!text) throw refuse(422, 'The stand-in found no text in this file');
  // The name comes from the drive path and not from the record's filename, which is enough to open
  // the file and would otherwise go out with the PDF and the mail.
  const about = {
    filename: path.split('/').at(-1)!,
    site_id: asText(body.site_id),
    subcontractor_id: asText(body.subcontractor_id),
  };
  return { ok: true, review_id: reviews(asked).add({ ...about, ...judge(text) }).id };
}

const reviewAsked = (asked: AskedByUser) => found(reviews(asked).get(asked.params.id!), 'Review');

const result = ({ score, verdict }: SavedReview) => `Score: ${score}/100. Verdict: ${verdict.toUpperCase()}.`;

function asPdf(review: SavedReview) {
  const { filename, site_id, subcontractor_id, summary_text, findings } = review;
  return makePdf({
    title: 'RAMS review',
    subtitle: [filename, site_id, subcontractor_id].filter(Boolean).join(' • '),
    sections: [
      { heading: result(review), paragraphs: [summary_text] },
      ...findings.map(({ severity, title, detail, recommendation_text }) => ({
        heading: `[${severity.toUpperCase()}] ${title}`,
        paragraphs: [detail, ...(recommendation_text ? [`Recommendation: ${recommendation_text}`] : [])],
      })),
    ],
  });
}

function share(asked: AskedByUser) {
  const shared = reviewAsked(asked);
  const address = asText(asked.body.to_email);
  // The pattern covers the whole text and allows one @, so "a@b" passes and two addresses in one
  // field are refused.
  if (!/^[^\s@]+@[^\s@]+$/.test(address)) throw refuse(400, 'This is not an e-mail address');
  // The mail lists the titles alone. Details and recommendations are in the PDF.
  const lines = shared.findings.map(({ title }) => `- ${title}`);
  asked.send(address, [`Review of ${shared.filename}`, result(shared), shared.summary_text, ...lines].join('\n'));
}

export default area({
  routes: {
    'POST /api/rams-review': forStaff(review),
    'GET /api/rams-review/:id': forStaff((asked) => {
      // The findings are taken out of the review so that they are sent once, beside it.
      const { findings, ...review } = reviewAsked(asked);
      return { ok: true, review, findings };
    }),
    'GET /api/rams-review/:id/pdf': forStaff((asked) =>
      fileAnswer(asPdf(reviewAsked(asked)), 'application/pdf', 'RAMS review.pdf'),
    ),
    'POST /api/rams-review/:id/share': forStaff(share),
  },
});
