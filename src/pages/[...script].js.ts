import { globSync } from 'node:fs';
import type { APIRoute } from 'astro';
import { rolldown } from 'rolldown';

/** Scripts with an address of their own: `src/fixed-scripts/js/runtime-config.ts` is served as `/js/runtime-config.js`. */

const folder = 'src/fixed-scripts';

/** A browser installs a worker anew, and with it the pages that the worker keeps, only when its script has changed. */
const buildNote = `// Built ${new Date().toISOString()}\n`;

/** Each by its name: else one that is not set would bring a copy of all the others with it. */
const settings = {
  'import.meta.env': '{}',
  ...Object.fromEntries(
    Object.entries(import.meta.env)
      .filter(([name]) => /^(PUBLIC_|DEV$)/.test(name))
      .map(([name, value]) => [`import.meta.env.${name}`, JSON.stringify(value)]),
  ),
};

export const getStaticPaths = () =>
  globSync(`${folder}/**/*.ts`)
    .filter((file) => !file.endsWith('.test.ts'))
    .map((file) => ({ params: { script: file.slice(folder.length + 1, -'.ts'.length).replaceAll('\\', '/') } }));

export const GET: APIRoute = async ({ params }) => {
  const bundle = await rolldown({
    input: `${folder}/${params.script}.ts`,
    transform: { define: settings },
  });
  const { output } = await bundle.generate({ format: 'iife', minify: true });
  await bundle.close();
  return new Response(output[0].code + buildNote, { headers: { 'Content-Type': 'text/javascript' } });
};
