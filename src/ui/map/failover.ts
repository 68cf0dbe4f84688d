/** Moves a map on to its next source of tiles when the present one brings none. */

const toleratedErrors = 4;

export interface FailoverRules {
  /** How many sources there are, in the order in which they are tried. */
  count: number;
  /** A source that has shown a tile is kept, whatever fails afterwards. */
  trustsLoaded: boolean;
  /** Milliseconds without a single tile after which a silent source is left. */
  stallAfter?: number;
}

export interface TileReports {
  loaded(): void;
  failed(): void;
}

/** There is no way back, and the last source stays. */
export function withFailover(
  { count, trustsLoaded, stallAfter }: FailoverRules,
  mount: (index: number, reports: TileReports) => void,
) {
  const start = (index: number) => {
    let errors = 0;
    let hasLoaded = false;
    let isLeft = index === count - 1;
    const moveOn = () => {
      if (isLeft) return;
      isLeft = true;
      clearTimeout(stall);
      start(index + 1);
    };
    const stall = stallAfter && !isLeft ? setTimeout(moveOn, stallAfter) : undefined;
    mount(index, {
      loaded() {
        hasLoaded = true;
        clearTimeout(stall);
      },
      failed() {
        if (trustsLoaded && hasLoaded) return;
        errors += 1;
        if (errors === toleratedErrors) moveOn();
      },
    });
  };
  start(0);
}
