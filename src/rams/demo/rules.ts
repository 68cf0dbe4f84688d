/** The demonstration's "AI": tables that turn answers into hazards, steps, checks and advice. */

export interface DemoSite {
  /**
   * Goes upper-cased into the RAMS reference and is stored with saved items as siteId. After a
   * change of id, siteWithId would take the older items' id for the first site.
   */
  id: string;
  name: string;
  client: string;
  location: string;
  hazards: readonly string[];
}

/**
 * The type demands at least one site, which lets siteWithId fall back on the first without
 * checking for undefined.
 */
export const SITES: readonly [DemoSite, ...DemoSite[]] = [
  {
    id: 'ashcombe',
    name: 'Ashcombe Road Drainage (Demo)',
    client: 'Westmere County Highways',
    location: 'Ashcombe',
    hazards: ['Live highway', 'Services', 'Pedestrians'],
  },
  {
    id: 'brindley',
    name: 'Brindley Lane Junction (Demo)',
    client: 'Eastvale Borough Highways',
    location: 'Brindley',
    hazards: ['Traffic', 'Schools', 'S.U. constraints'],
  },
  {
    id: 'carwick',
    name: 'Carwick High Street Footways (Demo)',
    client: 'Carwick City Highways',
    location: 'Carwick',
    hazards: ['Bus stops', 'Stakeholders', 'Night restrictions'],
  },
];

/**
 * An unknown or empty id gives the first site, so callers have a site to work with in every case.
 */
export const siteWithId = (id: string) => SITES.find((site) => site.id === id) ?? SITES[0];

/**
 * Shown beside a new RAMS and stored with each generated document, whichever its kind.
 */
export const draftVersion = 'v1.0 (Draft)';
/**
 * Written in the style of the browser's locale, so it suits names and labels but not date fields
 * or comparison; the generators fill date fields with utcDay.
 */
export const today = () => new Date().toLocaleDateString();

/**
 * Two lines a and b become "- a" and "- b" joined by a line break. No lines at all give an empty
 * text, without a stray dash.
 */
const dashed = (...lines: readonly string[]) => lines.map((line) => `- ${line}`).join('\n');
const paragraphs = (...texts: string[]) => texts.join('\n\n');

/**
 * Each entry is one text with a dash before each line, not an array, so it can be handled as a
 * single block of text.
 */
export const ADMIN_DEFAULT = {
  ppe: dashed(
    'Hi-vis, safety boots, gloves, safety glasses',
    'Task-specific: face shield, hearing protection, RPE as required',
    'Weather: sun protection / thermal PPE',
    'Mandatory PPE signage to be obeyed',
  ),
  plant: dashed(
    'Excavator (as required)',
    'Dumper (as required)',
    'Breaker/compactor',
    'Laser level',
    'Hand tools',
    'CAT & Genny',
    'Barriers & signage',
  ),
  emergency: dashed(
    'First aider on site',
    'Emergency contact list in site file',
    'Nearest A&E: (set per site)',
    'Fire points and extinguishers',
    'Spill response kit',
    'Welfare and muster point defined in CPP',
  ),
};
/**
 * Derived from the defaults, so a key added there becomes part of the type at once, and code that
 * builds such an object must supply it.
 */
export type TemplateTexts = typeof ADMIN_DEFAULT;

/**
 * The wording matters to the rules. risksOf looks for Unknown, Yes and an exact No, the work type
 * is searched for manhole, and the first qTM entry is the one suggested for it. Rewording or
 * reordering a choice can therefore change which hazards and suggestions appear.
 */
