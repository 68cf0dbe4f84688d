import { newestWins, type Query } from '../../runtime/request.ts';
import { asText, safeArray } from '../../runtime/text.ts';
import type { ToolProfile } from '../records.ts';
import { havsData } from '../requests.ts';
import { access, companyId, siteReference } from './fields.ts';
import { normalised, TOOL_LIST } from './tool-rules.ts';

const isKey = (reference: unknown) => /^\d+$/.test(asText(reference));

/** Undefined when the backend did not answer, or refused. */
async function askForTools(path: string, query: Query) {
  const asking = havsData<{ tools?: unknown; site_pk?: unknown }>(path, { query }, access());
  const reply = await asking.catch(() => undefined);
  return reply
    ? { tools: safeArray<ToolProfile>(reply.tools).filter(Boolean), sitePk: asText(reply.site_pk) }
    : undefined;
}

/** Encoding leaves "." and ".." as they are, and in a path they would lead elsewhere. */
const askForAllowed = (site: string, company_id: string) =>
  /^\.{0,2}$/.test(site)
    ? undefined
    : askForTools(`/api/sites/${encodeURIComponent(site)}/allowed-tools`, { company_id });

/** The company's tools, and those of them that the site allows. */
export class Catalogue {
  tools: ToolProfile[] = [];
  allowed: ToolProfile[] = [];
  #site = '';
  readonly #startRefresh = newestWins();

  get choices() {
    return [this.allowed, this.tools].find((list) => list.length > 0) ?? TOOL_LIST;
  }

  get knowsAllowedCategories() {
    return this.allowed.some(({ category }) => normalised(category));
  }

  /** Never fails: without an answer the catalogue stays, and what it marks as assigned counts as allowed. */
  async refreshToolCatalogAndAllowed() {
    const [company_id, site] = [companyId(), siteReference()];
    if (!company_id) return;
    const isNewest = this.#startRefresh();
    if (site !== this.#site) this.allowed = [];
    this.#site = site;

    const catalogue = await askForTools('/api/havs/tools', { company_id, site_pk: isKey(site) ? site : undefined });
    if (!isNewest()) return;
    this.tools = catalogue?.tools ?? this.tools;
    if (!site) return;

    const allowed = await askForAllowed(site, company_id);
    if (!isNewest()) return;
    this.allowed = allowed?.tools ?? this.tools.filter(({ assigned }) => assigned === true);
    if (isKey(site) || !isKey(allowed?.sitePk)) return;

    const ofSite = await askForTools('/api/havs/tools', { company_id, site_pk: allowed?.sitePk });
    if (isNewest() && ofSite?.tools.length) this.tools = ofSite.tools;
  }
}
