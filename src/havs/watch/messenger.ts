/*
 * Puts texts and vibrations for the watch into one queue and writes them through the link. Each
 * request becomes a job with its own promise, and a single worker serves the jobs until none is
 * left. The worker settles each promise and then pauses if something was written. The last text
 * and the last state told are remembered, so that the same thing is not sent twice; a
 * disconnection clears the text, and the state is cleared by a call of its own.
 */
import { reasonOf } from '../../runtime/request.ts';
import { pause } from '../../ui/timing.ts';
import type { HavsState } from './detector.ts';
import type { Link } from './link.ts';
import { buildVibePacket, buildWatchTextPacket, charactersPerText } from './packets.ts';

type Writer = Pick<Link, 'isConnected' | 'isWristband' | 'writeCmd' | 'writePreamble' | 'cmdWristbandVibePulse'>;

interface Job {
  /**
   * A repeated text counts as being on the watch, an ignored one does not. Only a written one is
   * followed by a pause.
   */
  write(): Promise<'written' | 'repeated' | 'ignored'>;
  resolve(isOnWatch: boolean): void;
  reject(error: unknown): void;
}

const betweenJobsMs = 120;
const steadyForMs = 2000;

export interface UserCard {
  email: string;
  site: string;
  tool: string;
}

/** The S5 has no packet for a card, so it gets four texts. */
export const textsOfCard = ({ email, site, tool }: UserCard) =>
  ['BRONT', email ? email.split('@')[0]! : 'USER', site ? `S${site}` : 'SITE', tool || 'TOOL'].map(
    (text) => text.trim().toUpperCase().slice(0, charactersPerText) || '—',
  );

/** What the wearer reads and feels: texts and vibrations, one after the other, at a pace that the watch can follow. */
export class Messenger {
  readonly #notifyQueue: Job[] = [];
  #isWorking = false;
  #lastSentText = '';
  #lastSentHavsState: HavsState | undefined;
  #stateTimer: ReturnType<typeof setTimeout> | undefined;
  readonly #link: Writer;
  readonly #log: (line: string) => void;

  constructor(link: Writer, log: (line: string) => void) {
    this.#link = link;
    this.#log = log;
  }

  /** False on a device that shows no texts. */
  enqueueWatchText(text: string) {
    // The checks wait for the job's turn, because jobs ahead of it may change the last text. Of
    // two 'A' queued together, the second finds the first already sent.
    return this.#enqueue(async () => {
      if (this.#link.isWristband) {
        this.#log(`Wristband: text '${text}' ignored (no mapping)`);
        return 'ignored';
      }
      if (text === this.#lastSentText) return 'repeated';
      await this.#writePacket(`Sent watch text (0x20) '${text}'`, buildWatchTextPacket(text));
      // Set after the write has succeeded, so a text that failed can be sent again.
      this.#lastSentText = text;
      return 'written';
    });
  }

  enqueueVibe(intensity = 80) {
    return this.#enqueue(async () => {
      // The wristband's pulse has no intensity. The job lasts until the pulse has been switched
      // off.
      if (this.#link.isWristband) await this.#link.cmdWristbandVibePulse();
      else await this.#writePacket(`Sent watch vibration (0x54) intensity=${intensity}`, buildVibePacket(intensity));
      return 'written';
    });
  }

  /** Never fails, and a vibration that could not be written does not cost the wearer the words. */
  async alert(intensity: number, ...texts: string[]) {
    await this.enqueueVibe(intensity).catch(() => {});
    for (const text of texts) await this.enqueueWatchText(text).catch(() => {});
  }

  async syncIdentityToWatch(card: UserCard) {
    // Unlike an alert, this stops at the first text that fails and passes the error on.
    for (const text of textsOfCard(card)) await this.enqueueWatchText(text);
  }

  /** The watch is told of a state only once it has lasted. */
  scheduleWatchHavsState(state: HavsState) {
    clearTimeout(this.#stateTimer);
    this.#stateTimer = setTimeout(async () => {
      // Compared when the time is up, so a short change away from a state and back sends nothing.
      if (state === this.#lastSentHavsState || !this.#link.isConnected) return;
      // Remembered only if the text reached the watch. After a failure or on a wristband, the same
      // state is tried again the next time it is scheduled.
      if (await this.enqueueWatchText(`HAVS ${state}`).catch(() => false)) this.#lastSentHavsState = state;
    }, steadyForMs);
  }

  forgetHavsState() {
    clearTimeout(this.#stateTimer);
    this.#lastSentHavsState = undefined;
  }

  async #writePacket(label: string, bytes: Uint8Array<ArrayBuffer>) {
    // If the preamble fails, the packet is not written and the job is rejected.
    await this.#link.writePreamble();
    await this.#link.writeCmd({ label, bytes });
  }

  #enqueue(write: Job['write']) {
    return new Promise<boolean>((resolve, reject) => {
      this.#notifyQueue.push({ write, resolve, reject });
      void this.#runNotifyWorker();
    });
  }

  async #runNotifyWorker() {
    // The flag is set before the first await, so a job queued meanwhile is left to the loop that
    // is already running.
    if (this.#isWorking) return;
    this.#isWorking = true;
    for (let job; (job = this.#notifyQueue.shift());) await this.#serve(job);
    this.#isWorking = false;
  }

  async #serve(job: Job) {
    try {
      if (!this.#link.isConnected) throw new Error('Watch disconnected');
      const outcome = await job.write();
      // Settled before the pause: the caller can queue its next text while the worker still waits,
      // and the distance between writes is kept.
      job.resolve(outcome !== 'ignored');
      if (outcome === 'written') await pause(betweenJobsMs);
    } catch (error) {
      job.reject(error);
      if (!/disconnected/i.test(reasonOf(error))) return;
      // The waiting jobs would fail as well. The last text is forgotten, so that it is written
      // again after a reconnection.
      for (const waiting of this.#notifyQueue.splice(0)) waiting.reject(error);
      this.#lastSentText = '';
    }
  }
}
