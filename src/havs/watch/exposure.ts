import { safeArray } from '../../runtime/text.ts';
import { byId } from '../../ui/by-id.ts';
import { type DailyFigure, figureOf, wholeDay } from '../records.ts';
import { havsData } from '../requests.ts';
import { say, show } from '../words.ts';
import { alerts, Crossings, thresholdReachedBy } from './alerts.ts';
import { access, companyId, operativeEmail } from './fields.ts';
import type { Link } from './link.ts';
import { log } from './log-panel.ts';
import type { Messenger } from './messenger.ts';

const DAILY_POLL_MS = 20_000;

const isUnknown = () => byId('todayExposure').textContent === '—';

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

/** The day's points as the backend counts them, and the warnings on the wrist. */
export class Exposure {
  #crossings = new Crossings();
  #dailyPollTimer: ReturnType<typeof setInterval> | undefined;
  /** "Overtaken": the day has changed since the request went out, so its answer is too low. */
  #request: 'none' | 'outstanding' | 'overtaken' = 'none';
  readonly #link: Link;
  readonly #messenger: Messenger;

  constructor(link: Link, messenger: Messenger) {
    this.#link = link;
    this.#messenger = messenger;
  }

  startDailyPolling() {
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
    this.#crossings = new Crossings();
    showFigure('—');
  }

  /** The backend has accepted something that may change the day, and may have said what it now comes to. */
  changed(daily?: DailyFigure) {
    if (daily && operativeEmail()) this.#take(daily);
    if (this.#request === 'outstanding') this.#request = 'overtaken';
    void this.refreshDailyExposure();
    if (isUnknown()) showFigure('Logged');
  }

  async refreshDailyExposure(): Promise<void> {
    const query = { company_id: companyId(), operative_email: operativeEmail() };
    if (!query.company_id || !query.operative_email) return showFigure('—');
    if (this.#request !== 'none') return;
    this.#request = 'outstanding';
    const asking = havsData<{ items?: unknown }>('/api/havs/daily', { query, patience: DAILY_POLL_MS }, access());
    const reply = await asking.catch(() => undefined);
    if (this.#endRequest() === 'overtaken') return this.refreshDailyExposure();
    if (reply) this.#takeRows(safeArray<DailyFigure>(reply.items));
  }

  #endRequest() {
    const outcome = this.#request;
    this.#request = 'none';
    return outcome;
  }

  #takeRows(rows: DailyFigure[]) {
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
