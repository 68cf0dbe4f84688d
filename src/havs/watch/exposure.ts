import type { Query } from '../../runtime/request.ts';
import { safeArray } from '../../runtime/text.ts';
import { byId } from '../../ui/by-id.ts';
import { localDay, todayLocalISODate } from '../../ui/dates.ts';
import { waitingEvents } from '../outbox.ts';
import { type DailyExposureRow, type DailyFigure, figureOf, type WearableEvent, wholeDay } from '../records.ts';
import { havsData } from '../requests.ts';
import { say, show } from '../words.ts';
import { alerts, Crossings, type Threshold, thresholdReachedBy } from './alerts.ts';
import { access, companyId, operativeEmail } from './fields.ts';
import type { Link } from './link.ts';
import { log } from './log-panel.ts';
import type { Messenger } from './messenger.ts';
import { keepUntold, takeUntold, type Warning } from './untold.ts';

const DAILY_POLL_MS = 20_000;

const isUnknown = () => byId('todayExposure').textContent === '—';

const wearer = () => operativeEmail().toLowerCase();

const isToday = (time: string) => localDay(new Date(time)) === todayLocalISODate();

/** An answer may come when the next wearer has the phone, or the next day has begun. An event may name nobody. */
const concernsToday = ({ operative_email, start_ts, end_ts = start_ts }: WearableEvent) =>
  (operative_email ?? wearer()).toLowerCase() === wearer() && isToday(end_ts);

const withoutWearer =
  'No operative email is set: the watch cannot warn you, and your work may not be logged as yours. Type your email below.';

/** The day's points as the backend counts them, and the warnings on the wrist: anew for each link, wearer and day. */
export class Exposure {
  #crossings = new Crossings();
  /** The day that the figures are of, by the phone's calendar and by the backend's. They need not turn together. */
  #day: { onPhone: string; atBackend?: string } = { onPhone: todayLocalISODate() };
  #dailyPollTimer: ReturnType<typeof setInterval> | undefined;
  /** What work over midnight has reached. It counts for the day before, so the new day's figure does not show it. */
  #reachedOvernight: Threshold | undefined;
  #request: Promise<void> | undefined;
  /** The day's work or its wearer has changed since the request went out, so its answer is wrong. */
  #isOvertaken = false;
  #warning: Promise<void> | undefined;
  readonly #link: Link;
  readonly #messenger: Messenger;

  constructor(link: Link, messenger: Messenger) {
    this.#link = link;
    this.#messenger = messenger;
  }

  startDailyPolling() {
    this.#showWhetherItCanWarn();
    if (!companyId() || !operativeEmail()) return this.#showFigure('—');
    this.#warnOfUntold();
    if (this.#dailyPollTimer) return;
    this.#dailyPollTimer = setInterval(() => void this.refreshDailyExposure(), DAILY_POLL_MS);
    void this.refreshDailyExposure();
  }

  stopDailyPolling() {
    clearInterval(this.#dailyPollTimer);
    this.#dailyPollTimer = undefined;
  }

  /** The session that the loss has ended may still cross a limit, so what was crossed before is not forgotten yet. */
  linkLost() {
    this.stopDailyPolling();
    this.#showFigure('—');
    show('wearerNotice', '');
  }

  /** For a new link or another wearer. Figures go on coming between links, and say nothing about the next. */
  beginAnew() {
    this.#reachedOvernight = undefined;
    this.#forgetFigures();
    this.#isOvertaken = true;
    if (waitingEvents().some(concernsToday)) this.#crossings.expectNews();
    this.#showWhetherItCanWarn();
    if (this.#dailyPollTimer) this.#warnOfUntold();
  }

  sessionClosed(event: WearableEvent) {
    if (concernsToday(event)) this.#crossings.expectNews();
  }

  /** Settles when a figure that was asked for has come, and the wrist knows what there is to know. */
  async settled() {
    await this.#request;
    await this.warned();
  }

  async warned() {
    await this.#warning;
  }

  #forgetFigures() {
    this.#crossings = new Crossings();
    this.#day = { onPhone: todayLocalISODate() };
    this.#showFigure('—');
  }

  #showFigure(text: string, points = 0) {
    const reached = thresholdReachedBy(points);
    const tone = reached && alerts[reached].tone;
    show('todayExposure', text, tone);
    const meter = byId<HTMLProgressElement>('exposureMeter');
    meter.value = points;
    meter.className = `bv-progress ${tone ?? 'good'}`;
    this.#showReached(reached);
  }

  /** A toast is gone in a moment, and the phone is in a pocket: the threshold that was reached stays on the screen. */
  #showReached(today?: Threshold) {
    const reached = this.#reachedOvernight === 'elv' ? 'elv' : (today ?? this.#reachedOvernight);
    show('exposureNotice', reached ? alerts[reached].message : '', reached && alerts[reached].tone);
  }

