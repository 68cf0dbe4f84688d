import { tell } from './dialogs.ts';
import { liveView } from './live-view.ts';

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
  const view = liveView(live);

  return {
    async open() {
      try {
        if (!(await view.start())) return;
      } catch {
        status.textContent = texts.failed;
        return tell(texts.failedAlert);
      }
      still.hidden = true;
      status.textContent = 'Camera: live';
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
      view.stop();
      status.textContent = 'Camera: closed';
    },
  };
}
