/*
 * Feeds ramps through the resampler and reads the encoded WAV back byte by byte. In a ramp each
 * sample equals its own place in the sound, so an expected value also tells from where it was
 * taken.
 */
import { expect, test } from 'vitest';

import { encodeMonoWav } from './encode-mono-wav';
import { createResampler } from './resampler';

const ramp = (length: number, from = 0) => Float32Array.from({ length }, (_, nth) => from + nth);

// At 24,000 Hz the step is 24,000 / 16,000 = 1.5, which gives places 0, 1.5, 3 and 4.5 across both
// blocks. At 8000 Hz the step is 0.5, and place 1.5 lies behind the last sample, so that one is
// repeated.
test.each([
  [16_000, [4, 4], [0, 1, 2, 3, 4, 5, 6, 7]],
  [48_000, [4, 4, 4], [0, 3, 6, 9]],
  [32_000, [3, 3], [0, 2, 4]],
  [24_000, [3, 3], [0, 1.5, 3, 4.5]],
  [8000, [2], [0, 0.5, 1, 1]],
])('sound at %i Hz in blocks of %j', (rate, blocks, samples) => {
  const { take } = createResampler(rate);
  let heard = 0;
  const made = blocks.flatMap((length) => {
    const block = [...take(ramp(length, heard))];
    heard += length;
    return block;
  });
  expect(made).toEqual(samples);
});

test('a recording that is full takes nothing more', () => {
  const { isFull, take } = createResampler(16_000, 5);
  expect(take(ramp(4))).toHaveLength(4);
  expect(isFull()).toBe(false);
  expect(take(ramp(4))).toHaveLength(1);
  expect(isFull()).toBe(true);
  expect(take(ramp(4))).toHaveLength(0);
});

test('samples are written with 16 bits behind the header of a WAV file', () => {
  const file = new DataView(encodeMonoWav(Float32Array.of(1, -1, 0.5, Number.NaN, 3)));
  expect(new TextDecoder().decode(file).slice(0, 4)).toBe('RIFF');
  // Five samples of two bytes make 10, and 36 bytes of header follow the size field.
  expect(file.getUint32(4, true)).toBe(36 + 10);
  expect(file.getUint32(24, true)).toBe(16_000);
  expect(file.getUint32(40, true)).toBe(10);
  const samples = [0, 1, 2, 3, 4].map((nth) => file.getInt16(44 + 2 * nth, true));
  expect(samples).toEqual([32_767, -32_768, 16_383, 0, 32_767]);
  expect(() => encodeMonoWav(new Float32Array())).toThrow();
  expect(() => encodeMonoWav(Float32Array.of(1), 44_100)).toThrow();
});
