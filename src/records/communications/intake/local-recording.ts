import { encodeMonoWav, RECORDING_SAMPLE_RATE } from './encode-mono-wav';
import { createResampler } from './resampler';

export interface LocalRecording {
  discard: () => void;
  /** The WAV file; throws when nothing was recorded. */
  finish: () => File;
}

const LONGEST = 10 * 60 * 1000;
const BLOCK = 4096;

/** What keeps this browser from recording at all */
export function recordingObstacle(): '' | 'insecure' | 'unsupported' {
  if (!globalThis.isSecureContext) return 'insecure';
  const devices = (navigator as Partial<Navigator>).mediaDevices;
  return devices && 'AudioContext' in globalThis ? '' : 'unsupported';
}

/** Records the microphone into memory, and nowhere else. `onLimit` is told after ten minutes. */
export async function startLocalRecording(onLimit: () => void): Promise<LocalRecording> {
  if (recordingObstacle()) throw new Error('This browser cannot record');
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1 },
    video: false,
  });
  const releases: (() => unknown)[] = [
    () => {
      for (const track of stream.getTracks()) track.stop();
    },
  ];
  const blocks: Float32Array<ArrayBuffer>[] = [];
  let closed = false;

  try {
    const context = new AudioContext({ sampleRate: RECORDING_SAMPLE_RATE });
    releases.push(() => context.close());
    await context.resume();
    const source = context.createMediaStreamSource(stream);
    const processor = context.createScriptProcessor(BLOCK, 1, 1);
    const silence = context.createGain();
    silence.gain.value = 0;
    const { isFull, take } = createResampler(context.sampleRate);
    processor.onaudioprocess = ({ inputBuffer }) => {
      const samples = take(inputBuffer.getChannelData(0));
      if (samples.length > 0) blocks.push(samples);
      if (!isFull()) return;
      processor.onaudioprocess = null;
      onLimit();
    };
    const timer = setTimeout(onLimit, LONGEST);
    releases.push(
      () => clearTimeout(timer),
      () => (processor.onaudioprocess = null),
      ...[processor, source, silence].map((node) => () => node.disconnect()),
    );
    // It runs only as long as it leads to the output, where nothing is heard.
    source.connect(processor).connect(silence).connect(context.destination);
  } catch (error) {
    release();
    throw error;
  }

  return { discard, finish };

  /** The latest first; one that fails keeps none of the others open. */
  function release(): void {
    closed = true;
    for (const step of releases.splice(0).reverse()) {
      try {
        void Promise.resolve(step()).catch(() => undefined);
      } catch {
        // It had ended before.
      }
    }
  }

  function discard(): void {
    release();
    for (const block of blocks.splice(0)) block.fill(0);
  }

  function finish(): File {
    if (closed) throw new Error('The recording has ended');
    release();
    const samples = new Float32Array(blocks.reduce((sum, { length }) => sum + length, 0));
    let end = 0;
    for (const block of blocks) {
      samples.set(block, end);
      end += block.length;
    }
    discard();
    try {
      return new File([encodeMonoWav(samples)], `沟通录音-${Date.now()}.wav`, {
        type: 'audio/wav',
      });
    } finally {
      samples.fill(0);
    }
  }
}
