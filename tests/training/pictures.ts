import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';

export const cardPicture = (name = 'card.png') => ({
  name,
  mimeType: 'image/png',
  buffer: readFileSync('local/areas/training/sample-card.png'),
});

declare global {
  interface Window {
    openedCameras: MediaStream[];
  }
}

/** Gives the page a camera that films a grey wall. The function that it gives counts the cameras that are still on. */
export async function fakeCamera(page: Page) {
  await page.addInitScript(() => {
    window.openedCameras = [];
    navigator.mediaDevices.getUserMedia = async () => {
      const canvas = document.createElement('canvas');
      const wall = Object.assign(canvas.getContext('2d')!, { fillStyle: 'grey' });
      const film = () => {
        wall.fillRect(0, 0, 300, 150);
        requestAnimationFrame(film);
      };
      film();
      window.openedCameras.push(canvas.captureStream());
      return window.openedCameras.at(-1)!;
    };
  });
  return () => page.evaluate(() => window.openedCameras.filter(({ active }) => active).length);
}

export const cameraHasPicture = (page: Page) => page.waitForFunction(() => document.querySelector('video')?.videoWidth);
