import type { Tone } from '../ui/badge.ts';
import type { DriveSyncStatus } from './records.ts';
import { isDenied, syncStatusOf } from './requests.ts';

export type CloudState = 'asking' | 'synced' | 'missing' | 'local' | 'denied' | 'error';
export type CloudWords = Record<CloudState, readonly [text: string, tone: Tone]>;

function cloudStateOf({ gcs_enabled, gcs_exists }: DriveSyncStatus): CloudState {
  if (!gcs_enabled) return 'local';
  if (typeof gcs_exists !== 'boolean') return 'error';
  return gcs_exists ? 'synced' : 'missing';
}

/**
 * Asks for each file of a listing once, when its row is drawn, and for one at a time: the browser's other
 * connections stay free for whatever the user presses. A listing that has been left asks no further.
 */
export function cloudPills<Pill>(pillOf: (state: CloudState) => Pill, isStillShown: () => boolean) {
  const asked = new Map<string, Promise<Pill>>();
  let last = Promise.resolve<CloudState>('asking');

  const ask = async (path: string): Promise<CloudState> =>
    isStillShown()
      ? syncStatusOf(path).then(cloudStateOf, (error) => (isDenied(error) ? 'denied' : 'error'))
      : 'asking';

  return function cloudPill(path: string) {
    const pill = asked.get(path) ?? (last = last.then(() => ask(path))).then(pillOf);
    asked.set(path, pill);
    return pill;
  };
}
