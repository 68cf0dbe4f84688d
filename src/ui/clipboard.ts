import { askText } from './dialogs.ts';

/** True when the text is on the clipboard. Where the browser refuses, it is shown to be copied by hand. */
export async function copyText(text: string, byHand = 'Copy this link:'): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    await askText(byHand, text);
    return false;
  }
}
