import { html, render } from 'lit-html';
import { input } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { takeFiles } from '../../ui/drop-zone.ts';
import { fileToDataURL } from '../../ui/pictures.ts';

export const pictureModes = ['toolbox', 'rams', 'review', 'briefing', 'template'] as const;
export type PictureMode = (typeof pictureModes)[number];

const picked: Partial<Record<PictureMode, File>> = {};

export const pickedFile = (mode: PictureMode) => picked[mode];

/** Read when it is sent, so that a request always carries the picture that is shown. */
export const imageData = async (mode: PictureMode) => (picked[mode] ? fileToDataURL(picked[mode]) : '');

export function takePicture(mode: PictureMode, onPicked: () => void) {
  const picker = input(`${mode}Picture`);
  const preview = document.createElement('span');
  picker.before(preview);
  let address = '';
  takeFiles(picker, ([file]) => {
    const isImage = file?.type.startsWith('image/');
    const takesPdf = mode === 'template';
    if (!file || !(isImage || (takesPdf && file.type === 'application/pdf'))) {
      return tell(takesPdf ? 'Please choose an image or a PDF.' : 'Please choose an image.');
    }
    picked[mode] = file;
    URL.revokeObjectURL(address);
    address = URL.createObjectURL(file);
    render(isImage ? html`<img src=${address} alt=${file.name} />` : file.name, preview);
    onPicked();
  });
}