  #showWhetherItCanWarn() {
    show('wearerNotice', this.#link.isConnected && !operativeEmail() ? withoutWearer : '', 'warn');
  }

  /** The backend has accepted something about this event's session, and may have said what its day now comes to. */
  changed(event: WearableEvent, daily?: DailyFigure) {
    const concerns = concernsToday(event);
    if (concerns && event.state === 'OFF') this.#crossings.expectNews();
    if (concerns && daily && event.operative_email) {
      if (isToday(event.start_ts)) this.#take(daily);
      else this.#takeOvernight(daily);
    }
    this.#isOvertaken = true;
    void this.refreshDailyExposure();
    if (concerns && isUnknown()) this.#showFigure('Logged');
  }

  async refreshDailyExposure(): Promise<void> {
    const query = { company_id: companyId(), operative_email: operativeEmail() };
    if (!query.company_id || !query.operative_email) return this.#showFigure('—');
    return (this.#request ??= this.#askForDay(query));
  }

  async #askForDay(query: Query) {
    this.#isOvertaken = false;
    const asking = havsData<{ items?: unknown }>('/api/havs/daily', { query, patience: DAILY_POLL_MS }, access());
    const reply = await asking.catch(() => undefined);
    this.#request = undefined;
    if (this.#isOvertaken) return this.refreshDailyExposure();
    if (reply) this.#takeRows(safeArray<DailyExposureRow>(reply.items));
  }

  #turnDayIfOver(workDate?: string) {
    const { onPhone, atBackend } = this.#day;
    if (workDate && atBackend ? workDate !== atBackend : onPhone !== todayLocalISODate()) {
      this.#forgetFigures();
      this.#crossings.expectNews();
    }
    this.#day.atBackend = workDate ?? this.#day.atBackend;
  }

  #takeRows(rows: DailyExposureRow[]) {
    this.#turnDayIfOver(rows[0]?.work_date);
    if (rows.length > 0) return this.#take(wholeDay(rows));
    if (isUnknown()) this.#showFigure('0 pts');
    // No row is a figure too: without it, a first session that goes straight over the limit would raise nothing.
    this.#crossings.crossedBy(0);
  }

  #take(daily: DailyFigure) {
    const points = figureOf(daily.daily_points);
    if (points === undefined) return;
    const a8 = figureOf(daily.daily_a8_estimate);
    this.#showFigure(`${Math.round(points)} pts${a8 === undefined ? '' : ` (A(8) ${a8.toFixed(2)})`}`, points);
    this.#maybeWatchAlertFromDaily(points);
  }

  #takeOvernight(daily: DailyFigure) {
    const points = figureOf(daily.daily_points) ?? 0;
    const threshold = thresholdReachedBy(points);
    if (!threshold) return;
    this.#reachedOvernight = threshold;
    this.#showReached();
    this.#warn({ threshold, points });
  }

  #maybeWatchAlertFromDaily(points: number) {
    const threshold = this.#crossings.crossedBy(points);
    if (threshold) this.#warn({ threshold, points });
  }

  #warnOfUntold() {
    const warning = takeUntold(wearer());
    if (warning) this.#warn(warning);
  }

  #warn(warning: Warning) {
    this.#warning = this.#tellWrist(wearer(), warning);
  }

  async #tellWrist(name: string, warning: Warning) {
    if (this.#link.isConnected) {
      const { intensity, texts, message, line, tone } = alerts[warning.threshold];
      say(message, tone);
      log(`${line} (${Math.round(warning.points)} pts)`);
      await this.#messenger.alert(intensity, ...texts);
    }
    // The link may have ended meanwhile.
    if (!this.#link.isConnected) keepUntold(name, warning);
  }
}
