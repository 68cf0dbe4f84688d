/** The ring fence's radius: as drawn with two clicks, and as set with a number field and its slider. */

const step = 25;
const largest = 20_000;

/** Metres between the two clicks, as the radius fields can hold them. */
export const drawnRadius = (metres: number) => Math.min(largest, Math.max(step, Math.round(metres / step) * step));

/** Keeps the two equal. A number beyond the slider's end stands, with the slider at its end. */
export function _linkRadiusNumberAndRange(numberId: string, rangeId: string, onChange?: () => void) {
  const number = document.getElementById(numberId) as HTMLInputElement | null;
  const range = document.getElementById(rangeId) as HTMLInputElement | null;
  if (!number || !range) return;
  const followNumber = () => {
    const radius = Number.parseInt(number.value, 10);
    if (!Number.isNaN(radius)) range.value = String(radius);
  };
  let earlier = number.value;
  range.addEventListener('pointerdown', () => (earlier = number.value));
  // The browser takes a touch away from the slider when it turns out to scroll the page.
  range.addEventListener('pointercancel', () => {
    if (number.value === earlier) return;
    number.value = earlier;
    number.dispatchEvent(new Event('input', { bubbles: true }));
  });
  for (const event of ['input', 'change']) {
    number.addEventListener(event, () => {
      followNumber();
      onChange?.();
    });
    range.addEventListener(event, () => {
      number.value = range.value;
      onChange?.();
    });
  }
  followNumber();
}
