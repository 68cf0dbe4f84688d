/**
 * A browser never asks again for a script that has once failed to arrive, were it only preloaded: "Try again" would
 * do nothing until the page is loaded anew. So what a screen loads later comes by `fetch` first, which can be repeated,
 * and the import finds it in the cache. This takes the place of the bundler's own preloading,
 * but for styles, which the build writes into the pages.
 */
const helper = `
const arrived = new Map();

const get = async (file) => {
  const response = await fetch('/' + file);
  if (!response.ok) throw new TypeError(file + ' answered ' + response.status);
  await response.blob();
};

export const __vitePreload = async (load, files = []) => {
  for (const file of files) {
    if (!arrived.has(file)) arrived.set(file, get(file).catch((error) => (arrived.delete(file), Promise.reject(error))));
  }
  await Promise.all(files.map((file) => arrived.get(file)));
  return load();
};
`;

export const loadAgain = {
  name: 'load-again',
  enforce: 'pre',
  load: (id: string) => (id === '\0vite/preload-helper.js' ? helper : undefined),
} as const;
