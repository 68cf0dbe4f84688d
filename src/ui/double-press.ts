/**
 * A row leaves its list, a step gives way to the next: the second half of a double press then finds another button
 * under the pointer, and would approve or send something that nobody has looked at. Or it finds the same button, and
 * an answer so quick that it is free again: what was sent would be sent twice. That half is dropped.
 */

const doublePressTime = 400;
/** Pixels that a finger strays between two taps. */
const stray = 16;

interface Press {
  control: Element | null;
  /** A list that is drawn anew may keep its buttons and give them other records. */
  meaning: string;
  event: MouseEvent;
}

export function guardAgainstDoublePress() {
  let first: Press | undefined;
  let isTouch = false;
  let madeBusy = false;
  const busyWatch = new MutationObserver(() => (madeBusy = true));

  // Not every phone counts quick taps, as a mouse does its clicks.
  const follows = ({ event: earlier }: Press, { detail, timeStamp, x, y }: MouseEvent) =>
    detail > 1 ||
    (isTouch && timeStamp - earlier.timeStamp < doublePressTime && Math.hypot(x - earlier.x, y - earlier.y) < stray);

  function judge(event: MouseEvent) {
    // The keyboard and scripts press without a pointer.
    if (event.detail === 0) return;
    const control = (event.target as Element).closest?.('button, a, summary');
    const meaning = (control?.closest('tr, li') ?? control)?.textContent ?? '';
    if (!first || !follows(first, event)) {
      first = { control, meaning, event };
      madeBusy = false;
      busyWatch.disconnect();
      if (control) busyWatch.observe(control, { attributeFilter: ['disabled', 'aria-busy'] });
    } else if (control && (madeBusy || control !== first.control || meaning !== first.meaning)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  }

  addEventListener('pointerdown', ({ pointerType }) => void (isTouch = pointerType === 'touch'), true);
  addEventListener('click', judge, true);
}
