import { render } from 'lit-html';
import { firstText } from '../runtime/text.ts';
import { options } from './choices.ts';

export interface ChoosableSite {
  id?: number | string;
  site_id?: string;
  code?: string;
  site_name?: string;
  name?: string;
}

interface Chooser<Site> {
  /** The first option, without a value: "All sites", "Select a site". */
  none?: string;
  /** Stays chosen even if the list lacks it: nothing is filed under another site in silence. */
  chosen?: unknown;
  /** The site's number and its name, unless the screen has others. */
  value?: (site: Site) => unknown;
  label?: (site: Site) => string;
}

/** Fills a `<select>` with sites. Options that the page was built with go at the first call. */
export function offerSites<Site extends ChoosableSite>(
  select: HTMLSelectElement,
  sites: readonly Site[],
  { none, chosen = select.value, value = ({ id }) => id, label = nameOf }: Chooser<Site> = {},
) {
  if (!select.dataset.offered) select.replaceChildren();
  select.dataset.offered = 'sites';
  const labels = toldApart(sites, label);
  const choices = sites.map((site, position) => ({ value: String(value(site) ?? ''), label: labels[position]! }));
  render(options(none === undefined ? choices : [{ value: '', label: none }, ...choices], chosen), select);
}

/** What the sites are called, with their numbers where two have one name. */
export function toldApart<Site extends ChoosableSite>(sites: readonly Site[], label: (site: Site) => string = nameOf) {
  const labels = sites.map(label);
  const isShared = (name: string) => name !== '' && labels.indexOf(name) !== labels.lastIndexOf(name);
  return labels.map((name, position) => {
    const { site_id, code, id } = sites[position]!;
    return isShared(name) ? `${name} (${firstText(site_id, code, id)})` : name;
  });
}

const nameOf = (site: ChoosableSite) => firstText(site.site_name, site.name, site.site_id, `Site ${site.id}`);
