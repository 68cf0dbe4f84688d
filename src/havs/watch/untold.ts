import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';
import { todayLocalISODate } from '../../ui/dates.ts';
import type { Threshold } from './alerts.ts';

/**
 * A limit may be reached just as the link ends, when nobody can be warned. The warning then waits for the next link,
 * on the device too: a phone may have closed the page by then.
 */

export interface Warning {
  threshold: Threshold;
  points: number;
}

interface Untold extends Warning {
  wearer: string;
  day: string;
}

const key = 'bv_untoldHavsWarnings';
/** What the device had no room for; it lasts as long as the page. */
let inMemory: Untold[] = [];

const isFor =
  (wearer: string) =>
  ({ wearer: name, day }: Partial<Untold>) =>
    name === wearer && day === todayLocalISODate();

const isOfToday = ({ day }: Untold) => day === todayLocalISODate();

/** Of several for one wearer, the latest says it all. */
export function keepUntold(wearer: string, warning: Warning) {
  const untold = { ...warning, wearer, day: todayLocalISODate() };
  const withIt = (list: Untold[]) => [...list.filter((other) => isOfToday(other) && !isFor(wearer)(other)), untold];
  if (!changeStoredList(key, withIt)) inMemory = withIt(inMemory);
}

export function takeUntold(wearer: string): Warning | undefined {
  const warning = [...inMemory, ...(readStoredRecords<Untold>(key) as Untold[])].find(isFor(wearer));
  if (!warning) return undefined;
  const withoutIt = (list: Untold[]) => list.filter((other) => !isFor(wearer)(other));
  inMemory = withoutIt(inMemory);
  changeStoredList(key, withoutIt);
  return warning;
}
