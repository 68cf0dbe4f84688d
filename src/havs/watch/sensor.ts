/*
 * Turns the raw frames of a device into vibration figures and passes them to a listener. A frame
 * is tried as text, then as a wristband reply, and only what is left goes to the decoder, whose
 * samples feed the metrics. The decoder holds the profile, format and scale that these steps
 * depend on, so it has to be set for the device at hand. The wrist log collects frames, samples
 * and some of the figures along the way, and calibration corrects the scale from samples already
 * measured.
 */
import { type Clock, type Journal, Throttle } from './clock.ts';
import { Decoder, type Sample } from './decoder.ts';
import { describeFigures, Metrics, type MetricSnapshot } from './metrics.ts';
import { decodeWatchTextFrame, hex, hexByte, isWatchTextFrame, packetLength, readWristbandReply } from './packets.ts';
import { WristLog } from './wrist-log.ts';

export interface SensorListener extends Journal {
  battery(charge: string): void;
  measured(figures: MetricSnapshot): void;
}

const snapshotsPerLogEntry = 25;

/** Sorts the frames that a device sends, and measures those that hold acceleration. */
export class Sensor {
  readonly decoder = new Decoder();
  readonly wristLog = new WristLog();
  readonly metrics: Metrics;
  readonly #frameLine = new Throttle(2500);
  readonly #metricLine = new Throttle(2500);
  readonly #clock: Clock;
  readonly #listener: SensorListener;

  constructor(clock: Clock, listener: SensorListener) {
    this.#clock = clock;
    this.#listener = listener;
    this.metrics = new Metrics(clock);
  }

  /** The next frames may come from another device. */
  reset() {
    this.decoder.applyProfileDecodeDefaults();
    // Samples left in the window would otherwise be mixed with those of the next device.
    this.metrics.emptyWindow();
    this.#frameLine.reset();
  }

  receive(frame: Uint8Array) {
    // Read once, so that all log entries and throttles for this frame work with the same time.
    const tMs = this.#clock.now();
    // The hex text is built for the log only while it records, which spares that work on every
    // other frame.
    if (this.wristLog.isRecording) {
      this.wristLog.push({ tMs, type: 'notify', len: frame.length, head: frame[0] ?? null, hex: hex(frame) });
    }
    // A frame taken here must not go on to the decoder, where its bytes could pass for
    // acceleration.
    if (this.#tookAsText(frame) || this.#tookAsReply(frame)) return;
    if (this.#frameLine.isDue(tMs)) {
      const head = frame[0] === undefined ? '??' : hexByte(frame[0]);
      this.#listener.trace(`Notify frame len=${frame.length} head=0x${head}: ${hex(frame.subarray(0, packetLength))}`);
    }
    // Parsing may itself change the format, so the old one is kept to trace a switch only when it
    // happens.
    const formerFormat = this.decoder.accelFormat;
    const sample = this.decoder.parseAccFrame(frame);
    if (this.decoder.accelFormat !== formerFormat) this.#listener.trace(`Accel decode: ${this.decoder.accelFormat}`);
    if (sample) this.#measure(sample, tMs);
  }

  #tookAsText(frame: Uint8Array) {
    if (!isWatchTextFrame(frame)) return false;
    const text = decodeWatchTextFrame(frame);
    if (text) this.#listener.log(`Watch says: '${text}': ${hex(frame)}`);
    // A text frame counts as taken even if its text is empty; it is then merely not logged.
    return true;
  }

  #tookAsReply(frame: Uint8Array) {
    // Replies are recognised by their first byte alone, so on the other profile such a frame is
    // left to the decoder.
    const reply = this.decoder.profile === 'wristband' && readWristbandReply(frame);
    if (!reply) return false;
    if (reply.battery) this.#listener.battery(reply.battery);
    this.#listener.log(reply.line);
    return true;
  }

  #measure(sample: Sample, tMs: number) {
    const fmt = this.decoder.accelFormat;
    this.wristLog.push({ tMs, type: 'acc', axMg: sample[0], ayMg: sample[1], azMg: sample[2], fmt });
    const figures = this.metrics.pushAccSample(sample, fmt);
    if (!figures) return;
    // One snapshot in 25 is logged, those whose seq is a multiple of 25.
    if (figures.seq % snapshotsPerLogEntry === 0) this.wristLog.push({ ...figures, type: 'metric' });
    this.#listener.measured(figures);
    if (this.#metricLine.isDue(tMs)) this.#listener.trace(describeFigures(figures));
  }

  /** Takes what the sensor feels now for gravity, and tells how that went. */
  calibrateAssume1g(): string {
    const magnitude = this.metrics.medianMagnitude();
    if (magnitude === undefined) return 'Need more samples — keep still for ~2s';
    // Undoes the present scale to get back to raw counts: 900 mg at 0.5 mg per count is 1800
    // counts. Gravity is 1000 mg, so the new scale is 1000 / 1800 ≈ 0.5556.
    const counts = magnitude / this.decoder.mgPerLsb;
    // Zero or NaN would make the scale infinite or NaN and spoil all later figures.
    if (!counts) return 'Calibration failed';
    this.decoder.mgPerLsb = 1000 / counts;
    const scale = this.decoder.mgPerLsb.toFixed(4);
    this.#listener.log(`Calibrated scale: mg/LSB ≈ ${scale} (median mag ≈ ${counts.toFixed(1)} LSB)`);
    return `Calibrated: mg/LSB ≈ ${scale}`;
  }
}
