import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { AstroIntegration } from 'astro';

/** The libraries ask that their notices go wherever their code goes: `/licences.txt` has them. */

/** Its pictures are drawn into the pages as they are built, so that no script brings them. */
const drawnIntoPages = 'node_modules/@iconify-json/lucide';

const packageFolder = /^.*node_modules\/(?:@[^/]+\/)?[^/]+/;

function noticeOf(folder: string) {
  const { name, version, license } = JSON.parse(readFileSync(`${folder}/package.json`, 'utf8'));
  const texts = readdirSync(folder).filter((file) => /^(licen[cs]e|notice|copying)/i.test(file));
  const heading = `${name} ${version} (${license})`;
  return [
    heading,
    '='.repeat(heading.length),
    ...texts.map((file) => readFileSync(`${folder}/${file}`, 'utf8').trim()),
  ];
}

export function licences(): AstroIntegration {
  const folders = new Set([drawnIntoPages]);
  return {
    name: 'licences',
    hooks: {
      'astro:config:setup': ({ updateConfig }) => {
        const noteLibrary = (_: string, id: string) => {
          const [folder] = packageFolder.exec(id.replaceAll('\\', '/').replace('\0', '')) ?? [];
          if (folder) folders.add(folder);
        };
        const applyToEnvironment = ({ name }: { name: string }) => name === 'client';
        updateConfig({ vite: { plugins: [{ name: 'licences', applyToEnvironment, transform: noteLibrary }] } });
      },
      'astro:build:done': ({ dir }) => {
        const notices = [...folders].sort().flatMap((folder) => [...noticeOf(folder), '']);
        writeFileSync(new URL('licences.txt', dir), notices.join('\n'));
      },
    },
  };
}
