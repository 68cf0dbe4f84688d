import { safeArray } from '../../runtime/text.ts';
import { keep } from '../outbox.ts';
import { figureOf, type FinalisingReason, type ToolSuggestion, type WearableEvent } from '../records.ts';
import { say } from '../words.ts';
import { type Attribution, tellBackend } from './attribution.ts';
import { type Circumstances, finalisingEvent, offEvent, onEvent, type Session } from './events.ts';
import type { Exposure } from './exposure.ts';
import { companyId, namedOperative, operativeEmail, siteReference } from './fields.ts';
import type { Link } from './link.ts';
import { log } from './log-panel.ts';
import type { Messenger } from './messenger.ts';
import type { Metrics } from './metrics.ts';
import { LocalOnCounter } from './on-counter.ts';
import { showStatus } from './screen.ts';
import type { Silence } from './silence.ts';
import type { Uploads } from './uploads.ts';

interface Neighbours {
  link: Link;
  messenger: Messenger;
  metrics: Metrics;
  silence: Silence;
  attribution: Attribution;
  exposure: Exposure;
  uploads: Uploads;
}

const mostMetrics = 2000;
const checkpointEveryMs = 5000;
/** A browser runs the timers of a page in the background once a minute: only a longer silence means that it is gone. */
const takenForGoneAfterMs = 90_000;

/** From the start of a tool to its stop. A session opens and closes at once; its upload follows in the background. */
export class Sessions {
  readonly counter = new LocalOnCounter();
  #open: Session | undefined;
  #checkpointTimer: ReturnType<typeof setInterval> | undefined;
  readonly #page: Neighbours;

  constructor(neighbours: Neighbours) {
    this.#page = neighbours;
  }

  get isOpen() {
    return this.#open !== undefined;
  }

  async commitHAVSOn(metric: number) {
    const { attribution, metrics, messenger, uploads } = this.#page;
    const guess = attribution.sessionStarted(metrics.lastMetricSnapshot);
    const session: Session = { start: Date.now(), wearer: namedOperative(), guess, metrics: [metric] };
    this.#open = session;
    this.#checkpointTimer = setInterval(() => this.#checkpoint(session), checkpointEveryMs);
    this.counter.start();
    showStatus('HAVS ON', 'Exposure logging active', 'good');
    messenger.scheduleWatchHavsState('ON');

    const event = onEvent(session, this.#circumstances());
    if (guess?.approved === false) await this.#alertNotApproved(guess.category);
    const reply = await uploads.postSessionToBackend(event);
    session.backendId = figureOf(reply?.session?.id);
    log(`Session start: ${event.start_ts} detect=${metric.toFixed(1)}mg dyn_rms=${event.dyn_rms_mg.toFixed(1)}mg`);
  }

  /** The tool may have started before anybody was named. Whoever is named later in the session is the next wearer. */
  nameWearer() {
    if (this.#open) this.#open.wearer ||= namedOperative();
  }

  record(metric: number) {
    const metrics = this.#open?.metrics;
    if (metrics && metrics.push(metric) > mostMetrics) metrics.shift();
  }

  async commitHAVSOff() {
    this.counter.stop();
    showStatus('HAVS OFF', 'Exposure logging paused');
    this.#page.messenger.scheduleWatchHavsState('OFF');
    const at = this.#circumstances();
    const session = this.#close() ?? { start: at.now, wearer: '', guess: null, metrics: [] };
    await this.#sendClosing(offEvent(session, at));
  }

  /** Leaves the detector as it is. */
  async finalizeOpenSession(reason: FinalisingReason) {
    this.#page.silence.check();
    await this.#finalize(reason, Date.now());
  }

  endAtLastFrame(time: number) {
    this.counter.stop(time);
    void this.#finalize('disconnect', time);
  }

  async #finalize(reason: FinalisingReason, end: number) {
    const session = this.#close();
    if (!session) return;
    const event = finalisingEvent(session, { ...this.#circumstances(), now: Math.max(end, session.start) }, reason);
    log(`Finalizing open session (${reason}) duration=${event.duration_seconds}s`);
    await this.#sendClosing(event);
  }

  /** The answer to a request would not be heard any more, and the session then sent twice: it waits for the next start. */
  leavePage() {
    this.#page.silence.check();
    const session = this.#close();
    if (session) keep(finalisingEvent(session, this.#circumstances(), 'disconnect'));
  }

  /** Only the session that is open now can be corrected; the events carry the tool to those that follow. */
  correctTool() {
    const id = this.#open?.backendId;
    const tool = this.#page.attribution.current;
    if (tool && id !== undefined) tellBackend(id, { ...tool, source: 'manual_override' }, 1).catch(() => {});
  }

  /** A phone whose battery dies, or that clears the page out of its memory, gives no notice. */
  #checkpoint(session: Session) {
    this.#page.silence.check();
    if (session !== this.#open) return;
    keep(finalisingEvent(session, this.#circumstances(), 'disconnect'), Date.now() + takenForGoneAfterMs);
  }

  #close() {
    const session = this.#open;
    this.#open = undefined;
    clearInterval(this.#checkpointTimer);
    return session;
  }

  async #sendClosing(event: WearableEvent) {
    const { uploads, attribution, exposure } = this.#page;
    const isUnnamed = event.tool_id === null && event.duration_seconds !== 0;
    exposure.sessionClosed(event);
    if (isUnnamed) attribution.sessionEndedUnnamed();
    const reply = await uploads.postSessionToBackend(event);
    const id = figureOf(reply?.session?.id);
    const suggestions = safeArray<ToolSuggestion>(reply?.tool_suggestions);
    if (event.tool_id !== null || id === undefined || suggestions.length === 0) return;
    const assigned = await attribution.maybeAutoAssignToolFromSuggestions(id, suggestions, event);
    if (!assigned) return;
    if (isUnnamed) attribution.sessionNamed();
    exposure.changed(event, assigned.derived_exposure?.daily);
  }

  #alertNotApproved(label: string) {
    say(`Not approved tool: ${label}`, 'bad');
    log(`NOT_APPROVED: ${label}`);
    return this.#page.messenger.alert(220, 'NOT', 'APPROVED');
  }

  #circumstances(): Circumstances {
    const { link, metrics, attribution } = this.#page;
    return {
      now: Date.now(),
      company: companyId(),
      email: operativeEmail(),
      site: siteReference(),
      device: link.deviceName,
      dynRmsMg: metrics.lastMetricSnapshot.dynMg,
      tool: attribution.current,
    };
  }
}
