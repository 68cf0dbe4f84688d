import { html, render } from 'lit-html';
import { tellPlainly } from '../../runtime/request.ts';
import { asText } from '../../runtime/text.ts';
import { byId, input, typed, write } from '../../ui/by-id.ts';
import { tell } from '../../ui/dialogs.ts';
import { markInvalid } from '../../ui/field-error.ts';
import { emptyList, listContents } from '../../ui/list-card.ts';
import { isWebAddress } from '../../ui/new-tab.ts';
import { recordList } from '../../ui/record-list.ts';
import { changeFrom } from '../../ui/sending.ts';
import { whenSubmitted } from '../../ui/submit.ts';
import { fileNameFor, generatedEnding } from '../records.ts';
import { generateRamsText, type ListedRams, listRams, type RamsDescription, uploadRams } from '../requests.ts';

/** The older RAMS page: uploads and descriptions become RAMS texts, which are exported or shared for signing. */

const loadFiles = recordList(listRams, (state) =>
  render(
    listContents(state, fileList, () => loadFiles(true)),
    byId('ramsList'),
  ),
);

const fileList = (files: ListedRams[]) =>
  files.length > 0
    ? html`<ul class="bv-list">
        ${files.map(fileRow)}
      </ul>`
    : emptyList('No RAMS yet. Upload a file or describe the work.');

const fileRow = ({ filename, url }: ListedRams) =>
  html`<li>
    <div>
      ${isWebAddress(url) ? html`<a href=${url} target="_blank" rel="noopener noreferrer">${filename}</a>` : filename}
    </div>
    ${
      asText(filename).endsWith(generatedEnding)
        ? html`<a class="bv-btn small" href="/rams-sign?rams=${encodeURIComponent(filename)}">Share for Sign-off</a>`
        : html`<button
            class="bv-btn small"
            @click=${({ currentTarget }: Event) => generate(currentTarget as HTMLButtonElement, filename)}
          >
            Generate RAMS
          </button>`
    }
  </li>`;

function upload() {
  const file = input('ramsFile').files?.[0];
  if (!file) return;
  void changeFrom(byId('uploadButton'), 'Uploading…', 'Upload failed: ', async () => {
    const text = asText((await uploadRams({ file })).extracted_text);
    input('ramsFile').value = '';
    write('extractedText', text);
    byId('extracted').hidden = !text;
    void loadFiles(true);
  });
}

const generate = (button: HTMLButtonElement, filename: string, description?: RamsDescription) =>
  changeFrom(button, 'Generating…', 'Error: ', async () => {
    const text = await generateRamsText(filename, description);
    void loadFiles(true);
    const { openEditor } = await import('./editor.ts').catch(tellPlainly);
    void openEditor(text);
  });

function generateFromExtracted() {
  const project_desc = asText(byId('extractedText').textContent);
  if (!project_desc) return void tell('No extracted text to use.');
  void generate(byId('fromExtracted'), `ocr_rams_${Date.now()}`, {
    project_desc,
    equipment: '',
    personnel: '',
    extra: '',
  });
}

function generateFromDescription() {
  const project_desc = typed('projectDesc');
  if (!project_desc) return markInvalid(input('projectDesc'), 'Please enter a project/task description.');
  const description = {
    project_desc,
    equipment: typed('equipment'),
    personnel: typed('personnel'),
    extra: typed('extra'),
  };
  void generate(byId('generateButton'), fileNameFor(project_desc), description);
}

whenSubmitted(byId('uploadForm'), upload);
whenSubmitted(byId('generateForm'), generateFromDescription);
byId('fromExtracted').addEventListener('click', generateFromExtracted);
void loadFiles();
