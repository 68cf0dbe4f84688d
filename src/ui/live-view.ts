import { newestWins } from '../runtime/request.ts';

/** A camera's picture, live in a video element. A forgotten stream keeps the light on: leaving the page stops it too. */

const rearCamera = { facingMode: 'environment' };

export function liveView(video: HTMLVideoElement) {
  let stream: MediaStream | undefined;
  const newest = newestWins();

  function stop() {
    newest();
    stream?.getTracks().forEach((track) => track.stop());
    stream = undefined;
    video.srcObject = null;
    video.hidden = true;
  }
  addEventListener('pagehide', stop);

  return {
    stop,
    /** Rejects when the camera is refused. False when it was stopped or started anew meanwhile. */
    async start(camera: MediaTrackConstraints | true = rearCamera): Promise<boolean> {
      // Many phones give their camera to one stream only.
      stop();
      const isWanted = newest();
      const opened = await navigator.mediaDevices.getUserMedia({ video: camera, audio: false }).catch((refusal) => {
        if (isWanted()) throw refusal;
      });
      if (!opened || !isWanted()) {
        opened?.getTracks().forEach((track) => track.stop());
        return false;
      }
      video.srcObject = stream = opened;
      video.hidden = false;
      void video.play().catch(() => {});
      return true;
    },
    hasPicture: () => Boolean(stream) && video.videoWidth > 0,
    /** What the camera sees now, at its own size. */
    async photo(name: string, type: 'image/png' | 'image/jpeg'): Promise<File> {
      const canvas = Object.assign(document.createElement('canvas'), {
        width: video.videoWidth,
        height: video.videoHeight,
      });
      canvas.getContext('2d')!.drawImage(video, 0, 0);
      return canvasFile(canvas, name, type);
    },
  };
}

export async function canvasFile(canvas: HTMLCanvasElement, name: string, type: string): Promise<File> {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type));
  if (!picture) throw new Error('The picture is too large for this device');
  return new File([picture], name, { type });
}
