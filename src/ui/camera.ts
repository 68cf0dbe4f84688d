import { newestWins } from '../runtime/request.ts';
import { tell } from './dialogs.ts';

/** The device's rear camera, live on the page. Its pictures go where those of the file picker go. */

export interface CameraParts {
  live: HTMLVideoElement;
  /** Shows the last picture taken. */
  still: HTMLCanvasElement;
  status: HTMLElement;
}

export interface CameraTexts {
  failed: string;
  failedAlert: string;
  notOpen: string;
}

export interface Camera {
  open(): Promise<void>;
  capture(): Promise<void>;
  close(): void;
}

/** `offer` takes a picture as a JPEG data URL; when it says no, the still view stays as it was. */
export function cameraOn(
  { live, still, status }: CameraParts,
  texts: CameraTexts,
  offer: (photo: string) => boolean | Promise<boolean>,
): Camera {
  let stream: MediaStream | undefined;
  const newest = newestWins();

  const stop = () => {
    stream?.getTracks().forEach((track) => track.stop());
    stream = undefined;
    live.srcObject = null;
    live.hidden = true;
  };

  return {
    async open() {
      const isWanted = newest();
      // Many phones give their camera to one stream only, and a forgotten stream keeps its light on.
      stop();
      try {
        const opened = await navigator.mediaDevices.getUserMedia({
          video: { facingMode: 'environment' },
          audio: false,
        });
        if (!isWanted()) return opened.getTracks().forEach((track) => track.stop());
        stream = opened;
      } catch {
        if (!isWanted()) return;
        status.textContent = texts.failed;
        return tell(texts.failedAlert);
      }
      live.srcObject = stream;
      live.hidden = false;
      still.hidden = true;
      status.textContent = 'Camera: live';
      await live.play().catch(() => {});
    },

    async capture() {
      if (live.hidden) return tell(texts.notOpen);
      still.width = live.videoWidth || 1280;
      still.height = live.videoHeight || 720;
      still.getContext('2d')!.drawImage(live, 0, 0, still.width, still.height);
      if (!(await offer(still.toDataURL('image/jpeg', 0.82)))) return;
      still.hidden = false;
      status.textContent = 'Camera: captured';
    },

    close() {
      newest();
      stop();
      status.textContent = 'Camera: closed';
    },
  };
}
