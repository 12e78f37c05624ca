import { zlibSync } from 'fflate';

import { crc32 } from './zip';

interface Picture {
  /** Red, green and blue of each colour, one after the other */
  colours: readonly number[];
  height: number;
  /** Row by row, each the place of a colour */
  pixels: Uint8Array;
  /** The first colour is none. */
  transparent?: boolean;
  width: number;
}

/** A picture of at most 256 colours as a file. */
export function pngOf({
  colours,
  height,
  pixels,
  transparent,
  width,
}: Picture): Uint8Array<ArrayBuffer> {
  const rows = new Uint8Array((width + 1) * height);
  for (let y = 0; y < height; y += 1) {
    rows.set(pixels.subarray(y * width, (y + 1) * width), y * (width + 1) + 1);
  }
  return Uint8Array.from([
    ...[0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a],
    // Eight bits a pixel.
    ...chunk('IHDR', [...u32(width), ...u32(height), 8, 3, 0, 0, 0]),
    ...chunk('PLTE', colours),
    ...(transparent ? chunk('tRNS', [0]) : []),
    ...chunk('IDAT', zlibSync(rows)),
    ...chunk('IEND', []),
  ]);
}

function chunk(type: string, data: ArrayLike<number>): number[] {
  const named = Uint8Array.from([...new TextEncoder().encode(type), ...Array.from(data)]);
  return [...u32(data.length), ...named, ...u32(crc32(named))];
}

const u32 = (value: number) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 0xff);
