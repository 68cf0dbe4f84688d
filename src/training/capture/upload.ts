import { html, nothing, render } from 'lit-html';
import { newestWins, reasonOf } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { recogniseImage } from '../requests.ts';

const file = input('cscs_image');
const startReading = newestWins();

async function upload() {
  const isWanted = startReading();
  const show = (content: unknown) => void (isWanted() && render(content, byId('results')));
  show(nothing);
  try {
    const { name, card_number, expiry } = await recogniseImage(file.files![0]!);
    const facts = Object.entries({ 'Name:': name, 'Card Number:': card_number, 'Expiry:': expiry });
    show(
      html`<dl class="bv-facts">
        ${facts.map(
          ([label, value]) =>
            html`<dt>${label}</dt>
              <dd>${value || 'Not Found'}</dd>`,
        )}
      </dl>`,
    );
  } catch (error) {
    show(html`<p class="bv-error">Error: ${reasonOf(error)}</p>`);
  }
}

/** What was read on one card must not stand under another. */
file.addEventListener('change', () => {
  startReading();
  render(nothing, byId('results'));
});
whenSubmitted(byId('uploadForm'), () => whileBusy(byId('uploadButton'), 'Uploading…', upload));
