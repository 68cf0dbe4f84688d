import { expect, test } from 'vitest';
import { afterPassword, afterSecondStep } from './destination.ts';

const anybody = {
  email: 'ann@demo.example',
  role: 'site_manager',
  companyId: 'NORTHGATE',
  needsOnboarding: false,
  next: '',
};
const portal = '/subcontractor/subcontractor-dashboard';
const directorsPage = '/directors/companies?x=1';

test.each([
  ['home by role', {}, portal, portal],
  ['a role without a home screen', { role: 'surveyor' }, '/', '/'],
  ['the page that asked', { next: '/sites?x=1#y' }, '/sites?x=1#y', '/sites?x=1#y'],
  [
    'onboarding before all else',
    { role: 'operative', needsOnboarding: true, next: '/sites' },
    '/operative/operative-onboarding',
    '/operative/operative-onboarding',
  ],
  ['a directors’ page for somebody else', { next: directorsPage }, portal, '/'],
  ['a directors’ page behind a detour', { next: '/x/../directors/companies' }, portal, '/x/../directors/companies'],
  [
    'a directors’ page for a director',
    { role: 'director', email: 'Director@demo.example', next: directorsPage },
    directorsPage,
    directorsPage,
  ],
  ['a director who may not enter', { role: 'director' }, undefined, '/directors/director-dashboard'],
])('%s', (_, arrival, afterOneStep, afterTwoSteps) => {
  expect(afterPassword({ ...anybody, ...arrival })).toBe(afterOneStep);
  expect(afterSecondStep({ ...anybody, ...arrival })).toBe(afterTwoSteps);
});
