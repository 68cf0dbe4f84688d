/** Pictures are reduced on the device: they travel inside records, and wait there when there is no signal. */

export interface Photo {
  name: string;
  dataUrl: string;
}

/**
 * The picture as a JPEG data URL, upright and never enlarged; only its width is bounded.
 * Rejects when the file is no picture that the browser can read.
 */
export async function compressImageToDataURL(file: Blob, maxWidth = 1400, quality = 0.78): Promise<string> {
  const picture = await decode(file);
  const factor = Math.min(1, maxWidth / picture.naturalWidth);
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(picture.naturalWidth * factor);
  canvas.height = Math.round(picture.naturalHeight * factor);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  // A JPEG knows no transparency, and would make black of it: black writing could not be read.
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  const reduced = canvas.toDataURL('image/jpeg', quality);
  // A canvas that is too large for the device gives an empty address, not an error.
  if (!reduced.startsWith('data:image/')) throw new Error('The picture is too large for this device');
  return reduced;
}

/** The larger size for photographs of plant. */
export const fileToBase64Compressed = (file: Blob) => compressImageToDataURL(file, 1600, 0.82);

async function decode(file: Blob) {
  const picture = new Image();
  picture.src = URL.createObjectURL(file);
  try {
    await picture.decode();
    return picture;
  } finally {
    URL.revokeObjectURL(picture.src);
  }
}

export function fileToDataURL(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
