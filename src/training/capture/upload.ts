import { html, nothing, render } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input } from '../../ui/by-id.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { recogniseImage } from '../requests.ts';

const show = (content: unknown) => void render(content, byId('results'));

async function upload() {
  show(nothing);
  try {
    const { name, card_number, expiry } = await recogniseImage(input('cscs_image').files![0]!);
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

whenSubmitted(byId('uploadForm'), () => whileBusy(byId('uploadButton'), 'Uploading…', upload));
