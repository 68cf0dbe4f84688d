/** The occupations, the revision topics, and which topics matter most to whom. */

export const OCCUPATIONS: [value: string, label: string][] = [
  ['general', 'General Operative'],
  ['carpenter', 'Carpenter / Joiner'],
  ['electrician', 'Electrician'],
  ['plumber', 'Plumber'],
  ['bricklayer', 'Bricklayer'],
  ['scaffolder', 'Scaffolder'],
  ['plant', 'Plant Operator / Excavator'],
  ['highways', 'Highways Worker'],
  ['painter', 'Painter & Decorator'],
  ['demolition', 'Demolition Operative'],
  ['steelfixer', 'Steel Fixer'],
  ['labourer', 'Site Labourer'],
  ['plant', 'Plant Operator'],
  ['supervisor', 'Site Supervisor'],
  ['manager', 'Site Manager'],
];

export const occupationLabel = (occupation: string) =>
  OCCUPATIONS.find(([value]) => value === occupation)?.[1] ?? occupation;

export const TOPICS = {
  ppe: {
    title: 'Personal Protective Equipment',
    text: 'Essential PPE requirements, proper use, and maintenance standards.',
  },
  manual: { title: 'Manual Handling', text: 'Safe lifting techniques, risk assessment, and injury prevention.' },
  heights: { title: 'Working at Heights', text: 'Fall protection, scaffolding safety, and edge protection.' },
  electrical: { title: 'Electrical Safety', text: 'Hazard identification, safe practices, and emergency procedures.' },
  fire: { title: 'Fire Safety', text: 'Fire prevention, emergency exits, and extinguisher use.' },
  'first-aid': { title: 'First Aid', text: 'Basic first aid, emergency response, and accident reporting.' },
  hazards: { title: 'Hazard Awareness', text: 'Identifying risks, reporting procedures, and safety controls.' },
  coshh: { title: 'COSHH & Substances', text: 'Hazardous substances, control measures, and data sheets.' },
  traffic: {
    title: 'Traffic Management & Highways',
    text: 'Chapter 8, safe zones, motorways, streetworks, and NRSWA.',
  },
  rams: {
    title: 'RAMS - Risk Assessment Method Statement',
    text: 'Risk assessment + method statement, legal requirements, hierarchy of controls.',
  },
};

export type TopicKey = keyof typeof TOPICS;

const GENERAL_ORDER: TopicKey[] = [
  'ppe',
  'manual',
  'heights',
  'fire',
  'first-aid',
  'hazards',
  'coshh',
  'electrical',
  'traffic',
  'rams',
];

const TRADE_ORDERS = new Map<string, TopicKey[]>([
  [
    'electrician',
    ['electrical', 'ppe', 'heights', 'fire', 'first-aid', 'hazards', 'coshh', 'manual', 'traffic', 'rams'],
  ],
  [
    'scaffolder',
    ['heights', 'ppe', 'manual', 'hazards', 'first-aid', 'fire', 'coshh', 'electrical', 'traffic', 'rams'],
  ],
  ['carpenter', ['ppe', 'manual', 'coshh', 'heights', 'fire', 'first-aid', 'hazards', 'electrical', 'traffic', 'rams']],
  ['plumber', ['manual', 'ppe', 'coshh', 'electrical', 'heights', 'fire', 'first-aid', 'hazards', 'traffic', 'rams']],
  [
    'bricklayer',
    ['manual', 'ppe', 'heights', 'coshh', 'hazards', 'fire', 'first-aid', 'electrical', 'traffic', 'rams'],
  ],
  ['plant', ['ppe', 'hazards', 'manual', 'electrical', 'fire', 'first-aid', 'heights', 'coshh', 'traffic', 'rams']],
  ['highways', ['traffic', 'rams', 'ppe', 'hazards', 'manual', 'heights', 'fire', 'first-aid', 'electrical', 'coshh']],
]);

export const HIGH_PRIORITY_TOPICS = 3;
const MINUTES_FOR_A_TOPIC = 4.5;
const MINUTES_FOR_A_TRADE = 15;

export const topicsFor = (occupation: string) => TRADE_ORDERS.get(occupation) ?? GENERAL_ORDER;

export function revisionIntro(occupation: string) {
  const plural = occupation.charAt(0).toUpperCase() + occupation.slice(1) + (occupation.endsWith('s') ? '' : 's');
  return `Study these topics tailored for ${occupation === 'general' ? 'General Operatives' : plural}. Topics are ordered by relevance to your test.`;
}

export const calculateStudyTime = (occupation: string) =>
  GENERAL_ORDER.length * MINUTES_FOR_A_TOPIC + (TRADE_ORDERS.has(occupation) ? MINUTES_FOR_A_TRADE : 0);

export const percentStudied = (studied: string[]) =>
  (100 * GENERAL_ORDER.filter((key) => studied.includes(key)).length) / GENERAL_ORDER.length;

export function getAIRecommendation(occupation: string, studied: string[]) {
  const next = topicsFor(occupation).find((key) => !studied.includes(key));
  if (!next) return 'You have studied every topic. Take the test when you are ready.';
  return `${studied.length ? 'Go on' : 'Start'} with ${TOPICS[next].title}: it is the most relevant topic that you have not studied yet.`;
}
