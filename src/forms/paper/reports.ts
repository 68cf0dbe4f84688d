/*
 * Describes the paper reports, attendance sheets and permits as data, in the same form as the
 * inspection sheets. The accident report is built from small row helpers that all fill six
 * columns, so its rows can be reordered freely. The other sheets share the table of signatories or
 * bring their own columns. `times` counts from 1, which the numbered rows rely on.
 */
import { across, boxes, empty, label, room, type Row, type Sheet, times, type Transcript } from './transcript.ts';

/**
 * Two questions side by side: 1 + 2 + 1 + 2 columns.
 */
const two = (first: string, second: string): Row => [label(first), across(2), label(second), across(2)];
/**
 * `lines` makes room for longer answers; the label and the answer take 1 + 5 columns.
 */
const one = (text: string, lines?: number): Row => [label(text), across(5, '', lines)];
const part = (heading: string): Row => [label(heading.toUpperCase(), 6)];
/**
 * With a detail the row is 1 + 1 + 1 + 1 + 2 columns; without one the question widens to 4, so
 * that the row still fills six.
 */
const yesOrNo = (question: string, detail?: string): Row =>
  detail ? [label(question), '☐ Yes', '☐ No', label(detail), across(2)] : [label(question, 4), '☐ Yes', '☐ No'];
/**
 * Two equal halves, so the second question of a row lines up like the first. Both tables of the
 * report use it and keep the same edges.
 */
const accidentColumns = [3, 1.6, 1.6, 3, 1.6, 1.6];

export const accident: Transcript = {
  title: 'FORM-031 Accident Report',
  blocks: [
    {
      widths: accidentColumns,
      rows: [
        two('Project', 'Location'),
        two('Contract number', 'Employer'),
        two('Site address', 'Site contact'),
        part('The injured person'),
        two('Surname', 'Forenames'),
        two('Address', 'Occupation'),
        one('Exact location of the accident'),
        yesOrNo('Was the person authorised to be there?'),
        two('Date of the accident', 'Time'),
        one('Nature of the injury or damage', 3),
        two('Reported to', 'Date and time reported'),
        yesOrNo('First aid given on site?', 'First aider'),
        yesOrNo('Treated by a doctor?', 'Doctor'),
        yesOrNo('Taken to hospital?', 'Hospital'),
        part('How the accident was caused'),
        one('Full description', 6),
        one('What the person was doing', 3),
        [label('For a fall or a dropped object: the distance in metres', 4), across(2)],
        one('Action taken to prevent a recurrence', 4),
        yesOrNo('Was machinery involved?', 'Which machine'),
        yesOrNo('Was it working at the time?'),
        part('Witnesses'),
        ...times(5, (number) => one(`Witness ${number}`)),
        [across(6, 'Attach signed witness statements and any sketches to this report.')],
        two('Reported by (name)', 'Position'),
        two('Signature', 'Date'),
      ],
    },
    { widths: accidentColumns, rows: [yesOrNo('Is further investigation required?'), one('Controls implemented', 4)] },
    { line: "Send the completed report to the company's head office." },
    boxes('Director:', 'SHEQ Manager:'),
  ],
};

/**
 * One row for each role, with a name cell two lines high. The text need not be a job: the permit
 * to strike passes its two stages.
 */
const signatories = (...roles: string[]): Sheet => ({
  widths: [3, 3, 3, 2],
  head: [['Signatory', 'Name', 'Signature', 'Date'].map((text) => label(text))],
  rows: roles.map((role) => [label(role), across(1, '', 2), '', '']),
});

/**
 * Used twice in one heading row, as the sheet lists people in two halves.
 */
const attendee = ['Attendee name', 'Signature', 'Date'].map((text) => label(text));

/**
 * Eleven rows with two people in each leave room for 22 names.
 */
export const toolboxAttendance: Transcript = {
  title: 'FORM 033 Toolbox Talk Attendance',
  blocks: [
    boxes('Talk number or topic', 'Date of talk', 'Site', 'Delivered by'),
    signatories('Supervisor'),
    {
      widths: [3, 3, 1.6, 3, 3, 1.6],
      head: [[...attendee, ...attendee]],
      rows: times(11, () => [across(1, '', 2), ...empty(5)]),
    },
  ],
};

/**
 * The rows start from 0 and 3, and `times` adds 1 to 3, which numbers six attendees from 1 to 6,
 * three to a row.
 */
export const briefing: Transcript = {
  title: 'FORM 036 Daily Activity Briefing',
  blocks: [
    { heading: 'Site:' },
    room('The activity or task that this briefing is about', 14),
    {
      widths: [1, 1, 1],
      rows: [
        [label('Delivered by'), label('Position'), label('Date')],
        [across(1, '', 2), '', ''],
        [label('Attendees', 3)],
        ...[0, 3].map((before) => times(3, (number) => across(1, `${before + number}.`, 3))),
      ],
    },
    { heading: 'FORM-036 - Mar 2023' },
  ],
};

/**
 * The order carries meaning: the statement speaks of works "described above" and variances
 * "below", so the rooms around it must stay where they are, and each permit's signatures follow
 * its own heading.
 */
export const permitToLoad: Transcript = {
  title: 'FORM-33 Permit to Load or Strike',
  blocks: [
    boxes('Project name', 'Project code', 'Permit number', 'Design reference'),
    room('Description of the temporary works items', 3),
    { heading: 'Permit to load' },
    {
      line: 'The temporary works described above have been checked. They are built to the design, but for the variances below, and may be loaded.',
    },
    room('Variances from the design', 3),
    {
      line: 'Where the principal contractor requires it, tell the temporary works coordinator of the intention to load or strike.',
    },
    signatories('Temporary works supervisor', 'Temporary works coordinator'),
    { heading: 'Permit to strike' },
    signatories('Stage 1: the permanent works can carry their load', 'Stage 2: the temporary works may be removed'),
    room('Notes and special instructions', 3),
  ],
};
