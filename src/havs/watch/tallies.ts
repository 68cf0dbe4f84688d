import { changeStoredList, readStoredRecords } from '../../runtime/stored.ts';
import { todayLocalISODate } from '../../ui/dates.ts';
import { thresholdReachedBy } from './alerts.ts';

/**
 * How many points each wearer has come to, and of how many the wrist was told. A limit may be reached when the link has
 * just ended, the next wearer has the phone or the page is closed: the warning is due until the two meet again.
 */

export interface Account {
  wearer: string;
  day: string;
}

export interface Tally extends Account {
  points: number;
  told: number;
}

const key = 'bv_havsTallies';
/** While the device has no room for them; they last as long as the page. */
let unkept: Tally[] | undefined;

const isOf =
  ({ wearer, day }: Account) =>
  (tally: Tally) =>
    tally.wearer === wearer && tally.day === day;

const todays = () =>
  (unkept ?? (readStoredRecords<Tally>(key) as Tally[])).filter(({ day }) => day?.startsWith(todayLocalISODate()));

const tallyOf = (account: Account) => todays().find(isOf(account));

function keep(tally: Tally) {
  const tallies = [...todays().filter((other) => !isOf(tally)(other)), tally];
  unkept = changeStoredList(key, () => tallies) ? undefined : tallies;
}

export const pointsOf = (account: Account) => tallyOf(account)?.points ?? 0;

/** From here on every threshold is news. */
export const beginTally = ({ wearer, day }: Account) => keep({ wearer, day, points: 0, told: 0 });

/** There is work that the wearer was never warned of. Otherwise the first figure only says where the day stands. */
export function expectNews(account: Account) {
  if (!tallyOf(account)) beginTally(account);
}

/** Points may fall when a tool is corrected. The next link or day warns of what is then reached again. */
export function count({ wearer, day }: Account, points: number, isFirst = false) {
  const { told = points } = tallyOf({ wearer, day }) ?? {};
  keep({ wearer, day, points, told: isFirst ? Math.min(told, points) : told });
}

export function noteTold(account: Account, told: number) {
  const tally = tallyOf(account);
  if (tally) keep({ ...tally, told });
}

export const warningsDueTo = (name: string) =>
  todays().filter(
    ({ wearer, points, told }) =>
      wearer === name && points > told && thresholdReachedBy(points) !== thresholdReachedBy(told),
  );