export const choices = {
  workType: [
    'Drainage - install new gully + connection',
    'Drainage - manhole/chamber build',
    'Drainage - excavation & pipe run',
    'Section 50 / Streetworks minor works',
    'Kerbing & paving',
  ],
  environment: [
    'Live highway (30mph)',
    'Site compound / segregated works',
    'Footway / shared space',
    'Near services / S.U. constraints',
  ],
  qServices: ['Unknown (need CAT & Genny)', 'Yes - confirmed services in area', 'No - clear area confirmed'],
  qTM: [
    '2-way temporary lights',
    'Stop/Go boards',
    'Lane closure',
    'Footway closure / diversion',
    'Off-highway (no TM)',
  ],
  qLift: ['No', 'Yes - chamber rings / covers', 'Yes - pipe / materials'],
  qConfined: ['No', 'Yes - possible entry to chamber', 'Yes - confirmed confined space entry'],
  qConcrete: ['No', 'Yes - bedding / surround', 'Yes - base / surround / reinstatement'],
  addReason: [
    'Design change / revision drawing',
    'Method change',
    'New hazard identified',
    'Incident / near miss',
    'Client instruction',
  ],
} as const;

export interface Answers {
  workType: string;
  environment: string;
  /**
   * Free text that is printed as given. The depth has no unit of its own, because the templates
   * write mm after it: 1200 becomes 1200mm.
   */
  depth: string;
  services: string;
  traffic: string;
  lifting: string;
  confined: string;
  concrete: string;
  constraints: string;
}

/**
 * Reduces the answers to four booleans, the one place where their wording is interpreted. Unknown
 * services count as a risk, just as confirmed ones do. Lifting works the other way round from the
 * last two: anything except an exact No counts, so an empty answer means lifting, while an empty
 * confined or concrete answer means no risk. The match on Yes and Unknown is case-sensitive.
 */
export const risksOf = ({ services, lifting, confined, concrete }: Answers) => ({
  services: /Unknown|Yes/.test(services),
  lifting: lifting !== 'No',
  confined: confined.includes('Yes'),
  concrete: concrete.includes('Yes'),
});

/**
 * Lets a table hold conditional rows written as risk && row: a risk that is absent leaves false,
 * which is dropped here. Only false is removed, so conditions must be real booleans, as those from
 * risksOf are.
 */
const thatApply = <T>(rows: readonly (T | false)[]) => rows.filter((row): row is T => row !== false);

/**
 * Gives six to nine rows, in the order of the table. The services row changes its text but stays
 * in place, so services are mentioned even when the area was confirmed clear; lifting, confined
 * space and concrete rows appear only with their risk.
 */
export function buildDrainageHazards(answers: Answers) {
  const risks = risksOf(answers);
  return thatApply<[hazard: string, controls: string]>([
    [
      'Vehicle/pedestrian interface',
      `Segregation with barriers, cones and signage; marshals where required. TM: ${answers.traffic}. Daily checks.`,
    ],
    risks.services
      ? [
          'Underground services strike',
          'Permits to dig, utility drawings, CAT & Genny scan, mark-out, hand-dug trial holes and supervised excavation. Stop work where services are not confirmed.',
        ]
      : [
          'Residual services risk',
          'Stay vigilant, brief the team, dig by hand near interfaces and confirm that nothing differs from the drawings.',
        ],
    [
      'Excavation collapse',
      `Assess the ground; batter back or shore. No surcharge loading, spoil kept back, edge protection and inspections. Depth: ${answers.depth}mm.`,
    ],
    risks.lifting && [
      'Lifting operations',
      'Lift plan, competent slinger or banksman, exclusion zone and inspected lifting accessories. Check ground bearing and overhead services.',
    ],
    risks.confined && [
      'Confined space entry / asphyxiation',
      'Avoid entry where possible. Otherwise: permit, gas monitoring, rescue plan, trained operatives, ventilation and communications.',
    ],
    risks.concrete && [
      'Cement burns / COSHH',
      'COSHH assessment, gloves, long sleeves, washing facilities and eye wash. Handle correctly, with no skin contact.',
    ],
    [
      'Plant & people',
      'Exclusion zones, banksman, reversing alarms, competent operators, daily plant checks and safe refuelling.',
    ],
    ['Manual handling', 'Mechanical aids, team lifts, planned loads, task rotation and training.'],
    ['Slips/trips', 'Good housekeeping, tidy materials, walkways kept clear, mud and water managed.'],
  ]);
}

/**
 * The rows are in working order, from permits to clearing the site, so a new step must go where it
 * happens. Eight are fixed, and lifting and concrete add one each. Services and confined space add
 * none: scanning is a fixed step, and entry is covered by the hazards and checks.
 */
