import { type Session, toolsOf, wearableSessions } from '../../local/areas/havs/records.ts';
import type { Reach } from '../../local/store.ts';
import { test as base } from '../fixtures.ts';

export const ann = 'operative@demo.example';
export const ben = 'ben.ashworth@demo.example';

/** Nobody has been exposed yet, and the browser's today is the backend's. */
export const test = base.extend<{ unexposed: void }>({
  timezoneId: Intl.DateTimeFormat().resolvedOptions().timeZone,
  unexposed: [
    async ({ demo }, use, info) => {
      // Playing frames takes its time on a busy machine.
      info.slow();
      for (const { id } of wearableSessions(demo).all()) wearableSessions(demo).remove(id);
      await use();
    },
    { auto: true },
  ],
});

export const toolNamed = (demo: Reach, name: string) => toolsOf(demo).first({ name })!;

/** A closed session of today. At 10 m/s², 18 seconds are one point. */
export function expose(demo: Reach, points: number, session: Partial<Session> = {}) {
  const sessions = wearableSessions(demo);
  const start = new Date().setHours(0, 0, sessions.all().length, 0);
  return sessions.add({
    operative_email: ann,
    device_identifier: 'S5-1',
    site_pk: 1,
    start_ts: new Date(start).toISOString(),
    end_ts: new Date(start + points * 18_000).toISOString(),
    duration_seconds: points * 18,
    status: 'closed',
    tool_id: 2,
    tool_source: 'manual',
    vibration_ms2: 10,
    needs_tool_confirm: false,
    ...session,
  });
}

export const withoutTool = { tool_id: null, tool_source: null, vibration_ms2: null, needs_tool_confirm: true };
