import type { TradeType } from '../../../src/rams/records.ts';

/** All that the stand-in knows about safety. The library offers it as talks, and every document is put together from it. */

export interface Topic {
  title: string;
  category: string;
  /** The first is the one that the library names. None where the topic concerns everybody. */
  trades: readonly TradeType[];
  /** Beginnings of the words, as a pattern, that find the topic in what somebody wrote. */
  words: string;
  introduction: string;
  hazards: readonly string[];
  controls: readonly string[];
  ppe: readonly string[];
  regulations: readonly string[];
  questions: readonly string[];
}

/** A machine that cuts stone throws dust, roars and shakes at once. */
const stoneCutting =
  'disc.?cutter|(petrol|floor|masonry|cut.?off) saw|saw.?cut|cut(ting)? [^.\\n]*(kerb|slab|paving|brick|stone)';

export const topics: readonly Topic[] = [
  {
    title: 'Work at height',
    category: 'Falls',
    trades: ['Steelwork', 'Scaffolding', 'Fit-out'],
    words: 'height|roof|step.?ladder|ladder|fall|harness|mewp|edge|shaft',
    introduction:
      'Falls kill more construction workers than anything else, and even a fall of two metres can kill. Do the job from the ground if you can; if not, stop the fall before it can start.',
    hazards: [
      'Falls from open edges and ladders',
      'Fragile roofs and roof lights',
      'Tools and materials falling on people',
    ],
    controls: [
      'Use guard rails or a platform before a harness',
      'Ladders only for short, light work, secured at the top',
      'Fence off the area below',
    ],
    ppe: ['Helmet with chin strap', 'Harness and lanyard where the plan asks for one'],
    regulations: ['Work at Height Regulations 2005'],
    questions: ['Where could somebody fall today?', 'How would we rescue somebody hanging in a harness?'],
  },
  {
    title: 'Scaffolds and towers',
    category: 'Falls',
    trades: ['Scaffolding'],
    words: 'scaffold|tower(?! block)',
    introduction: 'A scaffold is safe only as it was handed over. One tie or board taken out can bring it down.',
    hazards: ['Missing boards, ties or guard rails', 'Overloaded bays', 'Towers moved with people on them'],
    controls: [
      'Check the tag before climbing',
      'Only scaffolders alter a scaffold',
      'Inspect every seven days and after bad weather',
    ],
    ppe: ['Helmet with chin strap', 'Gloves'],
    regulations: ['Work at Height Regulations 2005'],
    questions: ['When was this scaffold last inspected?', 'Whom do you tell when a board is missing?'],
  },
  {
    title: 'Slips, trips and housekeeping',
    category: 'Falls',
    trades: [],
    words: 'slip|trip(?!le)|housekeeping|untidy|mud',
    introduction: 'The most common injury on site is also the easiest to prevent. Clear up as you go.',
    hazards: ['Trailing leads and offcuts on walkways', 'Mud, ice and poor light'],
    controls: ['Keep walkways clear and lit', 'Run leads overhead', 'Take waste to the skip as it is made'],
    ppe: ['Safety boots with a good tread'],
    regulations: ['Construction (Design and Management) Regulations 2015'],
    questions: ['What did you step over on the way here?'],
  },
  {
    title: 'Excavations',
    category: 'Ground',
    trades: ['Groundworks', 'Civils'],
    words: 'excavat|trench|dig(?!it)|drain|shoring',
    introduction:
      'A cubic metre of soil weighs more than a tonne, and no ground can be trusted to stand by itself. Nobody enters an excavation that is neither supported nor battered back.',
    hazards: ['Collapse of the sides', 'People or plant falling in', 'Water and bad air'],
    controls: [
      'Support or batter the sides before entry',
      'Keep spoil and plant back from the edge',
      'A competent person inspects before each shift',
    ],
    ppe: ['Helmet', 'Hi-vis clothing', 'Safety boots'],
    regulations: ['Construction (Design and Management) Regulations 2015'],
    questions: ['Who inspected the excavation today?', 'Where is the nearest way out?'],
  },
  {
    title: 'Buried services',
    category: 'Ground',
    trades: ['Utilities', 'Groundworks', 'Highways'],
    words: 'services|cable|duct(?!work)|gas main|utilit|underground',
    introduction:
      'Drawings show roughly where services were laid, not where they are. Treat every cable and pipe as live.',
    hazards: ['Burns from a struck cable', 'Gas escape and fire', 'Flooding from a water main'],
    controls: [
      'No digging without a permit',
      'Scan, mark and hand-dig trial holes',
      'No power tools within 500 mm of a service',
    ],
    ppe: ['Flame-retardant overalls', 'Eye protection'],
    regulations: ['Electricity at Work Regulations 1989', 'Construction (Design and Management) Regulations 2015'],
    questions: ['Which services cross our work?', 'What do you do after a strike?'],
  },
  {
    title: 'Confined spaces',
    category: 'Ground',
    trades: ['Civils', 'Utilities'],
    words: 'confined|manhole|chamber|sewer|tank|vessel|silo|culvert|oxygen',
    introduction: 'Bad air gives no warning, and many who die in a confined space went in to help somebody else.',
    hazards: ['Lack of oxygen', 'Poisonous or flammable gas', 'Sudden flooding'],
    controls: [
      'Do the work from outside if it can be done',
      'Enter only with a permit, a gas monitor and an attendant',
      'Have the rescue plan and its equipment ready first',
      'No spark or flame where anything that burns was kept, until it is cleaned and tested free of gas',
    ],
    ppe: ['Gas monitor', 'Rescue harness', 'Escape set'],
    regulations: ['Confined Spaces Regulations 1997'],
    questions: ['What do you do when the monitor sounds?'],
  },
  {
    title: 'Plant and people',
    category: 'Plant and traffic',
    trades: ['Groundworks', 'Demolition'],
    words: 'plant(?!ing| ?room)|excavator|dumper|revers|telehandler|banksman',
    introduction: 'If you cannot see the driver, the driver cannot see you.',
    hazards: ['Being struck by reversing or slewing plant', 'Plant overturning'],
    controls: [
      'Keep people and plant on separate routes',
      'Approach only after the driver has stopped and signalled',
      'Check plant daily and wear the seat belt',
    ],
    ppe: ['Hi-vis clothing', 'Helmet'],
    regulations: ['Provision and Use of Work Equipment Regulations 1998'],
    questions: ['Where are the blind spots of the machines here?'],
  },
  {
    title: 'Working beside live traffic',
    category: 'Plant and traffic',
    trades: ['Highways'],
    words: 'traffic|highway|road|carriageway|pedestrian|footway',
    introduction: 'Cones guide drivers; they do not stop them. The safety zone is for nobody and nothing.',
    hazards: ['Vehicles entering the works', 'Pedestrians forced into the road'],
    controls: [
      'Set out signs and barriers to the approved plan',
      'Keep the safety zone empty',
      'Check the layout at the start and end of each shift',
    ],
    ppe: ['Long-sleeved hi-vis clothing'],
    regulations: ['New Roads and Street Works Act 1991'],
    questions: ['Where would you go if a vehicle came through the cones?'],
  },
  {
    title: 'Lifting operations',
    category: 'Plant and traffic',
    trades: ['Steelwork', 'Mechanical'],
    words: 'crane|lift(?! shaft)|suspended(?! ceiling)|sling|hoist|overhead (power )?line',
    introduction: 'Every lift is planned, and nobody stands under a load.',
    hazards: ['Dropped or swinging loads', 'Overturning on soft ground', 'Contact with overhead lines'],
    controls: [
      'Work to the lift plan with one signaller',
      'Use only accessories with a current examination',
      'Keep an exclusion zone',
    ],
    ppe: ['Helmet', 'Gloves'],
    regulations: ['Lifting Operations and Lifting Equipment Regulations 1998'],
    questions: ['What does the load weigh, and how do we know?'],
  },
  {
    title: 'Electricity and isolation',
    category: 'Fire and energy',
    trades: ['Electrical', 'Mechanical'],
    words:
      'electri|isolat|re-?wir|wiring|switchgear|work(ing)? live|live work|volt|\\d+ ?k?v\\b|overhead (power )?line',
    introduction: 'A circuit is live until you have proved it dead yourself.',
    hazards: ['Shock and arc burns', 'A circuit switched back on by somebody else'],
    controls: [
      'Isolate, lock off and keep the key',
      'Prove the tester, the circuit, and the tester again',
      'Live work only if it cannot reasonably be done dead, with a written assessment and permit (Electricity at Work Regulations 1989, regulation 14)',
      'Keep people, plant and loads as far from overhead lines as the owner of the lines asks',
      'Use battery or 110 V tools',
    ],
    ppe: ['Insulated gloves', 'Eye protection'],
    regulations: ['Electricity at Work Regulations 1989'],
    questions: ['Who holds the key to this isolation?'],
  },
  {
    title: 'Hot work',
    category: 'Fire and energy',
    trades: ['Mechanical', 'Steelwork'],
    words:
      'hot work|weld|grind|torch|spark|oxy(?!gen)|acetylene|solder|bitumen|cut(ting)? [^.\\n]*(steel|metal|tank|vessel)',
    introduction: 'A spark can smoulder for an hour before it becomes a fire.',
    hazards: ['Fire from sparks and heat', 'Fume', 'Leaking gas cylinders'],
    controls: [
      'Get a hot work permit',
      'Clear or cover what can burn and keep an extinguisher at hand',
      'Keep a fire watch for at least an hour afterwards',
    ],
    ppe: ['Flame-retardant overalls', 'Visor', 'Gauntlets'],
    regulations: ['Regulatory Reform (Fire Safety) Order 2005'],
    questions: ['What is on the other side of that wall?'],
  },
  {
    title: 'Dust and silica',
    category: 'Health',
    trades: ['Fit-out', 'Demolition'],
    words: `dust|silica|cutting|concrete|cement|coshh|${stoneCutting}`,
    introduction: 'The dust that harms lungs is too fine to see, and the damage does not heal.',
    hazards: ['Silica from cutting concrete and stone', 'Wood dust', 'Burns from wet cement'],
    controls: [
      'Cut concrete and stone wet or with extraction on the tool',
      'Clean up with an M- or H-class vacuum, never a broom',
      'Wash cement off the skin at once',
    ],
    ppe: ['Face-fitted FFP3 mask against silica and wood dust', 'Waterproof gloves'],
    regulations: ['Control of Substances Hazardous to Health Regulations 2002'],
    questions: ['When was your mask face-fitted?'],
  },
  {
    title: 'Asbestos',
    category: 'Health',
    trades: ['Demolition'],
    words: 'asbestos|lagging|insulation board|artex|demoli|strip(ping)?.?out|refurb',
    introduction: 'Anything built before 2000 may hold asbestos. If in doubt, stop.',
    hazards: ['Fibres from boards, lagging, tiles and coatings'],
    controls: [
      'Read the survey before disturbing anything',
      'Only a licensed contractor removes lagging, insulation board or sprayed coating',
      'Stop, leave and report when you find a suspect material',
    ],
    ppe: ['The respirator that the asbestos plan names', 'Disposable overalls'],
    regulations: ['Control of Asbestos Regulations 2012'],
    questions: ['Have you seen the survey for this building?'],
  },
  {
    title: 'Noise and vibration',
    category: 'Health',
    trades: [],
    words: `noise|vibrat|breaker|breaking (out|up)|havs|drill|${stoneCutting}`,
    introduction: 'Lost hearing and numb fingers come slowly and stay for life.',
    hazards: ['Hearing loss', 'Hand-arm vibration syndrome'],
    controls: [
      'Choose the quietest tool with the least vibration',
      'Record trigger time and take turns',
      'Report tingling or ringing at once',
    ],
    ppe: ['Hearing protection', 'Warm gloves'],
    regulations: ['Control of Noise at Work Regulations 2005', 'Control of Vibration at Work Regulations 2005'],
    questions: ['How long may you use this tool in a day?'],
  },
  {
    title: 'Manual handling',
    category: 'Health',
    trades: [],
    words: 'manual handling|carry(ing)?\\b(?! out)|heavy|kerb',
    introduction: 'Let a machine take the weight wherever one can.',
    hazards: ['Back and shoulder injuries', 'Trapped fingers and toes'],
    controls: [
      'Have materials put down where they are needed',
      'Split the load or share it',
      'Keep the load close and do not twist',
    ],
    ppe: ['Gloves', 'Safety boots'],
    regulations: ['Manual Handling Operations Regulations 1992'],
    questions: ['What is the heaviest thing that we move today?'],
  },
];

