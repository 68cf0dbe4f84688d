import { asText } from '../runtime/text.ts';
import { mayHaveArrived, once } from '../ui/unanswered.ts';
import type { SiteRecord } from './records.ts';
import { createSite, listSites } from './requests.ts';

/** A site whose answer was lost may stand all the same: it is looked for in the list before anybody is asked. */

type Entered = Pick<SiteRecord, 'company_id' | 'site_name' | 'address'>;

export const placeOf = ({ site_name, address }: Entered) => `${asText(site_name)}\n${asText(address)}`;

const question = 'This site was sent before and no answer came. It may have been created all the same. Send it again?';

/** By place: the sites that were known before it was first sent. */
const unanswered = new Map<string, Set<SiteRecord['id']>>();
/** A site that was found is in doubt no more, so another one like it goes under a new key. */
const timesFound = new Map<string, number>();

/** Throws `NotRepeated` when the user was asked and would not send it again. */
export async function createSiteOnce(entered: Entered, listed: readonly SiteRecord[]) {
  const place = placeOf(entered);
  const known = unanswered.get(place) ?? new Set(listed.map(({ id }) => id));
  const found = timesFound.get(place) ?? 0;

  async function lookFor() {
    const sites = await listSites(asText(entered.company_id)).catch(() => []);
    const standing = sites.find((site) => !known.has(site.id) && placeOf(site) === place);
    if (standing) timesFound.set(place, found + 1);
    return standing;
  }

  async function send() {
    const through = once({ about: entered.site_name || entered.address, key: [place, found], question });
    try {
      return await createSite(entered, { through });
    } catch (error) {
      if (!mayHaveArrived(error)) throw error;
      unanswered.set(place, known);
      return (await lookFor()) ?? Promise.reject(error);
    }
  }

  const site = (unanswered.has(place) && (await lookFor())) || (await send());
  unanswered.delete(place);
  return site;
}
