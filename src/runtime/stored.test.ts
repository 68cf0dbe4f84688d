// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { changeStoredList, readStoredRecords } from './stored.ts';

afterEach(() => {
  // Gives back the real setItem, which the next test needs to store its list.
  vi.restoreAllMocks();
  localStorage.clear();
});

const addJob = () => changeStoredList('jobs', (jobs) => [...jobs, { id: 2 }]);

test('a list that cannot be read is set aside before a new one begins', () => {
  localStorage.setItem('jobs', '[{"id":1');
  expect(addJob()).toBe(true);
  // Compares values and not keys, because the key of the copy set aside contains the current time.
  expect(Object.values(localStorage).sort()).toEqual(['[{"id":1', '[{"id":2}]']);
});

test('a full device says so and keeps the list as it was', () => {
  localStorage.setItem('jobs', '[{"id":1}]');
  // Replaced only after the list is stored, since this version refuses every write.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  expect(addJob()).toBe(false);
  expect(readStoredRecords('jobs')).toEqual([{ id: 1 }]);
});
