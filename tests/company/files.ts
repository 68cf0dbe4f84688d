import type { Locator } from '@playwright/test';
import { smallPicture } from '../files.ts';

export const logo = smallPicture('logo.png');

export const textFile = (name: string, text = 'content', mimeType = 'text/plain') => ({
  name,
  mimeType,
  buffer: Buffer.from(text),
});

/** True when the page has taken the drop: else the browser would open the file in its place. */
export const drop = (target: Locator, { name, mimeType, buffer }: ReturnType<typeof textFile>) =>
  target.evaluate(
    (element, file) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File([new Uint8Array(file.bytes)], file.name, { type: file.mimeType }));
      return !element.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
    },
    { name, mimeType, bytes: [...buffer] },
  );
