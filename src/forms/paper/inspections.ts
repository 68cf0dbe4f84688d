/*
 * Describes the paper inspection sheets as plain data, to be laid out elsewhere. A `Transcript`
 * has a title and blocks, which stand in the order of the sheet, and the helpers of
 * `transcript.ts` build the recurring blocks and cells. In the tables written out here, `widths`
 * sets the number of columns and the spans of a row have to add up to it. Texts that say "below"
 * or "above" depend on the order of the blocks.
 */
import {
  across,
  boxes,
  checkGrid,
  comments,
  declaration,
  empty,
  label,
  type Row,
  type Sheet,
  signOff,
  times,
  type Transcript,
} from './transcript.ts';

/**
 * The title, odd dash included, is the `document` of `safetyNet` in the table of blank forms
 * without its ending. The questions do not all point the same way: a yes is good for the test
 * certificate but bad for obstructions or for a sag of more than 10%, so nothing may count every
 * yes as a pass. The example in the grid and the one in the comments name the same net, "e.g. Net
 * 1", and should change together.
 */
export const safetyNet: Transcript = {
  title: 'FORM -34 Safety net Inspection',
  isLandscape: true,
  blocks: [
    boxes('Date of inspection', 'Location'),
    checkGrid({
      subject: 'Net name or number',
      columns: 15,
      examples: ['e.g. Net 1'],
      checks: [
        "Is the net's test certificate in date?",
        'Is the net in good condition, with its labels in place?',
        'Are attachments at the right centres (rope ties 2.5 m, grippers 1.8 m, net claws 2.0 m)?',
        'Are butt joints laced, and do overlaps measure 2 m?',
        'Is the height from steel to ground at least 2.5 m?',
        'Are there obstructions within 2.5 m below the net?',
        'Is the netting complete and free of debris?',
        'Does the net sag by more than 10%?',
        'Any other comments?',
      ],
    }),
    signOff(),
    comments('Net', [
      'e.g. Net 1',
      'Offcuts lying in the net at grid B3',
      'Cleared and checked again before work began',
    ]),
  ],
};

/**
 * Headings by position, Monday first. T and S occur twice, so these letters cannot serve as keys.
 */
const week = ['M', 'T', 'W', 'T', 'F', 'S', 'S'];

/**
 * Sets two lists of different length side by side: daily checks take the left 8 columns (the text
 * and seven days), weekly ones the right 2 (the text and a tick). The longer list decides the
 * number of rows. "Pump" has 11 daily and 4 weekly checks, so it makes a heading and 11 rows;
 * "Boom" has 3 and 4, so it makes a heading and 4 rows.
 */
const pumpChecks = (part: string, daily: string[], weekly: string[]): Row[] => [
  [label(part, 8), label(part, 2)],
  ...times(Math.max(daily.length, weekly.length), (number): Row => {
    // `times` counts from 1, arrays from 0. Past the end of the shorter list the value is
    // undefined, which the next line takes as a gap.
    const [day, once] = [daily[number - 1], weekly[number - 1]];
    // Each half fills its columns in either case, 1 + 7 or 8 on the left and 1 + 1 or 2 on the
    // right, so every row comes to 10. Without the blank spans the weekly checks would slide left
    // under the days once the daily list has run out.
    return [...(day ? [day, ...empty(7)] : [across(8)]), ...(once ? [once, ''] : [across(2)])];
  }),
];

/**
 * The main table has 10 columns: the daily check, seven days, the weekly check and its tick. The
 * days in `widths` and in `head` both come from `week`, but `pumpChecks` has its 8 and 7 written
 * in, so a change to the week has to be made there too.
 */
export const pumpBoom: Transcript = {
  title: 'FORM 023 Static Pump Boom Check Daily',
  blocks: [
    boxes("Competent person's name", 'Fleet number', 'Week commencing', 'Model', 'Site or depot'),
    {
      widths: [8, ...week.map(() => 1), 7, 1.2],
      head: [
        [
          label('Daily pre-use checks'),
          ...week.map((day) => label(day)),
          label('Weekly recorded checks and servicing'),
          label('✓'),
        ],
      ],
      rows: [
        ...pumpChecks(
          'Pump',
          [
            'Engine oil level',
            'Coolant and additive levels',
            'Hydraulic oil level',
            'No oil, fuel or water leaks',
            'Fuel level',
            'Tyre condition and pressure',
            'Hopper grill interlock works',
            'Outrigger plates in place',
            'Grease pump full and working',
            'Accumulator pressure',
            'Ground lines and clamps secure',
          ],
          [
            'Clean the air filter',
            'Check wear plate and cutting ring',
            'Check battery and terminals',
            'Grease all points',
          ],
        ),
        ...pumpChecks(
          'Boom',
          [
            'Pipes, clamps and safety pins secure',
            'Controls and emergency stop work',
            'End hose and its safety chain sound',
          ],
          [
            'Measure pipe wall thickness',
            'Check sections and welds for cracks',
            'Check mast and slew ring bolts',
            'Grease pins and slew ring',
          ],
        ),
      ],
    },
    {
      widths: [1, 1],
      rows: [
        [label('Fleet Manager to be advised of defects', 2)],
        [label('Description of defect'), label('Response given')],
        [across(1, '', 3), ''],
      ],
    },
    signOff(),
  ],
};

