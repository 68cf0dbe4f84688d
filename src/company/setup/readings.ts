import { tell } from '../../ui/dialogs.ts';

/** Files are read while the owner goes on through the steps. The set-up waits for them, and no failure stays unseen. */
export function readings() {
  let running = Promise.resolve(true);
  return {
    /** The work gives false when nothing came of it. */
    start(work: Promise<boolean>) {
      const reading = work.finally(() => {
        if (running === reading) running = Promise.resolve(true);
      });
      running = reading;
    },
    /** False when the reading that was waited for has failed. */
    settled: () => running,
  };
}

/** Whoever is on another step does not see the line in which it stands. */
export async function tellIfUnseen(line: HTMLElement) {
  if (!line.checkVisibility()) await tell(line.textContent);
}
