/*
 * Pins down how programmes are read from CSV and XLSX files and how their tasks are sorted into
 * the sections of a report. The files are built in memory, so the cases show their whole input.
 */
import { expect, test } from 'vitest';
import { makeZip } from '../drive/zip.ts';
import { sectionsOf, tasksIn } from './programme.ts';

const csv = (text: string) => new File([text], 'programme.csv');

test('a workbook is read with its shared texts, gaps, day numbers and percentages', async () => {
  // Cells of type "s" hold a position in this list, so its order matters: 0 to 4 are the headings
  // and 5 is the task's name.
  const texts = ['Task', 'Location', 'Start', 'Finish', 'Progress', 'Kerbs &amp; edging'];
  const headings = [...'ABCDE'].map((column, text) => `<c r="${column}1" t="s"><v>${text}</v></c>`).join('');
  // B2 has no value and so falls back to General; 46027 is 5 January 2026, and 0.4 is read as 40
  // percent.
  const task =
    '<c r="A2" t="s"><v>5</v></c><c r="B2" s="1"/><c r="C2"><v>46027</v></c><c r="D2"><v>46031</v></c><c r="E2"><v>0.4</v></c>';
  const parts = {
    'xl/sharedStrings.xml': texts.map((text) => `<si><t>${text}</t></si>`).join(''),
    'xl/worksheets/sheet1.xml': `<row r="1">${headings}</row><row r="2">${task}</row><row r="3"/>`,
  };
  const zip = makeZip(
    Object.entries(parts).map(([path, text]) => ({ path, content: Buffer.from(text), changed: new Date() })),
  );
  expect(await tasksIn(new File([Buffer.from(zip)], 'programme.xlsx'))).toEqual([
    { name: 'Kerbs & edging', location: 'General', start: '2026-01-05', finish: '2026-01-09', progress: 40 },
  ]);
});

test.each([
  [csv('Name,Phone\nAnn,1'), /headings Task, Start and Finish/],
  [csv('Task,Start,Finish\nKerbs,31/02/2026,1/3/2026'), /"Kerbs" has a date/],
  [new File(['old binary'], 'programme.xls'), /CSV or XLSX/],
])('what is no programme is refused with its reason', async (file, reason) => {
  await expect(tasksIn(file)).rejects.toThrow(reason);
});

test('a programme that was saved on Windows keeps its signs', async () => {
  // Written as latin1, \x96 is a single byte: a dash in the Windows code page, but not valid
  // UTF-8.
  const file = new File(
    [Buffer.from('Task,Start,Finish\nKerbs \x96 phase 2,1/1/2026,2/1/2026', 'latin1')],
    'programme.csv',
  );
  expect(await tasksIn(file)).toMatchObject([{ name: 'Kerbs – phase 2' }]);
});

test('a month shows what runs, what is next and what is late', async () => {
  const tasks = await tasksIn(
    csv(
      'Task ID,Task,Area,Start,End,Percent_Complete\n1,Dig,Yard,1/12/2025,8/1/2026,80\n2,Pour,Yard,20/1/2026,22/1/2026,0\n3,Paint,Hall,1/6/2026,2/6/2026,0',
    ),
  );
  // With 15 January as the day of the report, the look ahead ends on 12 February: Pour is inside
  // it, Paint in June is not. Dig ended within the month but unfinished, so it is both a current
  // work and a concern.
  expect(sectionsOf(tasks, '2026-01', '2026-01-15')).toEqual({
    current_works: [{ location: 'Yard', works: ['Dig (80% complete)'] }],
    four_week_lookahead: [{ location: 'Yard', tasks: ['Pour, 20/01/2026 to 22/01/2026'] }],
    concerns_issues: [{ description: 'Dig (Yard) was due on 08/01/2026 and is 80% complete.' }],
  });
});
