import { newestWins, type Query } from '../../runtime/request.ts';
import { asText, safeArray } from '../../runtime/text.ts';
import type { ToolProfile } from '../records.ts';
import { havsData } from '../requests.ts';
import { access, companyId, siteReference } from './fields.ts';
import { isBuiltIn, normalised, sameToolIn, TOOL_LIST } from './tool-rules.ts';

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

/** The company's tools, and those of them that the site allows. Fires "change" when there are others. */
export class Catalogue extends EventTarget {
  tools: ToolProfile[] = [];
  allowed: ToolProfile[] = [];
  /** The backend has said which tools the company has, if any. */
  isKnown = false;
  #company = '';
  #site = '';
  readonly #startRefresh = newestWins();

  get choices() {
    return [this.allowed, this.tools].find((list) => list.length > 0) ?? TOOL_LIST;
  }

  get hasTools() {
    return this.tools.length + this.allowed.length > 0;
  }

  get knowsAllowedCategories() {
    return this.allowed.some(({ category }) => normalised(category));
  }

  /** The tool as this company numbers it. Until its tools are known, a built-in number may be that of any of them. */
  numbered(tool: ToolProfile): ToolProfile | undefined {
    if (this.hasTools) return sameToolIn([...this.tools, ...this.allowed], tool);
    if (isBuiltIn(tool)) return this.isKnown ? sameToolIn(TOOL_LIST, tool) : undefined;
    return tool;
  }

  /** Never fails: without an answer the catalogue stays, and what it marks as assigned counts as allowed. */
  async refreshToolCatalogAndAllowed() {
    const [company_id, site] = [companyId(), siteReference()];
    const isNewest = this.#startRefresh();
    if (company_id !== this.#company) this.#forget();
    if (site !== this.#site) this.allowed = [];
    [this.#company, this.#site] = [company_id, site];
    if (!company_id) return;

    const catalogue = await askForTools('/api/havs/tools', { company_id, site_pk: isKey(site) ? site : undefined });
    if (!isNewest()) return;
    if (catalogue) [this.tools, this.isKnown] = [catalogue.tools, true];
    this.#tellOfChange();
    if (!site) return;

    const allowed = await askForAllowed(site, company_id);
    if (!isNewest()) return;
    this.allowed = allowed?.tools ?? this.tools.filter(({ assigned }) => assigned === true);
    this.#tellOfChange();
    if (isKey(site) || !isKey(allowed?.sitePk)) return;

    const ofSite = await askForTools('/api/havs/tools', { company_id, site_pk: allowed?.sitePk });
    if (!isNewest() || !ofSite?.tools.length) return;
    this.tools = ofSite.tools;
    this.#tellOfChange();
  }

  #forget() {
    this.tools = this.allowed = [];
    this.isKnown = false;
  }

  #tellOfChange() {
    this.dispatchEvent(new Event('change'));
  }
}
