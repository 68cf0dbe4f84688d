import { BRONTAVEL_FORMS } from '../../../src/forms/library/records.ts';
import { asText } from '../../../src/runtime/text.ts';
import { area, type AskedByUser, forAnyone, forStaff, found, refuse } from '../../area.ts';
import { makePdf } from '../../pdf.ts';
import { randomHex } from '../../random.ts';
import { kind } from '../../store.ts';

/** Stands in for text recognition. It reads only the file's name: a form number in it picks that form's checklist. */

interface ScannedForm {
  /** The preview opens by a plain link, so its address must not be guessable. */
  token: string;
  file_name: string;
  theme: string;
  category: string;
}

const scannedForms = kind<ScannedForm>('scanned-forms');

const largest = 10 * 1024 * 1024;

function takeScan(asked: AskedByUser, endings: string[]) {
  const { file, theme, category } = asked.body;
  const refused = (status: number, why: string) => refuse(status, why, { success: false });
  if (!(file instanceof File) || file.size === 0) throw refused(400, 'No file was sent');
  if (!endings.includes(file.name.toLowerCase().split('.').at(-1)!))
    throw refused(415, `Send one of these: ${endings.join(', ')}`);
  if (file.size > largest) throw refused(413, 'The file is larger than 10MB');
  return scannedForms(asked).add({
    token: randomHex(16),
    file_name: file.name,
    theme: asText(theme) || 'professional',
    category: asText(category) || 'general',
  });
}

const titleOf = ({ file_name }: ScannedForm) => file_name.replace(/\.[^.]*$/, '');

function previewOf(scan: ScannedForm) {
  const known = BRONTAVEL_FORMS.find(({ id }) => id === `FORM_${/(?<!\d)\d{3}(?!\d)/.exec(scan.file_name)}`);
  const questions = known?.questions ?? ['1.', '2.', '3.', '4.', '5.'];
  return makePdf({
    title: known?.title ?? titleOf(scan),
    subtitle: `Category: ${scan.category}. Theme: ${scan.theme}.`,
    sections: [
      {
        paragraphs: [
          `Made by the local stand-in from the name of "${scan.file_name}". It cannot read what is on the paper.`,
        ],
      },
      { table: [['Check', 'Yes / No', 'Comments'], ...questions.map((question) => [question, '', ''])] },
    ],
  });
}

const scans = ['pdf', 'png', 'jpg', 'jpeg', 'tif', 'tiff'];

export default area({
  routes: {
    'POST /api/form-ocr/scan': forStaff((asked) => ({
      success: true,
      preview_url: `/api/form-ocr/preview/${takeScan(asked, scans).token}`,
    })),
    'GET /api/form-ocr/preview/:token': forAnyone(({ store, params }) => {
      const scan = found(scannedForms.everywhere(store).first({ token: params.token }), 'Preview');
      return new Response(previewOf(scan), { headers: { 'Content-Type': 'application/pdf' } });
    }),
    'POST /api/upload-form': forStaff((asked) => {
      const scan = takeScan(asked, [...scans, 'docx', 'xlsx']);
      return {
        success: true,
        form_html: `${titleOf(scan)} (a stand-in's outline: ${asked.origin}/api/form-ocr/preview/${scan.token})`,
      };
    }),
  },
});
