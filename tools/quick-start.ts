import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { AstroIntegration } from 'astro';
import { builtScreens, scriptsOf } from './built.ts';

/** On a weak signal a round trip costs more than ten kilobytes. So a page asks for few scripts, and for all at once. */

/** What nearly every screen loads travels as one file, which the next screen finds in the cache. */
export const sharedChunks = [
  {
    name: 'runtime',
    test: /src[\\/](runtime[\\/](?!hosted|user-document|progress)|ui[\\/](actions|busy|by-id|leave|message-boxes|message-line|new-id|new-tab|position|save-file|submit|timing)\.ts)|preload-helper/,
  },
  {
    name: 'drawing',
    test: /lit-html[\\/]lit-html\.js|src[\\/]ui[\\/](badge|clipboard|dates|dialogs|field-error|sending|tabs|toast)\.ts/,
  },
  {
    name: 'lists',
    test: /lit-html[\\/]((async-)?directive(-helpers)?|directives[\\/](repeat|ref|live))\.js|src[\\/]ui[\\/](table|menu|list-card|record-list|choices)\.ts/,
  },
  { name: 'signing', test: /src[\\/]ui[\\/](signature-pad|pictures)\.ts/ },
];

/** Below this size a script of one page alone costs less inside the page than as a request. */
const smallScript = 4000;

export const quickStart = (): AstroIntegration => ({
  name: 'quick-start',
  hooks: {
    'astro:build:done': ({ dir }) => {
      const folder = fileURLToPath(dir);
      for (const { file } of builtScreens(folder)) writeFileSync(file, withScriptsUpFront(file, folder));
    },
  },
});

function withScriptsUpFront(file: string, folder: string) {
  const modules = new Set([...scriptsOf(file, folder)].filter((script) => script.includes('_astro')));
  const page = readFileSync(file, 'utf8').replace(
    /<script type="module" src="(\/_astro\/[^"]+)"><\/script>/g,
    (tag, source) => {
      const code = readFileSync(join(folder, source), 'utf8');
      // What a script loads later is found from its own address, and may import the script again.
      if (code.length > smallScript || /import\(|import\.meta|export\s*\{|<\/script|<!--/.test(code)) return tag;
      modules.delete(join(folder, source));
      return `<script type="module">${code.replace(/((?:import|from)\s*["'])\.\//g, '$1/_astro/')}</script>`;
    },
  );
  const links = [...modules].map((script) => `<link rel="modulepreload" href="/_astro/${basename(script)}">`);
  return page.replace('</head>', () => `${links.join('')}</head>`);
}
