import type { liveView } from '../ui/live-view.ts';
import { pause } from '../ui/timing.ts';
import { tokenIn } from './records.ts';

declare global {
  interface Window {
    BarcodeDetector?: new (options: { formats: string[] }) => {
      detect(source: HTMLVideoElement): Promise<{ rawValue?: string }[]>;
    };
  }
}

const patience = 60_000;
const betweenAttempts = 200;

/** The token of the first induction code in sight, or empty text after a minute. However it ends, the camera is released. */
export async function scanForToken(video: HTMLVideoElement, camera: ReturnType<typeof liveView>, onLive: () => void) {
  try {
    const detector = new window.BarcodeDetector!({ formats: ['qr_code'] });
    if (!(await camera.start())) return '';
    onLive();
    const end = Date.now() + patience;
    while (Date.now() < end) {
      // A detector refuses a camera that has yet to give its first picture.
      const [code] = video.readyState >= video.HAVE_CURRENT_DATA ? await detector.detect(video) : [];
      const token = tokenIn(code?.rawValue ?? '');
      if (token) return token;
      await pause(betweenAttempts);
    }
    return '';
  } finally {
    camera.stop();
  }
}
