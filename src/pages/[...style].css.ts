import type { APIRoute } from 'astro';

/** Style sheets with an address of their own: `src/styles/addresses/ui-kit/ui.css` is served as `/ui-kit/ui.css`. */

const folder = '../styles/addresses/';
const sheets = import.meta.glob<string>('../styles/addresses/**/*.css', {
  query: '?inline',
  import: 'default',
  eager: true,
});

export const getStaticPaths = () =>
  Object.keys(sheets).map((file) => ({ params: { style: file.slice(folder.length, -'.css'.length) } }));

export const GET: APIRoute = ({ params }) =>
  new Response(sheets[`${folder}${params.style}.css`], { headers: { 'Content-Type': 'text/css' } });
