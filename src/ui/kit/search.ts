import { html, render } from 'lit-html';

export interface SearchIndexEntry {
  label?: string;
  meta?: string;
  href?: string;
  onSelect?: (entry: SearchIndexEntry) => void;
}

declare global {
  interface Window {
    /** What the page's search box finds. The page may replace it at any time. */
    BV_SEARCH_INDEX?: SearchIndexEntry[];
  }
}

const mostRows = 8;

export function initGlobalSearch() {
  const box = document.querySelector('.bv-search');
  const input = box?.querySelector('input');
  const results = box?.querySelector<HTMLElement>('.bv-searchResults');
  if (!box || !input || !results) return;

  const close = () => results.classList.remove('open');
  const choose = (entry: SearchIndexEntry) => {
    close();
    if (entry.onSelect) entry.onSelect(entry);
    else if (entry.href) location.assign(entry.href);
  };
  const search = () => {
    const query = input.value.trim().toLowerCase();
    if (!query) return close();
    const found = (window.BV_SEARCH_INDEX ?? []).filter((entry) =>
      [entry.label, entry.meta].some((text) => text?.toLowerCase().includes(query)),
    );
    render(
      found.length > 0
        ? found.slice(0, mostRows).map((entry) => row(entry, choose))
        : html`<div class="row">
            <div>
              No results
              <div class="meta">Try a different search</div>
            </div>
          </div>`,
      results,
    );
    results.classList.add('open');
  };

  input.addEventListener('input', search);
  input.addEventListener('focus', search);
  document.addEventListener('click', ({ target }) => {
    if (!box.contains(target as Node)) close();
  });
}

const row = (entry: SearchIndexEntry, choose: (entry: SearchIndexEntry) => void) =>
  html`<button type="button" class="row" @click=${() => choose(entry)}>
    <span>
      <span class="label">${entry.label || 'Item'}</span>
      <span class="meta">${entry.meta}</span>
    </span>
    <span class="bv-pill">Open</span>
  </button>`;
