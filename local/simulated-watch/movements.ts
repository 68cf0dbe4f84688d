/** What the simulated wrist does, as the acceleration along one axis in milli-g for each frame, 25 frames a second. */

export const frameEveryMs = 40;

const shaking = (amplitude: number) => (frame: number) => 1000 + (frame % 2 === 0 ? amplitude : -amplitude);

export const movements = {
  still: () => 1000,
  grinder: shaking(100),
  breaker: shaking(150),
  /** As strong as a tool, and no vibration. */
  swing: (frame: number) => 1000 + Math.round(400 * Math.sin((2 * Math.PI * frame * frameEveryMs) / 1000)),
};

export type Movement = keyof typeof movements;

export function s5Frame(zMg: number) {
  const frame = new Uint8Array(20);
  frame[0] = 0x0e;
  new DataView(frame.buffer).setInt16(10, Math.round((zMg * 16384) / 1000));
  return frame;
}

export function wristbandFrame(zMg: number, time: Date) {
  const frame = new Uint8Array(20);
  frame.set([time.getHours(), time.getMinutes(), time.getSeconds()]);
  const view = new DataView(frame.buffer);
  view.setUint16(3, time.getMilliseconds());
  view.setInt16(9, zMg, true);
  return frame;
}
