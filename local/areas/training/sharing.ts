import { html } from 'hono/html';
import { area, type Asked, forAnyone } from '../../area.ts';
import { today } from '../../days.ts';
import { type SavedTraining, trainingRecords } from './records.ts';

/** What a record's QR code shows to whoever scans it: the card's facts, never its pictures. */

function snapshot({ name, awarding_body, cscs_number, qualifications, job_title, plant_expiry }: SavedTraining) {
  const hasRunOut = plant_expiry && plant_expiry < today();
  const facts = {
    'Awarding body': awarding_body,
    'Registration number': cscs_number,
    Qualifications: qualifications || job_title,
    Expiry: hasRunOut ? `${plant_expiry} (expired)` : plant_expiry,
  };
  return html`<h1>${name}</h1>
    <dl>
      ${Object.entries(facts).map(
        ([label, value]) =>
          html`<dt>${label}</dt>
            <dd>${value || 'Not recorded'}</dd>`,
      )}
    </dl>`;
}

async function sharedPage({ store, query }: Asked) {
  const record = trainingRecords.everywhere(store).first({ public_id: query.get('id') ?? '' });
  const page = await html`<!doctype html>
    <html lang="en-GB">
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <title>Compliance snapshot - Brontavel</title>
      <style>
        body {
          max-width: 30em;
          margin: auto;
          padding: 16px;
          font:
            18px/1.5 system-ui,
            sans-serif;
          color: #17202e;
        }
        dd {
          margin: 0 0 12px;
          font-weight: 600;
        }
      </style>
      <p>Brontavel compliance snapshot</p>
      ${record ? snapshot(record) : html`<h1>This link shows no record</h1>`}
    </html>`;
  return new Response(String(page), {
    status: record ? 200 : 404,
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'no-store' },
  });
}

export default area({ routes: { 'GET /share/operative': forAnyone(sharedPage) } });
