import { fileURLToPath } from 'node:url';
import { area, forAnyone } from '../../area.ts';
import { simulatedWatchScript } from '../../simulated-watch/page.ts';

async function bundle() {
  const { rolldown } = await import('rolldown');
  const build = await rolldown({ input: fileURLToPath(new URL('../../simulated-watch/install.ts', import.meta.url)) });
  const { output } = await build.generate({ format: 'iife' });
  await build.close();
  return output[0].code;
}

let script: Promise<string> | undefined;

export default area({
  routes: {
    [`GET ${simulatedWatchScript}`]: forAnyone(
      async () =>
        new Response(await (script ??= bundle()), { headers: { 'Content-Type': 'text/javascript; charset=utf-8' } }),
    ),
  },
});
