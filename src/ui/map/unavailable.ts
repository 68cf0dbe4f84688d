const failed = 'Map failed to load.';

/** For a button that needs the map of that box, and was pressed before it came or although it never will. */
export const reasonForNoMap = (box: HTMLElement) =>
  box.classList.contains('bv-skeleton') ? 'The map is still loading.' : failed;

/** Says in the map's place that there is none. */
export function markMapUnavailable(box: HTMLElement, text = failed) {
  const message = document.createElement('p');
  message.className = 'bv-meta bv-mapUnavailable';
  message.textContent = text;
  box.replaceChildren(message);
}
