import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { rolldown } from 'rolldown';
import { scriptsOf } from './built.ts';

/**
 * The bundler makes a file of every module that two screens share, so that a screen came to ask for a dozen of a few
 * hundred bytes each, six at a time. Here each page's script takes in its small files, less what it does not use.
 */

/** Phones on sites are old: an iPhone 8 or an Android phone that is no longer updated. */
export const oldestBrowsers = ['chrome105', 'safari16'];

/** From this size on a file is worth a request, because the next screen of its family finds it in the cache. */
const largeScript = 24_000;

/** Gives for each of a page's scripts the file that takes its place. */
export async function mergeScripts(entries: string[], folder: string, isShared: (file: string) => boolean) {
  const reach = (file: string) => [...everythingFrom(file, folder)];
  const reached = entries.flatMap(reach);
  const isOwnFile = (file: string) =>
    isShared(file) ||
    reached.indexOf(file) !== reached.lastIndexOf(file) ||
    (!entries.includes(file) && statSync(file).size > largeScript && !reach(file).some((one) => entries.includes(one)));
  // A module must exist once on a page, or its state would not: what such a file imports stays where it finds it.
  const apart = new Set(reached.filter(isOwnFile).flatMap(reach));

  const merged = entries.map(async (entry) => {
    const atStart = [entry, ...scriptsOf(entry, folder)].filter((file) => !apart.has(file));
    // For the same reason, what is loaded later and imports one of these is written anew.
    const parts = reach(entry).filter((file) => reach(file).some((needed) => atStart.includes(needed)));
    return [entry, atStart.length > 1 ? await merge(entry, parts) : entry] as const;
  });
  return new Map(await Promise.all(merged));
}

const known = new Map<string, string[]>();

/** The script and all that it imports, at its start or later. */
function everythingFrom(script: string, folder: string) {
  const found = new Set([script]);
  for (const file of found) {
    if (!known.has(file)) known.set(file, [...scriptsOf(file, folder), ...loadedLaterBy(file)]);
    for (const needed of known.get(file)!) found.add(needed);
  }
  return found;
}

const loadedLaterBy = (file: string) =>
  [...readFileSync(file, 'utf8').matchAll(/import\(["'`](\.[^"'`]+\.js)/g)].map(([, source = '']) =>
    join(dirname(file), source),
  );

async function merge(entry: string, parts: string[]) {
  const dir = dirname(entry);
  const isPart = (name: string) => parts.includes(join(dir, basename(name)));
  const fileName = ({ name }: { name: string }) => `${name.split('.')[0]}.[hash].js`;
  const bundle = await rolldown({
    input: entry,
    external: (source) => source.startsWith('.') && !isPart(source),
    makeAbsoluteExternalsRelative: false,
    preserveEntrySignatures: false,
    plugins: [{ name: 'preloads', transform: (code) => withoutPreloads(code, isPart) }],
    transform: { target: oldestBrowsers },
    logLevel: 'silent',
  });
  const { output } = await bundle.generate({ minify: true, entryFileNames: fileName, chunkFileNames: fileName });
  await bundle.close();
  for (const chunk of output) if (chunk.type === 'chunk') writeFileSync(join(dir, chunk.fileName), chunk.code);
  return join(dir, output[0].fileName);
}

/** Beside each `import()` the bundler lists the files to fetch with it, as places in a table at the top of the script. */
function withoutPreloads(code: string, isGone: (name: string) => boolean) {
  const table: string[] = JSON.parse(/m\.f=(\[.*?\])/.exec(code)?.[1] ?? '[]');
  return code.replace(/__vite__mapDeps\((\[[\d,]*\])\)/g, (_, places) =>
    JSON.stringify((JSON.parse(places) as number[]).map((place) => table[place]!).filter((name) => !isGone(name))),
  );
}
