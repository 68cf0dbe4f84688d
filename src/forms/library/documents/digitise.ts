import { reasonOf } from '../../../runtime/request.ts';
import { input } from '../../../ui/by-id.ts';
import { tell } from '../../../ui/dialogs.ts';
import { takeFiles } from '../../../ui/drop-zone.ts';
import { showProgress } from '../../../ui/message-line.ts';
import { digitiseForm } from '../requests.ts';

const picker = input('paperForm');

async function send(file: File) {
  picker.disabled = true;
  showProgress('sending', `Sending ${file.name}…`);
  try {
    return await digitiseForm(file);
  } finally {
    picker.disabled = false;
    showProgress('sending', '');
  }
}

takeFiles(picker, async ([file]) => {
  try {
    const { success, form_html, error } = await send(file!);
    const digitised = ['Form digitized!', ...(form_html ? [`New form: ${form_html}`] : [])].join(' ');
    await tell(success === true ? digitised : `Error: ${error || 'Unknown error'}`);
    if (success === true) location.reload();
  } catch (failure) {
    await tell(`Upload failed: ${reasonOf(failure)}`);
  }
});

addEventListener('load', () =>
  navigator.serviceWorker
    ?.register('/service-worker.js')
    .catch((error) => console.warn('ServiceWorker registration failed:', error)),
);
