import { pngOf } from '../../core/png-file';
import { wordPictures } from './word-pictures';

export interface Point {
  x: number;
  y: number;
}

const width = 310;
const height = 155;
const pieceSize = 47;
const glyph = 32;

/** Sky from top to bottom, hills from far to near, sun; then the same in the shade, white and ink. */
const bright: [number, number, number][] = [
  ...Array.from({ length: 16 }, (_, step): [number, number, number] => [
    178 + step * 4,
    212 + step * 2,
    240 - step,
  ]),
  [151, 190, 214],
  [106, 158, 186],
  [64, 122, 140],
  [36, 88, 96],
  [255, 214, 130],
];
const shade = bright.length;
const white = shade * 2;
const ink = white + 1;
const colours = [
  ...bright.flat(),
  ...bright.flat().map((part) => Math.round(part * 0.45)),
  ...[255, 255, 255, 32, 40, 62],
];

/** Hills under a sun; another `season` gives other hills. */
function landscape(season: number): Uint8Array {
  const pixels = new Uint8Array(width * height);
  const sun = { x: 60 + ((season * 71) % 190), y: 34 };
  for (let x = 0; x < width; x += 1) {
    const ridges = [0, 1, 2, 3].map(
      (hill) =>
        62 +
        hill * 24 +
        Math.sin(x / (21 + hill * 9) + season * (hill + 2)) * 11 +
        Math.sin(x / 9 + season + hill) * 3,
    );
    for (let y = 0; y < height; y += 1) {
      const hill = ridges.filter((ridge) => y > ridge).length;
      const sky = Math.hypot(x - sun.x, y - sun.y) < 15 ? 20 : Math.min(15, Math.floor(y / 7));
      pixels[y * width + x] = hill > 0 ? 15 + hill : sky;
    }
  }
  return pixels;
}

/** A square with a knob to the right and a notch above. */
function inPiece(x: number, y: number): boolean {
  const middle = 20;
  if (Math.hypot(x - 39, y - 27) < 7) return true;
  if (Math.hypot(x - middle, y - 8) < 7) return false;
  return x >= 1 && x <= 38 && y >= 8 && y <= 46;
}

/** A picture with a gap, and the piece that fits it, as high as the picture. */
export function puzzlePictures(season: number, gap: Point) {
  const picture = landscape(season);
  const piece = new Uint8Array(pieceSize * height);
  for (let x = 0; x < pieceSize; x += 1) {
    for (let y = 0; y < pieceSize; y += 1) {
      if (!inPiece(x, y)) continue;
      const place = (gap.y + y) * width + gap.x + x;
      const edge = ![-1, 1].every((step) => inPiece(x + step, y) && inPiece(x, y + step));
      piece[(gap.y + y) * pieceSize + x] = edge ? white + 1 : (picture[place] ?? 0) + 1;
      picture[place] = edge ? white : (picture[place] ?? 0) + shade;
    }
  }
  return {
    jigsawImageBase64: base64(
      // The first colour is none, all others move on by one.
      pngOf({
        colours: [0, 0, 0, ...colours],
        height,
        pixels: piece,
        transparent: true,
        width: pieceSize,
      }),
    ),
    originalImageBase64: base64(pngOf({ colours, height, pixels: picture, width })),
  };
}

/** A picture with words at these places. */
export function wordsPicture(season: number, words: readonly (Point & { word: string })[]): string {
  const pixels = landscape(season);
  for (const { word, x, y } of words) {
    const dots = [...(wordPictures[word] ?? '')].flatMap((digit) =>
      [8, 4, 2, 1].map((bit) => (Number.parseInt(digit, 16) & bit) > 0),
    );
    const isInk = (column: number, row: number) =>
      column >= 0 && column < glyph && dots[row * glyph + column] === true;
    for (let row = -1; row <= glyph; row += 1) {
      for (let column = -1; column <= glyph; column += 1) {
        const place = (y - glyph / 2 + row) * width + x - glyph / 2 + column;
        const near = [-1, 0, 1].some((dx) => [-1, 0, 1].some((dy) => isInk(column + dx, row + dy)));
        if (isInk(column, row)) pixels[place] = ink;
        else if (near) pixels[place] = white;
      }
    }
  }
  return base64(pngOf({ colours, height, pixels, width }));
}

function base64(bytes: Uint8Array): string {
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}
