/** The bytes that the page writes to a wrist device, and the texts and replies that it reads back. */

export type DeviceProfile = 's5' | 'wristband';

/**
 * Any name but 'wristband', an empty one included, gives 's5', so callers can pass a stored or
 * chosen value unchecked. Case is ignored but spaces are not: 'Wristband' matches, 'wristband '
 * does not.
 */
export const profileOf = (name: string): DeviceProfile => (name.toLowerCase() === 'wristband' ? 'wristband' : 's5');

export const hexByte = (byte: number) => byte.toString(16).padStart(2, '0');
export const hex = (bytes: Uint8Array) => Array.from(bytes, hexByte).join(' ');

export interface Command {
  bytes: Uint8Array<ArrayBuffer>;
  /** Stands before the bytes in the log. */
  label: string;
}

const command = (label: string, ...bytes: number[]): Command => ({ label, bytes: Uint8Array.from(bytes) });

/**
 * Each entry is one shared object that is handed out at every use, so a caller must not alter its
 * bytes. initTransparent and getBattery put the same byte on the wire; only the label tells them
 * apart in the log.
 */
export const commands = {
  initTransparent: command('Init/transparent handshake (30)', 0x30),
  openTransparent: command('Open transparent (57 01)', 0x57, 0x01),
  startStream: command('Start ACC 25Hz (3D 02)', 0x3d, 0x02),
  stopStream: command('Stop stream (3D 00)', 0x3d, 0x00),
  vibeOn: command('Wristband vibe (53 00 01)', 0x53, 0x00, 0x01),
  vibeOff: command('Wristband vibe (53 00 00)', 0x53, 0x00, 0x00),
  getBattery: command('Wristband get battery (30)', 0x30),
  getSteps: command('Wristband get steps (3C)', 0x3c),
  getMac: command('Wristband get MAC (08)', 0x08),
  getWearStatus: command('Wristband get wear status (3F)', 0x3f),
  getTime: command('Wristband get time (05)', 0x05),
};

export const packetLength = 20;
export const charactersPerText = 7;
const textHeader = [0x20, 0x01, 0x01, 0x03, 0x00];

/**
 * The header takes 5 bytes and seven characters take 14, so 19 of the 20 bytes are used and the
 * last stays 0. Longer text is cut without notice, and shorter text leaves zeros, which end it for
 * decodeWatchTextFrame.
 */
export function buildWatchTextPacket(text: string) {
  const packet = new Uint8Array(packetLength);
  packet.set(textHeader);
  const view = new DataView(packet.buffer);
  for (let index = 0; index < Math.min(text.length, charactersPerText); index++) {
    // Low byte first, as unsigned() reads it back: 'A' becomes 41 00.
    view.setUint16(textHeader.length + 2 * index, text.charCodeAt(index), true);
  }
  return packet;
}

export function buildVibePacket(intensity = 80) {
  const packet = new Uint8Array(packetLength);
  // The level must fit one byte, and a Uint8Array would wrap rather than clamp: 300 would turn
  // into 44. Here 300 gives 255, -5 gives 0 and 80.9 gives 80.
  packet.set([0x54, 0x01, Math.max(0, Math.min(255, Math.trunc(intensity)))]);
  return packet;
}

export function buildWristbandSetTimePacket(time = new Date()) {
  const year = time.getFullYear();
  // The year goes high byte first, so 2025 becomes 7 and 233, and the month is sent as 1 to 12.
  // All parts are local time; timeOf expects the same order in the answer.
  const date = [year >> 8, year & 0xff, time.getMonth() + 1, time.getDate()];
  return Uint8Array.of(0x01, ...date, time.getHours(), time.getMinutes(), time.getSeconds());
}

/** A field that runs past the end of its frame reads as 0. */
function unsigned(frame: Uint8Array, offset: number, length: 2 | 4) {
  if (offset + length > frame.length) return 0;
  // Starting from the last byte makes the field little-endian: 34 12 gives 0x12 * 256 + 0x34 =
  // 4660. Multiplying instead of shifting keeps a four-byte value with its top bit set positive.
  return frame.subarray(offset, offset + length).reduceRight((value, byte) => value * 256 + byte, 0);
}

export const isWatchTextFrame = (frame: Uint8Array) => textHeader.every((byte, index) => frame[index] === byte);

export function decodeWatchTextFrame(frame: Uint8Array) {
  let text = '';
  // Stops at the first zero character or at the end of the frame, since unsigned() gives 0 there
  // too. A text that fills the packet therefore needs no terminator.
  for (let offset = textHeader.length; unsigned(frame, offset, 2) !== 0; offset += 2) {
    text += String.fromCharCode(unsigned(frame, offset, 2));
  }
  return text.trim();
}

/** Some bands put a status byte before the value, others do not. */
const valueOf = (frame: Uint8Array) => frame[2] ?? frame[1] ?? 0;

const batteryOf = (frame: Uint8Array) => (valueOf(frame) <= 100 ? `${valueOf(frame)}%` : `raw:${valueOf(frame)}`);

/**
 * The candidates are tried in order and the first that is not 0 wins. In the three-byte frame BC
 * 10 27 the field at offset 2 runs past the end and reads 0, so offset 1 gives 0x2710 = 10000
 * steps.
 */
function stepsOf(frame: Uint8Array) {
  const wide = unsigned(frame, 2, 4);
  return (
    unsigned(frame, 2, 2) || unsigned(frame, 1, 2) || (wide > 0 && wide < 5_000_000 ? wide : unsigned(frame, 1, 4))
  );
}

function timeOf(frame: Uint8Array) {
  // With undefined, readWristbandReply prints the bare bytes instead of a half-read date.
  if (frame.length < 9) return undefined;
  const [month, day, ...clock] = Array.from(frame.subarray(3, 8), (part) => String(part).padStart(2, '0'));
  return `${frame[1]! * 256 + frame[2]!}-${month}-${day} ${clock.join(':')}`;
}

/** A reply begins with its command's byte plus 0x80. */
const replies: Record<number, [label: string, read?: (frame: Uint8Array) => string | number | undefined]> = {
  0x81: ['ACK time set (81)'],
  0x85: ['time (85)', timeOf],
  0x88: ['MAC (88)', (frame) => Array.from(frame.subarray(1, 7), hexByte).join(':')],
  0xb0: ['battery (B0)', batteryOf],
  0xbc: ['steps (BC)', stepsOf],
  0xbf: ['wear status (BF)', (frame) => (valueOf(frame) === 1 ? 'WORN' : 'NOT_WORN')],
  0xd3: ['ACK vibration (D3)'],
};

/** The line for the log and, if it was asked for, the battery; nothing for a frame that is no reply. */
export function readWristbandReply(frame: Uint8Array): { line: string; battery?: string } | undefined {
  // An empty frame looks up 0, which has no entry, and so counts as no reply.
  const reply = replies[frame[0] ?? 0];
  if (!reply) return undefined;
  const [label, read] = reply;
  const value = read?.(frame);
  const line = `Wristband ${label}: ${value === undefined ? hex(frame) : `${value} (${hex(frame)})`}`;
  return read === batteryOf ? { line, battery: String(value) } : { line };
}
