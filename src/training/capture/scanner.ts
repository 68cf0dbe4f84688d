import { html } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { liveView } from '../../ui/live-view.ts';
import { fileToDataURL } from '../../ui/pictures.ts';
import { type ScannedCard, showCards, showPicture, showResult } from './scanner-page.ts';

/** A demonstration: every card gives the same values, and nothing is sent. */

const sample = {
  name: 'Jordan Smith',
  cardNumber: '1234567890',
  expiry: '31/12/2026',
  qualifications: 'Labourer (Green Card)',
};
const camera = liveView(byId('cameraView'));
const cards: ScannedCard[] = [];
let picture = '';

async function take(file: File) {
  if (!file.type.startsWith('image/')) return tell('Please choose a photo.');
  picture = await fileToDataURL(file);
  showPicture(picture);
}

async function takePhoto() {
  if (!camera.hasPicture()) return tell('Start the camera first.');
  const photo = camera.photo('card.png', 'image/png');
  camera.stop();
  await take(await photo);
}

function add() {
  cards.unshift({ ...sample, preview: html`<img src=${picture} alt="Card" style="height: 40px" />` });
  showCards(cards);
  showPicture((picture = ''));
  return tell('Card added to training matrix!\nThis is a demonstration: the list is gone when you leave the page.');
}

takeFiles(input('cardFile'), ([file]) => take(file!));
wireActions(document.body, {
  startCamera: { run: () => camera.start().catch((error) => tell(`Camera access denied: ${reasonOf(error)}`)) },
  takePhoto: { run: takePhoto },
  scan: { run: () => (picture ? showResult(sample, picture) : tell('Please upload or capture a card image first')) },
  add: { run: add },
});
showCards(cards);
