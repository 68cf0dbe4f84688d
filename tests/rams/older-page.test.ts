/*
 * Drives the RAMS page in a real browser from a typed description or an uploaded PDF to exported
 * files and a signed sheet. The backend fixture answers the requests, and `interfere` puts a
 * chosen answer in place of the ordinary one for a route. Exports are judged by their bytes, so
 * `wordsIn` first turns the PDF's glyph numbers back into text. Hostile text is judged by its
 * effect: it would clear the storage that holds the sign-in.
 */
import { makePdf } from '../../local/pdf.ts';
import { expect, expectTold, test } from '../fixtures.ts';
import { downloaded, hostileMarkup, isSignedIn, opened, press } from './helpers.ts';

/** The words of a PDF that brings its own letters: each stands there by its number in the font. */
function wordsIn(pdf: Buffer) {
  // Latin-1 gives each byte one character, so the binary parts of the PDF cannot upset the
  // searches below.
  const content = pdf.toString('latin1');
  // Collects the font's table from lines that pair a glyph number with a character code. A line
  // `<0012><0141>` makes 0012 stand for Ł, since hexadecimal 0141 is the code of Ł.
  const letters = new Map(
    [...content.matchAll(/^<(\w{4})><(\w{4})>$/gm)].map(([, number, code]) => [
      number!,
      String.fromCharCode(Number.parseInt(code!, 16)),
    ]),
  );
  // Each text that is drawn becomes one line, cut into groups of four digits. A number that the
  // table lacks drops out silently, so a missing letter shows as a shorter word.
  return [...content.matchAll(/<(\w+)> Tj/g)]
    .map(([, line]) => line!.replace(/.{4}/g, (number) => letters.get(number) ?? ''))
    .join('\n');
}

test('a description becomes a RAMS that is edited, exported, and signed by somebody without an account', async ({
  page,
  signInAs,
  backend,
}) => {
  await signInAs('subcontractor');
  await page.goto('/subcontractor-rams');
  await page.getByLabel('Project/Task Description').fill('Dig a trench, for Łukasz 🦺');
  await press(page, 'Generate RAMS with AI');
  await page.getByRole('heading', { name: 'Scope of works' }).click();
  await page.keyboard.press('End');
  await page.keyboard.type(' (north)');

  const pdf = await downloaded(page, 'PDF');
  expect(pdf.name).toBe('RAMS.pdf');
  // The heading carries the words typed after it, Ł survives, and the emoji is expected as a
  // question mark. `[^]*` also runs across line breaks, which a dot would not.
  expect(wordsIn(pdf.content)).toMatch(/Scope of works \(north\)\nDig a trench, for Łukasz \?[^]*2\. Set up/);
  await expectTold(page, 'Press Print to have them all.');
  const word = await downloaded(page, 'Word');
  expect(word.name).toBe('RAMS.doc');
  expect(word.content.toString()).toMatch(/xmlns:w=[^]*\(north\)[^]*Łukasz/);
  const print = await opened(page, 'Print');
  await expect(print).toHaveTitle('Print RAMS');
  await expect(print.getByText('Scope of works (north)')).toBeVisible();
  await print.close();

  await press(page, 'Close');
  // From here on the browser holds no sign-in, so the sheet has to open and take a signature
  // without one.
  await page.evaluate(() => localStorage.clear());
  await page.getByRole('listitem').filter({ hasText: 'Dig_a_trench' }).getByText('Share for Sign-off').click();
  await expect(page.locator('#ramsText')).toContainText('Dig a trench');
  await page.getByLabel('Your Name:').fill('Pat <i>Doyle</i>');
  // The refusal is used up by the first press; the second one gets the ordinary answer.
  backend.interfere('POST /api/rams/sign', { status: 500, body: { error: 'Disk full' } });
  await press(page, 'Sign');
  await expect(page.getByText('Could not sign: Disk full')).toBeVisible();
  await press(page, 'Sign');
  // The name must appear letter for letter. Had it been taken as markup, the text would read "Pat
  // Doyle".
  await expect(page.locator('#signatures li')).toHaveText(['Pat <i>Doyle</i>']);
  await expect(page.getByLabel('Your Name:')).toHaveValue('');
  // Emptying the field after a signature must not leave it marked as wrongly filled in.
  await expect(page.locator('#name:user-invalid')).toHaveCount(0);
});

test('the text of an upload is offered for generation', async ({ page, signInAs }) => {
  await signInAs('subcontractor');
  await page.goto('/subcontractor-rams');
  const buffer = Buffer.from(makePdf({ title: 'Weld the handrail', sections: [] }));
  await page.getByLabel('Upload Image').setInputFiles({ name: 'Rail.pdf', mimeType: 'application/pdf', buffer });
  // A plain string would match part of a longer button name, and `press` takes the last match.
  await press(page, /^Upload$/);
  await expect(page.locator('#extractedText')).toContainText('Weld the handrail');
  await press(page, 'from Extracted Text');
  await expect(page.getByRole('dialog')).toContainText('Get a hot work permit');
});

test('links and markup in what the backend sends do not run, and products keep their asterisks', async ({
  page,
  signInAs,
  backend,
}) => {
  await signInAs('subcontractor');
  backend.interfere('GET /api/rams/list', {
    status: 200,
    body: { rams: [{ filename: 'a.pdf', url: 'javascript:alert(1)' }] },
  });
  // Two answers are lined up for the same route: the first press gets an error under status 200,
  // the second gets the text.
  backend.interfere('POST /api/rams/generate', { status: 200, body: { error: 'Too long' } });
  // The asterisks in `(2*3)*1.5*4` are multiplication and must stay, while the pairs around "deep"
  // are formatting and must go.
  const rams_text = `${hostileMarkup}\n\n[bad](javascript:alert(1)) [good](https://hse.example) (2*3)*1.5*4 m **deep**`;
  backend.interfere('POST /api/rams/generate', { status: 200, body: { rams_text } });
  await page.goto('/subcontractor-rams');
  await expect(page.locator('#ramsList')).toContainText('a.pdf');
  await expect(page.locator('#ramsList a')).toHaveCount(0);
  await press(page, /^Generate RAMS$/);
  await expectTold(page, 'Error: Too long');
  await press(page, /^Generate RAMS$/);
  await expect(page.getByRole('dialog')).toContainText('<script>localStorage.clear()</script>');
  // One link may keep its address. Those with a `javascript:` address, from the markup and from
  // the brackets, must have lost theirs.
  await expect(page.getByRole('dialog').locator('a[href]')).toHaveText(['good']);
  await expect(page.getByRole('dialog')).toContainText('(2*3)*1.5*4 m deep');
  // Each script in the hostile markup would clear the storage, so a token that is still there
  // shows that none ran.
  expect(await isSignedIn(page)).toBe(true);
});

for (const [name, words] of [
  ['..', 'This link names no RAMS'],
  ['unknown.rams.txt', 'RAMS not found'],
] as const) {
  test(`the sheet for "${name}" cannot be signed`, async ({ page }) => {
    await page.goto(`/rams-sign?rams=${name}`);
    await expect(page.locator('#ramsText')).toContainText(words);
    await expect(page.getByRole('button', { name: 'Sign' })).toBeDisabled();
  });
}
