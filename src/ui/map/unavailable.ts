/** Says in the map's place that there is none. */
export function markMapUnavailable(box: HTMLElement, text = 'Map failed to load.') {
  const message = document.createElement('p');
  message.className = 'bv-meta bv-mapUnavailable';
  message.textContent = text;
  box.replaceChildren(message);
}
