import { backendBase, joinUrl } from '../../../runtime/base.ts';
import { reasonOf } from '../../../runtime/request.ts';
import { wireActions } from '../../../ui/actions.ts';
import { byId, input } from '../../../ui/by-id.ts';
import { tell } from '../../../ui/dialogs.ts';
import { takeFiles } from '../../../ui/drop-zone.ts';
import { toast } from '../../../ui/toast.ts';
import { printBlank, tellNoPage } from '../opening.ts';
import { scanForm } from '../requests.ts';
import { formsDatabase } from './records.ts';

const all = <Found extends HTMLElement>(selector: string) => [...document.querySelectorAll<Found>(selector)];
const themeDialog = byId<HTMLDialogElement>('themeModal');
const picker = input('fileInput');
let theme = 'professional';
let category = 'all';

function renderForms() {
  for (const card of all('.formCard')) card.hidden = category !== 'all' && card.dataset.of !== category;
  for (const line of all('.cardTheme')) line.textContent = `Theme: ${theme}`;
}

function chooseCategory(chosen: string) {
  category = chosen;
  for (const button of all('[data-category]'))
    button.setAttribute('aria-pressed', String(button.dataset.category === chosen));
  renderForms();
}

function chooseTheme(chosen: string) {
  theme = chosen;
  for (const chip of all('[data-theme]')) chip.setAttribute('aria-pressed', String(chip.dataset.theme === chosen));
  for (const option of all<HTMLInputElement>('[name="theme"]')) option.checked = option.value === chosen;
}

async function applyTheme() {
  await tell(`✨ Theme "${theme}" applied to all forms!`);
  themeDialog.close();
  renderForms();
}

async function downloadForm(number: string) {
  const { title, form } = formsDatabase.find((row) => row.number === number)!;
  if (!form) return tellNoPage(title);
  toast({ title: `📥 Downloading ${number}...`, description: 'Choose "Save as PDF" in the window that opens.' });
  await printBlank(form);
}

function showScanning(isScanning: boolean) {
  picker.disabled = byId<HTMLButtonElement>('scanNew').disabled = byId('scanner').hidden = isScanning;
  byId('scanning').hidden = !isScanning;
  if (isScanning) byId('scanning').scrollIntoView({ block: 'center' });
}

/** After so long a wait a browser opens no window unasked, so the preview is a link on the page. */
function offerPreview(address = '') {
  const link = byId<HTMLAnchorElement>('previewLink');
  link.href = /^[a-z][a-z\d+.-]*:/i.test(address.trim()) ? address : joinUrl(backendBase(), address);
  byId('preview').hidden = !address || !/^https?:$/.test(link.protocol);
}

async function handleFileUpload([file]: File[]) {
  showScanning(true);
  offerPreview();
  const outcome = await scanForm(file!, theme, category === 'all' ? 'general' : category).then(
    ({ success, preview_url, error }) => {
      if (success !== true) return `❌ Error: ${error || 'Unknown error'}`;
      offerPreview(preview_url);
      return ['✅ Form converted successfully!', ...(preview_url ? [`Preview: ${preview_url}`] : [])].join('\n\n');
    },
    (failure) => `❌ Upload failed: ${reasonOf(failure)}`,
  );
  showScanning(false);
  await tell(outcome);
  byId('previewLink').focus();
}

takeFiles(picker, handleFileUpload, byId('scanner'));
wireActions(document.body, {
  openThemeSelector: { run: () => themeDialog.showModal() },
  closeThemeModal: { run: () => themeDialog.close() },
  applyTheme: { run: applyTheme },
  scanNew: { run: () => picker.click() },
});
themeDialog.addEventListener('change', ({ target }) => chooseTheme((target as HTMLInputElement).value));
document.body.addEventListener('click', ({ target }) => {
  const pressed = (target as Element).closest('button')?.dataset ?? {};
  if (pressed.category) chooseCategory(pressed.category);
  if (pressed.theme) chooseTheme(pressed.theme);
  if (pressed.download) void downloadForm(pressed.download);
  if (pressed.missing) void tellNoPage(pressed.missing);
});
