import { globSync, readFileSync } from 'node:fs';
import { dirname, join, normalize } from 'node:path';
import { gzipSync } from 'node:zlib';
import { workFolder } from '../local/place.ts';

/** Prints how many kilobytes of script each built screen loads at its start, compressed, largest first. */

const folder = `${workFolder}/dist`;

function scriptsOf(file: string, found = new Set<string>()): Set<string> {
  const text = readFileSync(file, 'utf8');
  const named = file.endsWith('.html')
    ? [...text.matchAll(/<script[^>]+src="([^"]+)"/g)].map(([, source = '']) => join(folder, source))
    : [...text.matchAll(/(?:import|from)\s*["'](\.[^"']+)["']/g)].map(([, source = '']) =>
        normalize(join(dirname(file), source)),
      );
  for (const script of named.filter((name) => !found.has(name))) {
    found.add(script);
    scriptsOf(script, found);
  }
  return found;
}

const compressed = (text: string) => gzipSync(text).length;
const inline = (page: string) =>
  [...page.matchAll(/<script[^>]*>([^<]+)<\/script>/g)].map(([, text = '']) => text).join('');

const weights = globSync(`${folder}/**/*.html`).map((file) => {
  const scripts = [...scriptsOf(file)].reduce((sum, script) => sum + compressed(readFileSync(script, 'utf8')), 0);
  return {
    screen: file.slice(folder.length, -'.html'.length),
    bytes: scripts + compressed(inline(readFileSync(file, 'utf8'))),
  };
});
for (const { screen, bytes } of weights.sort((one, other) => other.bytes - one.bytes)) {
  console.log(`${(bytes / 1024).toFixed(1).padStart(7)} KB  ${screen}`);
}
