import { createHash } from 'node:crypto';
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
  const needs = entries.map((entry) => [entry, ...scriptsOf(entry, folder)]);
  const all = needs.flat();
  const isOwnFile = (file: string) =>
    isShared(file) ||
    all.indexOf(file) !== all.lastIndexOf(file) ||
    (!entries.includes(file) && statSync(file).size > largeScript);
  // A module must exist once on a page, or its state would not: what another file imports stays where that finds it.
  const apart = new Set([...all.filter(isOwnFile), ...loadedLater(all, folder)]);
  for (const file of apart) scriptsOf(file, folder, apart);

  const merged = needs.map(async (files) => {
    const parts = files.filter((file) => !apart.has(file));
    return [files[0]!, parts.length > 1 ? await merge(parts) : files[0]!] as const;
  });
  return new Map(await Promise.all(merged));
}

function loadedLater(atStart: string[], folder: string) {
  const later = new Set<string>();
  const reached = new Set(atStart);
  for (const file of reached) {
    for (const [, source = ''] of readFileSync(file, 'utf8').matchAll(/import\(["'`](\.[^"'`]+\.js)/g)) {
      const script = join(dirname(file), source);
      later.add(script);
      for (const needed of [script, ...scriptsOf(script, folder)]) reached.add(needed);
    }
  }
  return later;
}

/** The first part is the page's script. All lie in one folder. */
async function merge(parts: string[]) {
  const [entry = ''] = parts;
  const bundle = await rolldown({
    input: entry,
    external: (source) => source.startsWith('.') && !parts.includes(join(dirname(entry), source)),
    makeAbsoluteExternalsRelative: false,
    transform: { target: oldestBrowsers },
    logLevel: 'silent',
  });
  const { code } = (await bundle.generate({ minify: true })).output[0];
  await bundle.close();
  const hash = createHash('sha256').update(code).digest('base64url').slice(0, 8);
  const file = join(dirname(entry), `${basename(entry).split('.')[0]}.${hash}.js`);
  writeFileSync(file, code);
  return file;
}
