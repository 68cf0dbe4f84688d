import { readFileSync } from 'node:fs';
import type { Demo } from '../../area.ts';
import { users } from '../../people.ts';
import { members } from '../sites/visits.ts';
import { sitesOf } from '../sites/records.ts';
import { addTraining, cardImages } from './records.ts';

const courses: [body: string, qualification: string, cost: number][] = [
  ['CSCS', 'Skilled Worker', 36],
  ['CPCS', '360 excavator above 10 tonnes', 850],
  ['NPORS', 'Forward tipping dumper', 420],
  ['SMSTS', 'Site management safety', 495],
  ['SSSTS', 'Site supervision safety', 260],
  ['First Aid', 'First Aid at Work', 210],
  ['Asbestos Awareness', 'Category A', 45],
  ['Manual Handling', 'Safe lifting', 40],
  ['Fire Marshal', 'Fire safety on site', 95],
  ['IPAF', '3a, 3b', 190],
];

/** Two operatives hold everything, and one of those is about to run out. The others hold a few cards each. */
export function seedCards(demo: Demo) {
  const operatives = users(demo.store, demo.company).all({ role: 'operative' });
  const content = readFileSync(new URL('./sample-card.png', import.meta.url), 'base64');
  cardImages(demo).add({ name: 'sample-card.png', type: 'image/png', content });

  operatives.slice(0, 9).forEach(({ id, contact_name, email }, person) => {
    const holdsAll = person === 1 || person === 2;
    const site = sitesOf(demo).get(members(demo).first({ user_email: email })?.site_pk ?? 0);
    courses.forEach(([awarding_body, qualifications, training_cost], course) => {
      if (!holdsAll && course > 0 && (course + person) % 4 !== 1) return;
      const isDue = course === 5 && person !== 1;
      const hasRunOut = !holdsAll && (course + person) % 8 === 1;
      const days = isDue ? 12 : hasRunOut ? -40 : 60 + 37 * course + 11 * person;
      addTraining(demo, {
        operative_id: id,
        name: contact_name,
        awarding_body,
        qualifications,
        training_cost,
        cscs_number: String(4_100_000 + 7919 * person + 104 * course),
        plant_expiry: demo.inDays(days).slice(0, 10),
        doc_type: course < 3 ? 'card' : 'certificate',
        doc_front_path: course === 0 ? 'sample-card.png' : null,
        company_name: person > 6 ? 'Aire Valley Labour' : undefined,
        site_id: site?.site_id,
        site_name: site?.site_name,
      });
    });
  });
}
