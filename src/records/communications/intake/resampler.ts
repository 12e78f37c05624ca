import { MOST_SAMPLES, RECORDING_SAMPLE_RATE } from './encode-mono-wav';

/** Turns blocks of sound at any rate into samples at the recording's own, until it is full. */
export function createResampler(sampleRate: number, most = MOST_SAMPLES) {
  const ratio = sampleRate / RECORDING_SAMPLE_RATE;
  /** Where the next sample lies in the sound, and where the next block begins */
  let position = 0;
  let consumed = 0;
  let stored = 0;

  return { isFull: () => stored >= most, take };

  function take(block: Float32Array): Float32Array<ArrayBuffer> {
    const end = consumed + block.length;
    const room = Math.max(0, Math.min(most - stored, Math.ceil((end - position) / ratio) + 1));
    const samples = new Float32Array(room);
    let made = 0;
    while (position < end && made < room) {
      samples[made] = soundAt(block, Math.max(0, position - consumed));
      made += 1;
      position += ratio;
    }
    consumed = end;
    stored += made;
    return samples.subarray(0, made);
  }
}

/** Between two samples it lies on the line from one to the other. */
function soundAt(block: Float32Array, place: number): number {
  const index = Math.floor(place);
  const before = block[index] ?? 0;
  const after = block[Math.min(index + 1, block.length - 1)] ?? before;
  return before + (after - before) * (place - index);
}
