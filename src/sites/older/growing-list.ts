/** A list that is drawn as far as somebody has scrolled: thousands of rows at once would stall a phone. */

const rowsAtATime = 30;

export function growingList(box: HTMLElement, draw: () => void) {
  let shown = rowsAtATime;
  let all = 0;
  box.addEventListener('scroll', () => {
    const isNearEnd = box.scrollHeight - box.scrollTop - box.clientHeight < box.clientHeight;
    if (!isNearEnd || shown >= all) return;
    shown += rowsAtATime;
    draw();
  });
  return {
    /** The rows to draw now. */
    begun<T>(rows: readonly T[]): T[] {
      all = rows.length;
      return rows.slice(0, shown);
    },
    /** For other rows than before. */
    startAgain() {
      shown = rowsAtATime;
      box.scrollTop = 0;
    },
  };
}
