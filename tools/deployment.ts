import { readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';
import { stillDemonstration } from './demonstration-settings.ts';

/** Builds the product into `dist`, with the settings of the environment. */

const missing = stillDemonstration(process.env, parseEnv(readFileSync('.env', 'utf8')));
if (missing.length > 0) {
  console.error(`Set these to the deployment's own values; .env says what each means:\n  ${missing.join('\n  ')}`);
  process.exit(1);
}
process.env.ASTRO_TELEMETRY_DISABLED = '1';
const { build } = await import('astro');
await build({ outDir: 'dist' });
