import { globSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** What a build has left in its folder. */

export const builtScreens = (folder: string) =>
  globSync('**/*.html', { cwd: folder }).map((name) => ({
    file: join(folder, name),
    address: `/${name.slice(0, -'.html'.length).replaceAll('\\', '/')}`.replace(/\/index$/, '/'),
  }));

/** The files of all scripts that a page or script loads at its start, however deep they lie. */
export function scriptsOf(file: string, folder: string, found = new Set<string>()): Set<string> {
  const text = readFileSync(file, 'utf8');
  const named = file.endsWith('.html')
    ? /(?:<script[^>]+src|<link rel="modulepreload" href)="(\/[^"]+)"/g
    : /(?:import|from)\s*["'](\.[^"']+\.js)["']/g;
  for (const [, source = ''] of text.matchAll(named)) {
    const script = join(source.startsWith('/') ? folder : dirname(file), source);
    if (found.has(script)) continue;
    found.add(script);
    scriptsOf(script, folder, found);
  }
  return found;
}
