import { expect, test } from 'vitest';
import { usersOnRecord } from '../../people.ts';
import { openStore } from '../../store.ts';
import { addTraining, trainingRecords, withHolders } from './records.ts';

test('a card that has only a name says nothing of the next person of that name', () => {
  const reach = { store: openStore(), company: 'ACME' };
  const people = usersOnRecord(reach.store, reach.company);
  const join = (visitor = false) =>
    people.add({ company_id: 'ACME', uid: '', email: '', role: 'operative', contact_name: 'Jo Marsh', visitor }).id;
  const holder = () => withHolders(reach, trainingRecords(reach).all())[0]?.operative_id;

  addTraining(reach, { name: 'jo  marsh ' });
  const jo = join();
  join(true);
  expect(holder()).toBe(jo);
  people.change(jo, { disabled: true });
  const next = join();
  expect(holder()).not.toBe(next);
});
