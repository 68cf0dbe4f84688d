/** How the simulated device gets into the watch page. The local server adds it; no build contains it. */

export const simulatedWatchScript = '/simulated-watch.js';
export const simulatedWatchPage = '/operative/watch-connect?watch=simulated';

/** Does nothing at any other address. */
export const simulatedWatchLoader = `if (location.pathname + location.search === '${simulatedWatchPage}') document.write('<script src="${simulatedWatchScript}"><\\/script>');`;

export async function withSimulatedWatch(address: string, screen: Response) {
  if (!address.endsWith(simulatedWatchPage)) return screen;
  return new Response(
    (await screen.text()).replace('</head>', `<script src="${simulatedWatchScript}"></script></head>`),
    screen,
  );
}
