/*
 * Adds up for each built page the compressed size of the script files it needs at its start and of
 * the script written into the page itself.
 */
import { readFileSync } from 'node:fs';
import { gzipSync } from 'node:zlib';
import { workFolder } from '../local/place.ts';
import { builtScreens, scriptsOf } from './built.ts';

/** Prints how many kilobytes of script each built screen loads at its start, compressed, largest first. */

const folder = `${workFolder}/dist`;

/**
 * Each text is compressed by itself, as files fetched one by one are.
 */
const compressed = (text: string) => gzipSync(text).length;
/**
 * A tag with `src` has no text between its ends and adds nothing here.
 */
const inline = (page: string) =>
  [...page.matchAll(/<script[^>]*>(.*?)<\/script>/gs)].map(([, text = '']) => text).join('');

const weights = builtScreens(folder).map(({ file, address }) => {
  const scripts = [...scriptsOf(file, folder)].map((script) => readFileSync(script, 'utf8'));
  const bytes = [...scripts, inline(readFileSync(file, 'utf8'))].reduce((sum, text) => sum + compressed(text), 0);
  return { address, bytes, files: scripts.length };
});
for (const { address, bytes, files } of weights.sort((one, other) => other.bytes - one.bytes)) {
  console.log(`${(bytes / 1024).toFixed(1).padStart(7)} KB ${String(files).padStart(3)} files  ${address}`);
}
