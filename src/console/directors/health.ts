/*
 * Runs the health checks one after another and shows each as OK or Fail with a line of detail.
 */
import { reasonOf } from '../../runtime/request.ts';
import { byId, write } from '../../ui/by-id.ts';
import { api, type DirectorMe, emailOf, loadedOnce } from './request.ts';

type Outcome = [passed: boolean, line: string];

/**
 * Each key is also an element id, and with "Line" added the id of its detail.
 */
const checks: Record<string, () => Promise<Outcome>> = {
  async backendCheck() {
    const { ok, git_sha } = await api<{ ok?: boolean; git_sha?: string }>('/api/health');
    return [ok === true, git_sha ? `git ${git_sha}` : ''];
  },
  async authCheck() {
    const email = emailOf(await api<DirectorMe>('/api/director/me'));
    return email ? [true, `Signed in as ${email}`] : [false, 'No user'];
  },
};

/**
 * Replaces the whole class, so a new run clears the old tone.
 */
function show(id: string, value: string, line: string, tone = '') {
  Object.assign(byId(id), { textContent: value, className: tone });
  write(`${id}Line`, line);
}

export const loadHealth = loadedOnce(async (isNewest) => {
  write('checksStatus', 'Running…');
  for (const id of Object.keys(checks)) show(id, '—', '—');
  for (const [id, check] of Object.entries(checks)) {
    // A thrown error counts as a failed check, so the next one still runs.
    const [passed, line] = await check().catch((error): Outcome => [false, reasonOf(error)]);
    if (!isNewest()) return;
    show(id, passed ? 'OK' : 'Fail', line, passed ? 'good' : 'bad');
  }
  write('checksStatus', `Last run: ${new Date().toLocaleString()}`);
});
