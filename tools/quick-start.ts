import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { AstroIntegration } from 'astro';
import { builtScreens, scriptsOf } from './built.ts';
import { mergeScripts } from './merge-scripts.ts';

/**
 * On a weak signal a round trip costs more than ten kilobytes. So a page asks for few scripts, and for all at once.
 * One `await` outside a function, in any screen, would keep the bundler from joining files: the linter refuses it.
 */

/** What nearly every screen loads travels as one file, which the next screen finds in the cache. */
export const sharedChunks = [
  {
    name: 'runtime',
    test: /src[\\/](runtime[\\/](?!hosted|user-document|progress)|ui[\\/](actions|busy|by-id|message-line|new-tab|position|save-file|submit|timing)\.ts)|preload-helper/,
  },
  {
    name: 'drawing',
    test: /lit-html[\\/]lit-html\.js|src[\\/]ui[\\/](badge|dates|dialogs|field-error|sending|toast)\.ts/,
  },
];

const isShared = (file: string) => sharedChunks.some(({ name }) => basename(file).startsWith(`${name}.`));

/** Below this size a script of one page alone costs less inside the page than as a request. */
const smallScript = 4000;

export const quickStart = (): AstroIntegration => ({
  name: 'quick-start',
  hooks: {
    'astro:build:done': async ({ dir }) => {
      const folder = fileURLToPath(dir);
      await Promise.all(builtScreens(folder).map(({ file }) => putScriptsUpFront(file, folder)));
    },
  },
});

const scriptTag = /<script type="module" src="(\/_astro\/[^"]+)"><\/script>/g;
const addressOf = (script: string) => `/_astro/${basename(script)}`;

async function putScriptsUpFront(file: string, folder: string) {
  const built = readFileSync(file, 'utf8');
  // Else the build would succeed, and every screen would be slow without a word.
  const [missed] = /<script[^>]*\ssrc=["']?\/_astro\/[^>]*>/.exec(built.replace(scriptTag, '')) ?? [];
  if (missed) throw new Error(`${file} has a script that ${scriptTag} does not match: ${missed}`);
  const entries = [...built.matchAll(scriptTag)].map(([, source = '']) => join(folder, source));
  const merged = await mergeScripts(entries, folder, isShared);
  const modules = new Set([...merged.values()].flatMap((script) => [script, ...scriptsOf(script, folder)]));
  const page = built.replace(scriptTag, (_, source) => {
    const script = merged.get(join(folder, source))!;
    const code = readFileSync(script, 'utf8');
    // What a script loads later is found from its own address, and may import the script again.
    if (code.length > smallScript || /import\(|import\.meta|export\s*\{|<\/script|<!--/.test(code)) {
      return `<script type="module" src="${addressOf(script)}"></script>`;
    }
    modules.delete(script);
    return `<script type="module">${code.replace(/((?:import|from)\s*["'])\.\//g, '$1/_astro/')}</script>`;
  });
  const links = [...modules].map((script) => `<link rel="modulepreload" href="${addressOf(script)}">`);
  writeFileSync(
    file,
    page.replace('</head>', () => `${links.join('')}</head>`),
  );
}