export function buildDrainageMethod(answers: Answers) {
  const risks = risksOf(answers);
  return thatApply<string>([
    'Confirm permits, the latest drawings and client constraints. Hold the pre-start briefing and sign on.',
    'Set up the exclusion zone, traffic management or pedestrian diversion, barriers and signage.',
    'Scan with CAT & Genny, mark services and confirm the permit to dig. Hand-dig trial holes where required.',
    `Excavate to formation at the required depth (${answers.depth}mm), with a safe profile and edge protection. Keep spoil back from the edge.`,
    'Lay bedding and pipework to line and level. Connect to the existing system per drawings and specification.',
    risks.lifting &&
      'Carry out lifting operations per the lift plan (competent team, exclusion zones, certified accessories).',
    risks.concrete &&
      'Place the concrete surround or base as specified. Protect against cement exposure and manage the washout.',
    'Complete checks and testing (line and level, compaction, watertightness where applicable).',
    'Backfill and compact in layers, reinstate, remove surplus and clean the area.',
    'Remove traffic management and barriers once safe. Upload completion photos and as-built notes to the vault.',
  ]);
}

/**
 * Three records are fixed and each of the four risks adds one, so the list has three to seven
 * entries. With unknown services and lifting it has five: permit, briefing, traffic, excavation
 * and lift plan.
 */
export function buildChecks(answers: Answers) {
  const risks = risksOf(answers);
  return thatApply<string>([
    risks.services && 'Permit to dig, CAT & Genny scan record, marked-up services drawing.',
    'Daily briefing record / sign-on sheet.',
    'TM daily inspection checklist / sign-off.',
    'Excavation inspection checklist (before entry, after change, daily).',
    risks.lifting && 'Lift plan + LOLER certs for lifting accessories.',
    risks.confined && 'Confined space permit + rescue plan + gas monitoring record.',
    risks.concrete && 'COSHH assessment for cement + washout plan.',
  ]);
}

/**
 * This and the next path must match what flattenFolders builds for those folders, as the vault is
 * searched by them to see whether drawings or contracts are present.
 */
export const drawingsFolder = '/2. Design & Drawings/Issued for Construction';
export const contractsFolder = '/1. Project Admin/Contracts';

/**
 * The common heading of the site suggestion and the pre-scan summary, kept in one place so that
 * both describe a site alike.
 */
const siteLines = ({ name, client, location }: DemoSite) => `Site: ${name}\nClient: ${client}\nLocation: ${location}`;

/**
 * The hazards come from the site's own list, not from the wizard's answers. The flag alters only
 * the last paragraph: a pointer to the drawings folder, or a tip to upload some.
 */
export const siteSuggestion = (site: DemoSite, hasDrawings: boolean) =>
  paragraphs(
    siteLines(site),
    `AI likely hazards:\n${dashed(...site.hazards)}`,
    `AI recommended controls:\n${dashed(
      'Permits to dig, with a review of utility drawings',
      'CAT & Genny scan, with trial holes where needed',
      'Segregation, barriers and pedestrian management',
      'TM sign-off and daily checks',
      'Competent supervision and briefings',
    )}`,
    hasDrawings
      ? `Detected IFC drawings in: ${drawingsFolder}\nConfirm the revision and match the method sequence to the drawing.`
      : 'Tip: Upload drawings to the vault for stronger AI suggestions.',
  );

/**
 * Only the first six names are listed; with eight uploads the last two are left out of the text.
 * The constraints and questions are the same for any files. Asking only for a name lets browser
 * files and plain objects both be passed.
 */
export const buildPrescanSummary = (site: DemoSite, uploads: readonly { name: string }[]) =>
  paragraphs(
    'AI Pre-Scan (Demo)',
    siteLines(site),
    `Files detected: ${uploads
      .slice(0, 6)
      .map(({ name }) => name)
      .join(', ')}`,
    `Likely constraints:\n${dashed(
      'Live highway interface and pedestrians',
      'Services risk: permits to dig and CAT & Genny needed',
      'TM coordination and signage',
    )}`,
    `AI questions to confirm:\n${dashed(
      'Excavation depth and support?',
      'Lifting and load control?',
      'Confined space entry?',
      'Concrete handling and COSHH?',
      'Emergency contacts and nearest A&E?',
    )}`,
  );

