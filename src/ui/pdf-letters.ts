import type { jsPDF } from 'jspdf';

/**
 * A PDF's built-in font knows Western letters only, and one other sign garbles its whole line. Łukasz and a text in
 * Ukrainian need a font that comes with the file; it weighs far more than the text, so load it only for them.
 */
export const needsLetters = (text: string) => /[^\s -~\u00a0-\u00ff€‘’“”•–—…]/u.test(text);

const family = 'letters';

/** The font's two files, in base64. Gives the name by which the document calls it. */
export function addLetters(pdf: jsPDF, files: Record<'normal' | 'bold', string>) {
  for (const [style, file] of Object.entries(files)) {
    pdf.addFileToVFS(`${family}-${style}.ttf`, file);
    pdf.addFont(`${family}-${style}.ttf`, family, style);
  }
  return family;
}

/**
 * For the last word of "Abdullah", and for a doubled letter with its vowel, the PDF's writer puts one sign that the font
 * lacks: they would be missing without a trace. Parted, or in the usual order, they are written sign by sign.
 */
const withoutLigatures = (text: string) =>
  text.normalize().replaceAll('\u0627\u0644\u0644\u0647', '\u0627\u200c\u0644\u0644\u0647');

/** Puts "?" for whatever the document's font lacks as well, and tells it. */
export function printable(pdf: jsPDF, text: string, tellLost: () => unknown) {
  const { metadata } = pdf.getFont() as { metadata?: { cmap?: { unicode?: { codeMap?: Record<number, number> } } } };
  const known = metadata?.cmap?.unicode?.codeMap;
  return withoutLigatures(text).replace(/[^\s -~]/gu, (sign) => {
    // The writer knows signs of two bytes only.
    if (known ? sign.length === 1 && known[sign.charCodeAt(0)] : !needsLetters(sign)) return sign;
    tellLost();
    return '?';
  });
}
