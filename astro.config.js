// In JavaScript, which Node loads itself: the loader that Astro uses for a configuration in TypeScript is closed
// before the development server imports the backend.
import { getRequestListener } from '@hono/node-server';
import { defineConfig } from 'astro/config';
import { port, storeFile, workFolder } from './local/place.ts';
import { loadAgain } from './tools/load-again.ts';
import { oldestBrowsers } from './tools/merge-scripts.ts';
import { licences } from './tools/licences.ts';
import { quickStart, sharedChunks } from './tools/quick-start.ts';
import { simulatedWatchLoader } from './local/simulated-watch/page.ts';
import { pageFor } from './local/screens.ts';

// Some scripts name the local backend's address instead of asking the page for it.
process.env.PUBLIC_LOCAL_BACKEND ??= `http://127.0.0.1:${port}`;

export default defineConfig({
  outDir: `${workFolder}/dist`,
  cacheDir: `${workFolder}/cache`,
  // With its styles inside it, a page is laid out and painted while its scripts are still on their way.
  build: { format: 'file', inlineStylesheets: 'always' },
  trailingSlash: 'never',
  devToolbar: { enabled: false },
  server: { host: '127.0.0.1', port },
  vite: {
    cacheDir: `${workFolder}/vite`,
    envPrefix: 'PUBLIC_',
    plugins: [loadAgain],
    server: { strictPort: true },
    build: { target: oldestBrowsers },
    environments: { client: { build: { rolldownOptions: { output: { codeSplitting: { groups: sharedChunks } } } } } },
  },
  integrations: [
    quickStart(),
    licences(),
    {
      name: 'local-backend',
      hooks: {
        'astro:config:setup': ({ command, injectRoute, injectScript }) => {
          const entrypoint = './src/signing-in/DevelopmentLogin.astro';
          if (command === 'dev') injectRoute({ pattern: '/[role]-demo-login', entrypoint });
          if (command === 'dev') injectScript('head-inline', simulatedWatchLoader);
        },
        'astro:server:setup': async ({ server }) => {
          const { openBackend } = await import('./local/backend.ts');
          const backend = await openBackend({ file: storeFile });
          const answer = getRequestListener(backend.fetch);
          server.middlewares.use((request, response, next) => {
            if (backend.answers(request.method ?? 'GET', request.url ?? '')) return void answer(request, response);
            // As `local/screens.ts` does for the built pages.
            request.url = pageFor(request.url ?? '')
              .replace(/^\/index(?=$|\?)/, '/')
              .replace(/\/index(?=$|\?)/, '');
            next();
          });
          server.httpServer?.once('listening', () => backend.greet(`http://127.0.0.1:${port}`));
        },
      },
    },
  ],
});