/**
 * The first two lines have a wording for either case, so the result is five lines whatever the
 * vault holds.
 */
export const keyRisks = (hasContracts: boolean, hasDrawings: boolean) => [
  hasContracts
    ? 'Contract files were found in the vault: responsibilities and communications must align with them.'
    : 'No contract files were found: upload the contract or specification files.',
  hasDrawings
    ? 'IFC drawings were found in the vault: set design management and revision control.'
    : 'No IFC drawings were found: upload drawings, with revision control.',
  'Define welfare, emergency arrangements, inductions, competence and supervision.',
  'Define site rules, the traffic management approach, interfaces and reporting.',
  'Define key risks: services, excavations, plant, public interface, lifting, and confined space if needed.',
];

/**
 * The patterns are tested against lower-cased text, so they must be in lower case themselves. They
 * must not carry the g flag, which makes a pattern remember its position between tests and miss
 * matches.
 */
type Advice = readonly [keywords: RegExp, ...lines: string[]];

/**
 * Every matching row adds all of its lines, in the order of the table and not of the words in the
 * text. The fallback lines are used only when no row matches, and are not mixed with others.
 */
function adviceOn(text: string, table: readonly Advice[], otherwise: string[]) {
  const lines = table.flatMap(([keywords, ...advice]) => (keywords.test(text.toLowerCase()) ? advice : []));
  return dashed(...(lines.length > 0 ? lines : otherwise));
}

/**
 * Keywords match inside longer words too: location contains cat, and treatment contains tm. Keep
 * that in mind when adding a short one.
 */
const assistantAdvice: readonly Advice[] = [
  [
    /services|cat|dig/,
    'Use permits to dig, utility drawings and CAT & Genny scans.',
    'Hand-dig trial holes at known crossings and near interfaces.',
    'Mark out services and supervise the excavation throughout.',
  ],
  [
    /tm|traffic|lights/,
    'Have the TM plan signed off, inspect it daily and keep safe pedestrian routes.',
    'Check phase timings and stakeholder interfaces (bus stops, schools).',
  ],
  [
    /iso|audit|chas/,
    'Store RAMS with versioning, approvals and audit logs in the ISO Vault.',
    'Keep evidence packs (competence records, plant LOLER/PUWER, incident logs).',
  ],
  [
    /addendum|change/,
    'Issue an addendum for any design or method change, and re-brief the team.',
    'Keep superseded documents in "Revisions", with the reason for the change and its date.',
  ],
];

/**
 * Asking "Which TM for services?" gives five lines: three on services, whose row stands first,
 * then two on traffic, although TM came first in the question.
 */
export const answerAI = (question: string) =>
  adviceOn(question, assistantAdvice, [
    'Upload drawings and specifications first, then generate the RAMS.',
    'Brontavel will ask for depth, TM, services, lifting, confined space, concrete and client rules.',
  ]);

/**
 * A name can match several rows: drawing-tm.pdf brings both the drawings line and the traffic
 * line.
 */
const fileAdvice: readonly Advice[] = [
  [/dr/, 'Detected drawings: check revisions and IFC status.'],
  [/utility|services/, 'Utilities present: include CAT & Genny, permits to dig, trial holes.'],
  [/tm|traffic/, 'Traffic docs: confirm TM category, phasing, and sign-off.'],
  [/spec|contract/, 'Contract/spec: include client constraints, reporting, emergency contacts.'],
];

/**
 * Joining the names into one text means that a row speaks once, however many files match it. The
 * space between them keeps letters of two names from forming a keyword: yard followed by road
 * would otherwise contain dr.
 */
export const runFakePrescan = (uploads: readonly { name: string }[]) =>
  adviceOn(uploads.map(({ name }) => name).join(' '), fileAdvice, [
    'General: confirm excavation depth, lifting, confined space, concrete handling, live highway interfaces.',
  ]);
