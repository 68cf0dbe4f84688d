/** The text as a QR code, drawn on this device. Rejects when the maker did not arrive or the text is too long. */
export async function qrCode(text: string, label: string, width = 200): Promise<HTMLCanvasElement> {
  const { toCanvas } = await import('qrcode');
  const picture = document.createElement('canvas');
  await toCanvas(picture, text, { width, margin: 1 });
  picture.setAttribute('role', 'img');
  picture.setAttribute('aria-label', label);
  return picture;
}
