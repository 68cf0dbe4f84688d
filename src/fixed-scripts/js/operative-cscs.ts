/*
 * Takes a card from picture to list in steps that the page's buttons start through wireActions. A
 * photo is put into the file field, so that scan reads captured and uploaded pictures from the
 * same place. A successful scan leaves its card in lastScan, and add moves that card into cards
 * and draws the list again.
 */
import { html } from 'lit-html';
import { reasonOf } from '../../runtime/request.ts';
import { type ScannedCard, showCards, showResult } from '../../training/capture/scanner-page.ts';
import { type CardScan, scanCard } from '../../training/requests.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId, input } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { fetchFile, openFile } from '../../ui/files.ts';
import { liveView } from '../../ui/live-view.ts';
import { isWebAddress } from '../../ui/new-tab.ts';

/** For the card scanner's page in place of its demonstration: this version has the backend read the card. */

const camera = liveView(byId('cameraView'));
/**
 * Grows for as long as the page is open; showCards gets the whole list each time.
 */
const cards: ScannedCard[] = [];
/**
 * The scanned card that has not been added yet; undefined before a scan, during one, after a
 * failed one and once the card is added.
 */
let lastScan: CardScan | undefined;

async function takePhoto() {
  if (!camera.hasPicture()) return tell('Start the camera first.');
  // The photo is requested before the camera stops, and its promise is awaited only further down.
  const photo = camera.photo('captured.jpg', 'image/jpeg');
  camera.stop();
  // A file field takes its files only as a FileList, and a DataTransfer is the way to build one.
  const chosen = new DataTransfer();
  chosen.items.add(await photo);
  input('cardFile').files = chosen.files;
}

async function scan() {
  const file = input('cardFile').files?.[0];
  if (!file) return tell('Please upload or capture a card image.');
  // Cleared before the request, so that add cannot put the previous card in the list while this
  // scan runs or after it fails.
  lastScan = undefined;
  byId('scanResult').hidden = true;
  try {
    const card = await scanCard(file);
    // Shows the stored picture if it can be fetched. Without a web address, or when fetching
    // fails, the chosen file stands in, so a missing picture does not fail the scan.
    const stored = isWebAddress(card.imageUrl) ? await fetchFile(card.imageUrl).catch(() => file) : file;
    lastScan = card;
    showResult(card, URL.createObjectURL(stored));
  } catch (error) {
    await tell(`❌ Scan failed: ${reasonOf(error)}`);
  }
}

function add() {
  if (!lastScan) return;
  const { imageUrl = '' } = lastScan;
  // The stored picture needs the token, which a plain link cannot carry.
  const view = html`<button class="bv-btn small" @click=${() => openFile(imageUrl)}>View</button>`;
  // A card without a web address for its picture gets "-" in place of the View button.
  cards.push({ ...lastScan, preview: isWebAddress(imageUrl) ? view : '-' });
  // A second press of add finds nothing to add, so one scan gives one entry.
  lastScan = undefined;
  showCards(cards);
}

wireActions(document.body, {
  startCamera: { run: () => camera.start(true).catch(() => tell('Camera not accessible.')) },
  takePhoto: { run: takePhoto },
  scan: { run: scan, busy: 'Scanning…' },
  add: { run: add },
});
