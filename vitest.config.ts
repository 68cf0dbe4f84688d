import { defineConfig } from 'vitest/config';

export default defineConfig({
  envPrefix: 'PUBLIC_',
  test: {
    include: ['src/**/*.test.ts', 'local/**/*.test.ts', 'tools/*.test.ts'],
    // Rules need no page. A test that does says so in its first line: // @vitest-environment jsdom
    environment: 'node',
    // As the screens' tests have it: in UTC no rule would ever meet summer time.
    env: { TZ: 'Europe/London' },
    // A machine that builds and tests several things at once is slow, not broken.
    testTimeout: 30_000,
    hookTimeout: 60_000,
  },
});
