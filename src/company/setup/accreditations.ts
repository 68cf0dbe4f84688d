/** The seven accreditations that the wizard asks about. The page is built from this table. */

interface Accreditation {
  /**
   * Element ids are derived from it: for 'chas', wireAccreditation looks up `chasDetails` and
   * `chasHelp`. The roadmap message shows it in capitals, so 'iso9001' reads ISO9001 there.
   */
  key: string;
  /**
   * Written out for each entry, because its capitals cannot be worked out from the key:
   * 'safecontractor' goes with 'hasSafeContractor'.
   */
  checkbox: string;
  name: string;
  meaning?: string;
  /**
   * Absent where no number is asked for; CHAS and Constructionline are the two entries that have
   * one.
   */
  number?: { id: string; label: string; placeholder: string };
  /**
   * Independent of `number`: CHAS has a number and no date, Constructionline has both.
   */
  date?: { id: string; label: string };
  /**
   * The order counts, as the labels exist for the compiler alone: the question comes first, the
   * offer second.
   */
  help: [question: string, offer: string];
}

/**
 * Keys have to differ across both groups and not just within one, because the ids derived from
 * them are looked up in the same page. A new entry also needs its key in lower case like the
 * others, or an id such as `chasHelp` would no longer match its pattern.
 */
export const accreditationGroups: { heading: string; members: Accreditation[] }[] = [
  {
    heading: '✅ Health & Safety Accreditations',
    members: [
      {
        key: 'chas',
        checkbox: 'hasCHAS',
        name: 'CHAS',
        meaning: 'Contractors Health and Safety Assessment Scheme',
        number: { id: 'chasCertNumber', label: 'Certificate Number', placeholder: 'CHAS-12345' },
        help: ["❌ Don't have CHAS yet?", 'Brontavel AI can help you get certified!'],
      },
      {
        key: 'constructionline',
        checkbox: 'hasConstructionline',
        name: 'Constructionline',
        number: { id: 'constructionlineNumber', label: 'Membership Number', placeholder: 'CL-12345' },
        date: { id: 'constructionlineRenewal', label: 'Renewal Date' },
        help: ["❌ Don't have Constructionline?", 'Brontavel AI can guide you through the process!'],
      },
      {
        key: 'safecontractor',
        checkbox: 'hasSafeContractor',
        name: 'SafeContractor',
        help: ['❌ Need SafeContractor?', 'Let Brontavel AI help you get certified!'],
      },
      {
        key: 'iso45001',
        checkbox: 'hasISO45001',
        name: 'ISO 45001',
        meaning: 'Occupational Health & Safety',
        help: ['❌ Working towards ISO 45001?', 'Brontavel AI ISO System can help!'],
      },
    ],
  },
  {
    heading: '🏆 Quality Accreditations',
    members: [
      {
        key: 'iso9001',
        checkbox: 'hasISO9001',
        name: 'ISO 9001',
        meaning: 'Quality Management',
        help: ['❌ Need ISO 9001?', 'Brontavel AI ISO System can guide you!'],
      },
      {
        key: 'iso14001',
        checkbox: 'hasISO14001',
        name: 'ISO 14001',
        meaning: 'Environmental Management',
        help: ['❌ Working towards ISO 14001?', 'Let Brontavel AI help you achieve it!'],
      },
      {
        key: 'iso27001',
        checkbox: 'hasISO27001',
        name: 'ISO 27001',
        meaning: 'Information Security',
        help: ['❌ Need ISO 27001?', 'Brontavel AI can help you get certified!'],
      },
    ],
  },
];
