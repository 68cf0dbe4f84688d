import { html } from 'lit-html';
import { byId, write } from '../../ui/by-id.ts';
import { formatDay, readDate } from '../../ui/dates.ts';
import { tell } from '../../ui/dialogs.ts';
import { readPicture } from '../../ui/picture-store.ts';
import { printDocument } from '../../ui/print-window.ts';
import { candidate } from './candidate.ts';
import { YEARS_VALID } from './records.ts';
import { occupationLabel } from './topics.ts';

/** Undefined until somebody has both registered and passed, and again when the pass has run out. */
function heldCard() {
  const { name, photo, pass } = candidate.read();
  const end = readDate(pass?.passedAt);
  end?.setFullYear(end.getFullYear() + YEARS_VALID);
  if (!name || !pass || !end || end < new Date()) return undefined;
  return {
    ...pass,
    name,
    photo,
    occupation: occupationLabel(pass.occupation),
    passedOn: formatDay(pass.passedAt),
    validUntil: formatDay(end),
  };
}

export async function updateCard() {
  const card = heldCard();
  byId('noCard').hidden = Boolean(card);
  byId('cardPreview').hidden = !card;
  if (!card) return;
  write('cardName', card.name);
  write('cardOccupation', card.occupation);
  write('cardExpiry', `until ${card.validUntil}`);
  write('cardNumber', card.number);
  const [picture, photo] = [byId<HTMLImageElement>('cardPhoto'), await readPicture(card.photo)];
  picture.hidden = !photo;
  if (photo) picture.src = photo;
}

export async function downloadCard() {
  try {
    const { saveCertificate } = await import('./certificate.ts');
    saveCertificate(heldCard()!, byId('cardPhoto'));
  } catch {
    await tell('The certificate could not be made. Check your signal and try again.');
  }
}

export async function printCard() {
  const isOpen = await printDocument(
    'Brontavel Safety Card',
    html`<div class="safetyTest">${byId('safetyCard').cloneNode(true)}</div>`,
  );
  if (!isOpen) await tell('Allow pop-ups for this site to print your card.');
}
