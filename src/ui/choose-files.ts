interface Wanted {
  accept?: string;
  multiple?: boolean;
  fromCamera?: boolean;
}

/** Opens the device's file chooser. No files when the user closes it. */
export function chooseFiles({ accept = '', multiple = false, fromCamera }: Wanted = {}): Promise<File[]> {
  return new Promise((resolve) => {
    const chooser = Object.assign(document.createElement('input'), { type: 'file', hidden: true, accept, multiple });
    if (fromCamera) chooser.capture = 'environment';
    for (const end of ['change', 'cancel']) {
      chooser.addEventListener(end, () => {
        chooser.remove();
        resolve([...(chooser.files ?? [])]);
      });
    }
    // Outside the page it could be cleared away while the user is still looking for the file.
    document.body.append(chooser);
    chooser.click();
  });
}
