import { html } from 'lit-html';

/** The address if it leads to a web page or file. Addresses from replies may hold a script instead. */
function webAddress(text: unknown): string | undefined {
  if (typeof text !== 'string' || !text.trim()) return undefined;
  try {
    const { href, protocol } = new URL(text, location.href);
    return protocol === 'https:' || protocol === 'http:' ? href : undefined;
  } catch {
    return undefined;
  }
}

const youTubeLink = /^https?:\/\/(?:(?:www\.|m\.)?youtube\.com\/watch\?v=|youtu\.be\/)([\w-]{6,})/;

/** YouTube's player without cookies for its links, the device's own for other addresses, and none for anything else. */
export function videoPlayer(link: unknown, title: string) {
  const address = webAddress(link);
  if (!address) return undefined;
  const id = youTubeLink.exec(address)?.[1];
  return id
    ? html`<iframe
        class="bv-video"
        title=${title}
        src="https://www.youtube-nocookie.com/embed/${id}"
        allowfullscreen
      ></iframe>`
    : html`<video class="bv-video" aria-label=${title} src=${address} controls playsinline preload="metadata"></video>`;
}
