/**
 * Builds a complete WAV file in memory: a 44-byte header followed by the samples as little-endian
 * 16-bit integers. Empty or overlong input and other sample rates are refused with a RangeError.
 */
export const RECORDING_SAMPLE_RATE = 16_000;
/** Ten minutes */
export const MOST_SAMPLES = 600 * RECORDING_SAMPLE_RATE;

const HEADER = 44;

/** A WAV file of one channel, 16 bits a sample. */
export function encodeMonoWav(
  samples: Float32Array,
  sampleRate = RECORDING_SAMPLE_RATE,
): ArrayBuffer {
  const fits = samples.length > 0 && samples.length <= MOST_SAMPLES;
  if (sampleRate !== RECORDING_SAMPLE_RATE || !fits) throw new RangeError('No recording');
  const size = 2 * samples.length;
  const file = new DataView(new ArrayBuffer(HEADER + size));
  const letters = (offset: number, text: string) => {
    for (const [index, letter] of [...text].entries()) {
      file.setUint8(offset + index, letter.charCodeAt(0));
    }
  };
  letters(0, 'RIFF');
  // This size leaves out the first 8 bytes. One second has 16000 samples, so 32000 bytes of data,
  // 32036 here and 32044 for the file.
  file.setUint32(4, HEADER - 8 + size, true);
  letters(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, sampleRate, true);
  file.setUint32(28, 2 * sampleRate, true);
  file.setUint16(32, 2, true);
  file.setUint16(34, 16, true);
  letters(36, 'data');
  file.setUint32(40, size, true);
  samples.forEach((sample, index) => file.setInt16(HEADER + 2 * index, wholeOf(sample), true));
  return file.buffer;
}

function wholeOf(sample: number): number {
  if (!Number.isFinite(sample)) return 0;
  const heard = Math.max(-1, Math.min(1, sample));
  // The negative side reaches one step further: -1 becomes -32768, 1 becomes 32767 and 0.5 becomes
  // 16383.
  return Math.trunc(heard * (heard < 0 ? 32_768 : 32_767));
}
