import { expect, test } from 'vitest';
import { headerLabels } from './header.ts';

test.each([
  [
    { roles: ['Subcontractor'], company_id: 'A' },
    { role: 'management', company: 'A' },
  ],
  [{ roles: [], role: 'SITE_MANAGER' }, { role: 'site_manager' }],
  [{ roles: [], user: { roles: ['qs'], role: 'buyer' } }, { role: 'buyer' }],
  [{ user: { roles: ['qs'], role: 'buyer' } }, { role: 'qs' }],
  [{ company_key: ' KEY ', company: { name: 'Name' } }, { company: 'KEY' }],
  [{ user: { display_name: 'Ann' } }, { user: 'Ann', company: '', role: '' }],
])('labels of %j', (me, expected) => expect(headerLabels(me)).toMatchObject(expected));
