/** Gives an empty window or frame this page's style sheets and a phone's width. Resolves when they have arrived. */
export function dressLikeThisPage(blank: Document, title: string) {
  blank.open();
  blank.write(
    '<!doctype html><html lang="en-GB"><meta name="viewport" content="width=device-width, initial-scale=1"><body>',
  );
  blank.close();
  blank.title = title;
  const sheets = [...document.querySelectorAll<HTMLLinkElement>('link[rel="stylesheet"], style')].map((sheet) => {
    const copy = blank.importNode(sheet, true);
    if (sheet.href) copy.href = sheet.href;
    blank.head.append(copy);
    return sheet.href && new Promise((resolve) => (copy.onload = copy.onerror = resolve));
  });
  return Promise.all(sheets);
}
