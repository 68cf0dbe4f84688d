/*
 * Checks the bytes of the packets sent to a watch and the reading of the frames that come back,
 * with frames written as hex text. Packets are compared as whole hex strings, padding included,
 * and the acceleration frames go through a Decoder, whose memory of earlier frames is tested too.
 */
import { expect, test } from 'vitest';
import { Decoder } from './decoder.ts';
import {
  buildVibePacket,
  buildWatchTextPacket,
  buildWristbandSetTimePacket,
  decodeWatchTextFrame,
  hex,
  readWristbandReply,
} from './packets.ts';

function bytes(text: string, length?: number) {
  const given = text.split(' ').map((pair) => Number.parseInt(pair, 16));
  // Missing bytes up to the length are zeros, so a row needs to give only the beginning of a
  // packet.
  return Uint8Array.from({ length: length ?? given.length }, (_, index) => given[index] ?? 0);
}

// A text has two bytes for each character, low byte first: '—' is U+2014, thus 14 20. It is cut to
// seven characters. An intensity loses its fraction and is held within 0 to 255. The year goes
// high byte first, 07 e9 for 2025, and January is 1.
test.each([
  [buildWatchTextPacket('BRONT'), '20 01 01 03 00 42 00 52 00 4f 00 4e 00 54', 20],
  [buildWatchTextPacket('HAVS OFF'), '20 01 01 03 00 48 00 41 00 56 00 53 00 20 00 4f 00 46', 20],
  [buildWatchTextPacket('—'), '20 01 01 03 00 14 20', 20],
  [buildVibePacket(220.9), '54 01 dc', 20],
  [buildVibePacket(300), '54 01 ff', 20],
  [buildVibePacket(-1), '54 01 00', 20],
  [buildWristbandSetTimePacket(new Date(2025, 0, 31, 8, 15, 2)), '01 07 e9 01 1f 08 0f 02', 8],
])('packet %#', (packet, beginning, length) => expect(hex(packet)).toBe(hex(bytes(beginning, length))));

// Reading stops at a zero character, surrounding spaces go, and half a character at the end is
// dropped.
test.each([
  ['20 01 01 03 00 20 00 48 00 49 00 00 00 58 00', 'HI'],
  ['20 01 01 03 00 48 00 49', 'H'],
  ['20 01 01 03 00', ''],
])('the text frame %s says "%s"', (frame, text) => expect(decodeWatchTextFrame(bytes(frame))).toBe(text));

// A zero may stand before the value. Steps come low byte first, 10 27 being 0x2710 or 10000, and a
// battery figure of 200 is shown raw.
test.each([
  ['b0 55', 'battery (B0): 85%'],
  ['b0 00 64', 'battery (B0): 100%'],
  ['b0 00 c8', 'battery (B0): raw:200'],
  ['bc 00 10 27', 'steps (BC): 10000'],
  ['bc 10 27', 'steps (BC): 10000'],
  ['bc 00 00 00 01 00', 'steps (BC): 65536'],
  ['88 aa bb cc dd ee ff', 'MAC (88): aa:bb:cc:dd:ee:ff'],
  ['bf 00 01', 'wear status (BF): WORN'],
  ['bf', 'wear status (BF): NOT_WORN'],
  ['85 07 e9 01 1f 08 0f 02 00', 'time (85): 2025-01-31 08:15:02'],
])('the wristband’s reply %s', (frame, meaning) => {
  expect(readWristbandReply(bytes(frame))?.line).toBe(`Wristband ${meaning} (${frame})`);
});

test('S5 frames are laid out by their head, or like the frame before', () => {
  // One decoder reads all the rows, so their order matters: the 01 frame is read from byte 4 at
  // first, but from byte 6 after the 0e frame.
  const decoder = new Decoder();
  // In milli-g, with 16384 counts to 1 g: 0x0400 is 1024 counts, or 62.5.
  const tilted = [62.5, -125, 1000];
  for (const [frame, format, sample] of [
    ['01 00 00 00 04 00 f8 00 40', '0x01@4/be', tilted],
    ['0e 00 00 00 00 00 04 00 f8 00 40', '0x0e@6/be', tilted],
    ['01 00 00 00 00 00 04 00 f8 00 40', '0x01@6/be', tilted],
    ['0d 00 00 00 00 00 04 00 f8 00 40', '0x0d@5/le', tilted],
    ['02 00 00 00 00 04 00 f8 00 40', '0x02@4/le', tilted],
    ['04 0d 00 00 00 00 04 00 f8 00 40', '0x04(0x0d)@6/be', tilted],
    ['04 0d 00 00 00 00 00 00 00 f0 3f', '0x04(0x0d)@5/le', [0, 0, 999.0234375]],
    ['04 0e', '0x04(0x0e)@5/le', [0, 0, 0]],
  ] as const) {
    // The frame is parsed first, so the format is the one just used for it.
    expect([decoder.parseAccFrame(bytes(frame, 20)), decoder.accelFormat]).toEqual([sample, format]);
  }
});

// An S5 frame must have exactly 20 bytes. The wristband's values are already in milli-g, low byte
// first: 9c ff is -100.
test.each([
  ['s5', '05 00 00 00 04', 20, undefined],
  ['s5', '01 00 00 00 04', 19, undefined],
  ['s5', '01 00 00 00 04', 21, undefined],
  ['wristband', '17 3b 3b 03 e7 9c ff 64 00 e8 03', 20, [-100, 100, 1000]],
  ['wristband', '18 00 00 03 e7 9c ff 64 00 e8 03', 20, undefined],
  ['wristband', '08 0f 02 00 7b', 20, undefined],
] as const)('%s: %s in %i bytes', (profile, frame, length, sample) => {
  const decoder = new Decoder();
  decoder.setProfile(profile);
  expect(decoder.parseAccFrame(bytes(frame, length))).toEqual(sample);
});
