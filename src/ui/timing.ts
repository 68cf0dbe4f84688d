export const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** Runs the work once the calls have paused for that long. */
export function debounce(work: () => void, ms: number) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return () => {
    clearTimeout(timer);
    timer = setTimeout(work, ms);
  };
}
