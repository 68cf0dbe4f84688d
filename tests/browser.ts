import { execFileSync, spawnSync } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

/** Finds the browser for the screen tests. Run by itself, it installs one where there is none. */

const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];

const isProgram = (path: string) => {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
};

/** Undefined leaves the choice to Playwright's own browser. */
export function findBrowser(): string | undefined {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram);
}

function install() {
  const isDebianRoot = process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0;
  const run = (...command: [string, ...string[]]) => {
    const [program, ...words] = command;
    execFileSync(program, words, { stdio: 'inherit' });
  };
  console.log('Installing a browser for the screen tests');
  if (!isDebianRoot)
    return run(process.execPath, 'node_modules/playwright/cli.js', 'install', 'chromium-headless-shell');
  run('apt-get', 'update', '-qq');
  run('apt-get', 'install', '-y', '-qq', '--no-install-recommends', 'chromium-headless-shell', 'fonts-dejavu-core');
}

if (import.meta.main && !findBrowser()) install();
