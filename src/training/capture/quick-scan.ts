import { reasonOf } from '../../runtime/request.ts';
import { wireActions } from '../../ui/actions.ts';
import { byId } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { liveView } from '../../ui/live-view.ts';
import { scanCard } from '../requests.ts';

const camera = liveView(byId('cameraView'));

async function startCamera() {
  if (!navigator.mediaDevices?.getUserMedia) return tell('Camera not supported on this device/browser.');
  await camera.start().catch(() => tell('Camera access denied.'));
}

async function scan() {
  if (!camera.hasPicture()) return tell('Start the camera first.');
  try {
    const { extracted_text, text } = await scanCard(await camera.photo('card.jpg', 'image/png'), location.origin);
    void tell(`Scanned: ${extracted_text || text || ''}`);
  } catch (error) {
    void tell(`Failed to scan.\n${reasonOf(error)}`);
  }
}

wireActions(document.body, { startCamera: { run: startCamera }, scan: { run: scan, busy: 'Scanning…' } });
