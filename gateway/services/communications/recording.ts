import { encodeMonoWav } from '../../../src/records/communications/intake/encode-mono-wav';

/** A recording in the pieces that it is written down in */
export interface StoredRecording {
  /** When each piece that was asked for is written down */
  due: Map<number, number>;
  pieces: readonly { begin: number; end: number; sound: () => Uint8Array<ArrayBuffer> }[];
  /** From then on nothing more is written down. */
  stopAt?: number;
  type: string;
}

const HEADER = 44;
const PIECE_SECONDS = 180;

/** Pieces of a WAV file are files of their own; of other files the whole is one. */
export function recordingOf(content: Uint8Array<ArrayBuffer>, type: string): StoredRecording {
  const letters = new TextDecoder().decode(content.subarray(0, 4));
  if (letters !== 'RIFF' || content.length <= HEADER) {
    return { due: new Map(), pieces: [{ begin: 0, end: 0, sound: () => content }], type };
  }
  const perSecond = new DataView(content.buffer, content.byteOffset).getUint32(28, true);
  const size = content.length - HEADER;
  const step = perSecond * PIECE_SECONDS;
  const pieces = Array.from({ length: Math.ceil(size / step) }, (_, nth) => {
    const [begin, end] = [nth * step, Math.min((nth + 1) * step, size)];
    return {
      begin: (begin / perSecond) * 1000,
      end: Math.round((end / perSecond) * 1000),
      sound: () => pieceOf(content, HEADER + begin, HEADER + end),
    };
  });
  return { due: new Map(), pieces, type: 'audio/wav' };
}

function pieceOf(content: Uint8Array<ArrayBuffer>, begin: number, end: number) {
  const piece = new Uint8Array(HEADER + end - begin);
  piece.set(content.subarray(0, HEADER));
  piece.set(content.subarray(begin, end), HEADER);
  const header = new DataView(piece.buffer);
  header.setUint32(4, piece.length - 8, true);
  header.setUint32(40, piece.length - HEADER, true);
  return piece;
}

/** A quiet tone in the place of what was said */
export function sampleRecording(pieces: number): StoredRecording {
  const sound = () => {
    const samples = Float32Array.from({ length: 3 * 16_000 }, (_, nth) => Math.sin(nth / 6) / 8);
    return new Uint8Array(encodeMonoWav(samples));
  };
  const length = PIECE_SECONDS * 1000;
  return {
    due: new Map(),
    pieces: Array.from({ length: pieces }, (_, nth) => ({
      begin: nth * length,
      end: (nth + 1) * length,
      sound,
    })),
    type: 'audio/wav',
  };
}
