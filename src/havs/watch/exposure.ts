import { safeArray } from '../../runtime/text.ts';
import { byId } from '../../ui/by-id.ts';
import { localDay, todayLocalISODate } from '../../ui/dates.ts';
import { waitingEvents } from '../outbox.ts';
import { type DailyExposureRow, type DailyFigure, figureOf, type WearableEvent, wholeDay } from '../records.ts';
import { havsData } from '../requests.ts';
import { say, show } from '../words.ts';
import { alerts, Crossings, thresholdReachedBy } from './alerts.ts';
import { access, companyId, operativeEmail } from './fields.ts';
import type { Link } from './link.ts';
import { log } from './log-panel.ts';
import type { Messenger } from './messenger.ts';

const DAILY_POLL_MS = 20_000;

const isUnknown = () => byId('todayExposure').textContent === '—';

/** An answer may come when the next wearer has the phone, or the next day has begun. An event may name nobody. */
const countsToday = ({ operative_email, start_ts }: WearableEvent) =>
  (operative_email ?? operativeEmail()).toLowerCase() === operativeEmail().toLowerCase() &&
  localDay(new Date(start_ts)) === todayLocalISODate();

const withoutWearer =
  'No operative email is set: the watch cannot warn you, and your work may not be logged as yours. Type your email below.';

/** A toast is gone in a moment, and the phone is in a pocket: the threshold that was reached stays on the screen. */
function showFigure(text: string, points = 0) {
  const reached = thresholdReachedBy(points);
  const alert = reached && alerts[reached];
  show('todayExposure', text, alert?.tone);
  show('exposureNotice', alert?.message ?? '', alert?.tone);
  const meter = byId<HTMLProgressElement>('exposureMeter');
  meter.value = points;
  meter.className = `bv-progress ${alert?.tone ?? 'good'}`;
}

/** The day's points as the backend counts them, and the warnings on the wrist: anew for each link, wearer and day. */
export class Exposure {
  #crossings = new Crossings();
  /** The day that the figures are of, by the phone's calendar and by the backend's. They need not turn together. */
  #day: { onPhone: string; atBackend?: string } = { onPhone: todayLocalISODate() };
  #dailyPollTimer: ReturnType<typeof setInterval> | undefined;
  /** "Overtaken": the day's work or its wearer has changed since the request went out, so its answer is wrong. */
  #request: 'none' | 'outstanding' | 'overtaken' = 'none';
  readonly #link: Link;
  readonly #messenger: Messenger;

  constructor(link: Link, messenger: Messenger) {
    this.#link = link;
    this.#messenger = messenger;
  }

  startDailyPolling() {
    this.#showWhetherItCanWarn();
    if (!companyId() || !operativeEmail()) return showFigure('—');
    if (this.#dailyPollTimer) return;
    this.#dailyPollTimer = setInterval(() => void this.refreshDailyExposure(), DAILY_POLL_MS);
    void this.refreshDailyExposure();
  }

  stopDailyPolling() {
    clearInterval(this.#dailyPollTimer);
    this.#dailyPollTimer = undefined;
  }

  linkLost() {
    this.stopDailyPolling();
    this.#forgetFigures();
    show('wearerNotice', '');
  }

  /** For a new link or another wearer. Figures go on coming between links, and say nothing about the next. */
  beginAnew() {
    this.#forgetFigures();
    this.#overtakeRequest();
    if (waitingEvents().some(countsToday)) this.#crossings.expectNews();
    this.#showWhetherItCanWarn();
  }

  sessionClosed() {
    this.#crossings.expectNews();
  }

  #forgetFigures() {
    this.#crossings = new Crossings();
    this.#day = { onPhone: todayLocalISODate() };
    showFigure('—');
  }

  #showWhetherItCanWarn() {
    show('wearerNotice', this.#link.isConnected && !operativeEmail() ? withoutWearer : '', 'warn');
  }

  #overtakeRequest() {
    if (this.#request === 'outstanding') this.#request = 'overtaken';
  }

  /** The backend has accepted something about this event's session, and may have said what its day now comes to. */
  changed(event: WearableEvent, daily?: DailyFigure) {
    const counts = countsToday(event);
    if (counts && daily && event.operative_email) this.#take(daily);
    this.#overtakeRequest();
    void this.refreshDailyExposure();
    if (counts && isUnknown()) showFigure('Logged');
  }

  async refreshDailyExposure(): Promise<void> {
    const query = { company_id: companyId(), operative_email: operativeEmail() };
    if (!query.company_id || !query.operative_email) return showFigure('—');
    if (this.#request !== 'none') return;
    this.#request = 'outstanding';
    const asking = havsData<{ items?: unknown }>('/api/havs/daily', { query, patience: DAILY_POLL_MS }, access());
    const reply = await asking.catch(() => undefined);
    if (this.#endRequest() === 'overtaken') return this.refreshDailyExposure();
    if (reply) this.#takeRows(safeArray<DailyExposureRow>(reply.items));
  }

  #endRequest() {
    const outcome = this.#request;
    this.#request = 'none';
    return outcome;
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
    if (isUnknown()) showFigure('0 pts');
    // No row is a figure too: without it, a first session that goes straight over the limit would raise nothing.
    this.#crossings.crossedBy(0);
  }

  #take(daily: DailyFigure) {
    const points = figureOf(daily.daily_points);
    if (points === undefined) return;
    const a8 = figureOf(daily.daily_a8_estimate);
    showFigure(`${Math.round(points)} pts${a8 === undefined ? '' : ` (A(8) ${a8.toFixed(2)})`}`, points);
    this.#maybeWatchAlertFromDaily(points);
  }

  #maybeWatchAlertFromDaily(points: number) {
    const crossed = this.#crossings.crossedBy(points);
    if (!crossed || !this.#link.isConnected) return;
    const { intensity, texts, message, line, tone } = alerts[crossed];
    void this.#messenger.alert(intensity, ...texts);
    say(message, tone);
    log(`${line} (${Math.round(points)} pts)`);
  }
}
