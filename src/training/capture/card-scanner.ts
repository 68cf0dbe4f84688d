import { reasonOf } from '../../runtime/request.ts';
import { type CardScan, scanCard } from '../requests.ts';
import { whileBusy } from '../../ui/busy.ts';
import { byId, input, write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { canvasFile, liveView } from '../../ui/live-view.ts';

/** The scanning page: a picture from the camera or a file, turned upright by hand and read by the backend. */

declare global {
  interface Window {
    rotateImage?: () => void;
  }
}

const camera = liveView(byId('cameraView'));
const shown = byId<HTMLCanvasElement>('uploadedImage');
const scanButton = byId<HTMLButtonElement>('scanButton');
let picture: ImageBitmap | undefined;
let quarterTurns = 0;

function showCard({ name, cardNumber, expiry }: CardScan) {
  for (const [id, value] of Object.entries({ cardName: name, cardNumber, expiryDate: expiry }))
    write(id, value || 'Not Found');
}

function draw() {
  shown.hidden = !picture;
  if (!picture) return;
  const { width, height } = picture;
  [shown.width, shown.height] = quarterTurns % 2 ? [height, width] : [width, height];
  const context = shown.getContext('2d')!;
  context.translate(shown.width / 2, shown.height / 2);
  context.rotate((quarterTurns * Math.PI) / 2);
  context.drawImage(picture, -width / 2, -height / 2);
}

async function take(file?: File) {
  camera.stop();
  picture =
    file && (await createImageBitmap(file).catch(() => void tell('This file is not a picture that can be read.')));
  quarterTurns = 0;
  showCard({});
  draw();
}

function rotateImage() {
  quarterTurns++;
  draw();
}

async function scan() {
  try {
    if (camera.hasPicture()) await take(await camera.photo('card.jpg', 'image/jpeg'));
    const scanned = picture;
    if (!scanned) return await tell('Please upload or capture a card image.');
    showCard({});
    const card = await scanCard(await canvasFile(shown, 'card.jpg', 'image/jpeg'));
    if (scanned === picture) showCard(card);
  } catch (error) {
    await tell(`Failed to scan.\n${reasonOf(error)}`);
  }
}

window.rotateImage = rotateImage;
byId('rotateButton').addEventListener('click', rotateImage);
byId('cardFile').addEventListener('change', () => take(input('cardFile').files?.[0]));
byId('cameraButton').addEventListener('click', async () => {
  await take();
  await camera.start().catch(() => tell('Camera access denied.'));
});
scanButton.addEventListener('click', () => whileBusy(scanButton, 'Scanning…', scan));