/**
 * Seven columns: the check, Monday to Friday, and the notes. The rows are given as bare texts and
 * each gets six empty cells after it. Another day therefore needs a width, a heading and
 * `empty(7)`, all three together.
 */
export const propping: Transcript = {
  title: 'FORM 025 H20 Propping and Beam Inspection - End of Shift',
  blocks: [
    boxes(
      'Supervisor or inspector (print name)',
      'Signature',
      'Project name',
      'Week commencing',
      "Temporary works coordinator's name",
    ),
    {
      widths: [8, 1.1, 1.1, 1.1, 1.1, 1.1, 4],
      head: [['End of shift checks', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Notes'].map((text) => label(text))],
      rows: [
        'Prop lines are set out to the design and plumb',
        'Tripods are in place and locked',
        'Primary beams are seated and lapped in the fork heads',
        'Secondary beams are at the design centres',
        'MANDATORY CHECK POINT: no beam is left loose or unsupported',
        'Cantilevers are strapped down',
        'The falsework deck is fixed and has no open gaps',
        'Edge protection is complete',
        'Warning signs are displayed',
        'The exclusion zone below is closed off',
        'The area is safe until the next shift',
      ].map((check) => [check, ...empty(6)]),
    },
    {
      line: 'Report every defect to the temporary works coordinator. Where anything is unsafe, suspend the work until it has been put right.',
    },
    signOff(),
  ],
};

/**
 * As with the nets, the good answer varies: yes for "Is it suitable for the work?", no for "Are
 * any parts missing?". The comments block comes twice, first with a worked example and then
 * without one, as further room to write.
 */
export const access: Transcript = {
  title: 'FORM 027 Access (Uniscaff Haki and Staircases) Inspection',
  isLandscape: true,
  blocks: [
    boxes('Site'),
    checkGrid({
      subject: 'Equipment name or number',
      columns: 16,
      examples: ['e.g. Stair 1', 'e.g. Tower 2'],
      checks: [
        'Is it tied in so that it cannot topple?',
        'Is it suitable for the work?',
        'Are all components in good condition?',
        'Are any parts missing?',
        'Are all hooks and braces engaged?',
        'Are the guardrails in place?',
        'Are the handrails secure?',
        'Does it stand level?',
        'Is the ground firm?',
        'Is it tagged, and the tag in date?',
        'Are there risks around it (plant, excavations, overhead lines)?',
      ],
    }),
    signOff(),
    comments('Equipment', [
      'e.g. Stair 1',
      'Handrail loose at the second landing',
      'Closed off, tightened and checked again',
    ]),
    comments('Equipment'),
  ],
};

/**
 * One heading across five equal columns, then the boxes for the numbers, five to a row. `count`
 * has to be a multiple of five, since it is divided to get the rows: 10 makes two rows and 20
 * makes four.
 */
const serialNumbers = (thing: string, count: number): Sheet => ({
  widths: times(5, () => 1),
  rows: [[label(`${thing} serial or ID numbers`, 5)], ...times(count / 5, () => empty(5))],
});

/** Decks and fans are inspected alike. */
function weeklySheet(title: string, thing: string, count: number, checks: Record<string, string>): Transcript {
  // For use inside sentences: "Deck" becomes "deck" in the instruction and in the declaration,
  // while headings keep the capital.
  const one = thing.toLowerCase();
  return {
    title,
    blocks: [
      serialNumbers(thing, count),
      boxes('Site or location name'),
      {
        line: `Carry out these checks weekly and after every relocation. Record a faulty ${one} below, and put it right or quarantine it.`,
      },
      {
        widths: [3, 6, 1, 2.5],
        head: [['Item', 'Inspection', 'OK', `Faulty (${one} ID)`].map((text) => label(text))],
        rows: Object.entries(checks).map((check) => [...check, '', '']),
      },
      signOff(`${declaration} Every fault has been corrected, or the ${one} quarantined.`),
    ],
  };
}

/**
 * Ten serial numbers, so two rows of boxes. Each key becomes the "Item" cell and its value the
 * "Inspection" cell, followed by two cells to fill in. The rows print in the order written here; a
 * key that looked like a whole number would jump to the front, because JavaScript lists such keys
 * first.
 */
export const fixedDeck = weeklySheet('FORM 034 Fixed Deck Inspection Sheet', 'Deck', 10, {
  'Hand rails': 'In place, secure and undamaged',
  'Prop heads': 'Bearing fully on the soffit',
  'Prop collar': 'Tight, with its pin in place',
  'Prop alignment': 'Plumb in both directions',
  'Main support beams': 'Free of bends, cracks and corrosion',
  'Bolted connections': 'All present and tight',
  'Lifting points': 'Undamaged and marked',
  'Bolt down': 'Anchors fitted and tight where the design asks for them',
  'Edge protection': 'No gaps between the deck and the slab edge protection',
  'Floor plate': 'Sound, clear and not distorted',
});

/**
 * Twenty serial numbers, so four rows of boxes. "Fan" also ends up in the column heading "Faulty
 * (Fan ID)" and, in small letters, in the sentences about quarantine.
 */
export const catchFan = weeklySheet('FORM 035 Catch-Fan Inspection Sheet', 'Fan', 20, {
  Frame: 'Square and undamaged',
  Couplers: 'All tight',
  'Securing bolt': 'In place and tight',
  'Locking nuts': 'All present and tight',
  'Net overlap': 'Neighbouring nets overlap by 0.5 m',
  Debris: 'The nets are free of debris',
  'Leg extension': 'Bearing fully on the structure',
  'Test certificate': 'The nets are within their test certificate',
  'Anchor point': 'Secure and undamaged',
});

/**
 * The one sheet here that brings a `header` of its own beside the title. "Running hours" goes
 * under `values` and not under `checks`, as it asks for a figure and not for an answer to a
 * question.
 */
export const generator: Transcript = {
  title: 'FORM 037 Generator Daily Inspection Checklist',
  header: {
    title: 'FORM 037 - Generator Daily Inspection Checklist',
    subtitle: 'Formatted from your original DOCX | Daily frequency | Auto-filled fields',
    frequency: 'Daily',
  },
  isLandscape: true,
  blocks: [
    checkGrid({
      subject: 'Generator name or number',
      columns: 16,
      examples: ['e.g. Gen 1', 'e.g. Gen 2'],
      values: ['Running hours'],
      checks: [
        'Is the fuel level sufficient?',
        'Are the fluid levels correct?',
        'Are the oil levels correct?',
        'Are the generator and the area around it clean?',
        'Are fire extinguishers to hand and in date?',
        'Is a spill kit to hand?',
        'Is the emergency stop out?',
        'Are the air vents clear?',
        'Is the fuel cap secure?',
        'Does it sound normal when running?',
        'Does it look in good condition?',
      ],
    }),
    comments('Generator', ['e.g. Gen 1', 'Spill kit used and not refilled', 'New kit fetched from the stores']),
    signOff(),
  ],
};

/**
 * Five columns under a heading of two rows. "Checked and in good order" spans two columns, which
 * the second row splits into Yes and No; both rows add up to five. The numbers come from the
 * position in the list, which `map` counts from 0, so inserting an activity renumbers those after
 * it. The sign-off asks for fields of its own, and to reach that second argument the usual
 * `declaration` has to be passed as the first.
 */
export const edgeProtection: Transcript = {
  title: 'FORM 039 Edge protection Inspection Checklist',
  blocks: [
    boxes('Project', 'Project reference', 'Location or floor level', 'Inspection date'),
    {
      widths: [0.8, 7, 1.3, 1.3, 4],
      head: [
        [label('No.'), label('Activity'), label('Checked and in good order', 2), label('Comments')],
        [label('', 2), label('Yes'), label('No'), label('')],
      ],
      rows: [
        'Feet or wall plates are securely fixed',
        'Posts are locked in their sockets',
        'Sockets sit flat on the ground',
        'All bolts are tight',
        'Each barrier is held by two posts',
        'Barriers are tied together with 14 mm cable ties',
        'There are no vertical gaps between barriers',
        'No gap at the slab is larger than 20 mm',
      ].map((activity, position) => [String(position + 1), activity, '', '', across(1, '', 2)]),
    },
    { line: 'Pictures are for illustration only.' },
    signOff(declaration, ['Inspector name', 'Signature']),
  ],
};