/** Only from its beginning on does a word count: a "replacement" holds no cement. */
export const topicsNamedIn = (text: string) =>
  topics.filter(({ words, hazards }) => new RegExp(`\\b(${[words, ...hazards].join('|')})`, 'i').test(text));

const topicsOfTrade = (trade: string) => topics.filter(({ trades }) => trades.some((name) => name === trade));

/** What the text names and what the trade always meets; failing both, what concerns everybody. */
export function topicsFor(text: string, trade = ''): Topic[] {
  const found = [...new Set([...topicsNamedIn(text), ...topicsOfTrade(trade)])];
  return found.length > 0 ? found : topics.filter(({ trades }) => trades.length === 0);
}

/** "Mill Road" or "Crane Court" may lie beside a road or a crane, but says nothing of the work. */
const streetNames =
  /\b[A-Z][\w'’-]* (Road|Rd|Street|St|Lane|Avenue|Close|Court|Crescent|Drive|Grove|Hill|Place|Row|Square|Terrace|Way|Yard)\b/g;

/** What a document begins with when no word of the work is known. Without it, the usual advice would pass for all there is. */
export function warningFor(text: string, trade = '') {
  if (topicsNamedIn(text.replace(streetNames, '')).length > 0) return;
  const ofNone = topicsNamedIn(text).length > 0 ? 'the address' : 'every site';
  const concerned = topicsOfTrade(trade).length > 0 ? 'the trade' : ofNone;
  return `The rules know no hazard of this work. What follows concerns ${concerned}. List the hazards of this job before anybody starts.`;
}

type Listed = 'hazards' | 'controls' | 'ppe' | 'regulations' | 'questions';

export const allOf = (found: readonly Topic[], what: Listed) => [...new Set(found.flatMap((topic) => topic[what]))];

export const regulationsOf = (found: readonly Topic[]) => [
  'Health and Safety at Work etc. Act 1974',
  ...allOf(found, 'regulations'),
];
