/** Astro's own command without its telemetry. A variable in front of an npm script would not work on Windows. */
process.env.ASTRO_TELEMETRY_DISABLED = '1';
await import(new URL('bin/astro.mjs', import.meta.resolve('astro/package.json')).href);

export {};
