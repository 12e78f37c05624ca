/*
 * Accepts or refuses uploaded pictures by their bytes and draws the reference picture of a
 * workshop as a PNG. checkedPicture first tests the size, then reads the file and lets
 * pictureFacts recognise the format. scenePicture paints rectangles of palette numbers into a
 * pixel array and passes it on to pngOf with the colours.
 */
import { sizeFault } from '../../../src/api/agent/new-media/material-rules';
import { invalid } from '../../core/error';
import { pngOf } from '../../core/png-file';

/** What the bytes themselves say; the type that an upload names is only the uploader's word. */
function pictureFacts(bytes: Uint8Array) {
  const starts = (...start: number[]) => start.every((byte, at) => bytes[at] === byte);
  // Offset and length are passed because a byte array may cover only part of its buffer.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (starts(0x89, 0x50, 0x4e, 0x47)) {
    // A PNG header holds width at byte 16 and height at byte 20, four bytes each. Reading them
    // needs at least 24 bytes, which the caller's length test ensures; a shorter view would throw
    // a RangeError.
    return { heightPx: view.getUint32(20), mimeType: 'image/png', widthPx: view.getUint32(16) };
  }
  const unknownSize = { heightPx: null, widthPx: null };
  // A JPEG has no fixed place for its size, so it stays null.
  if (starts(0xff, 0xd8, 0xff)) return { ...unknownSize, mimeType: 'image/jpeg' };
  // WAV files open with the same four bytes, so the letters W and E at 8 and 9 are needed as well.
  const isWebp = starts(0x52, 0x49, 0x46, 0x46) && bytes[8] === 0x57 && bytes[9] === 0x45;
  return isWebp ? { ...unknownSize, mimeType: 'image/webp' } : undefined;
}

/** An uploaded picture, or the reason why it is none */
export async function checkedPicture(file: File, megabytes = 10) {
  const refused = (text: string) => invalid({ file: text }, `《${file.name}》${text}`);
  // Comes before the bytes are read, so an oversized file is not copied into memory.
  const tooLarge = sizeFault(file, megabytes);
  if (tooLarge) throw refused(tooLarge);
  const picture = new Uint8Array(await file.arrayBuffer());
  const facts = picture.length > 24 ? pictureFacts(picture) : undefined;
  if (!facts) throw refused('不是 PNG、JPG 或 WebP 图片。');
  return { ...facts, picture };
}

/** An empty workshop: wall, window, bench and floor, tinted by a number */
export function scenePicture(tint: number): Uint8Array<ArrayBuffer> {
  const [width, height] = [270, 480];
  const pixels = new Uint8Array(width * height);
  // Right and bottom are exclusive, and later rectangles cover earlier ones. Pixels nobody paints
  // stay 0, the wall.
  const paint = (x: number, y: number, right: number, bottom: number, colour: number) => {
    for (let row = y; row < bottom; row += 1) {
      pixels.fill(colour, row * width + x, row * width + right);
    }
  };
  paint(0, 330, width, height, 1);
  paint(36, 70, 234, 200, 2);
  // A strip of wall colour splits the window into two panes, each 96 pixels wide.
  paint(132, 70, 138, 200, 0);
  paint(60, 290, 210, 304, 3);
  paint(74, 304, 84, 380, 3);
  paint(186, 304, 196, 380, 3);
  paint(110, 262, 160, 290, 4);
  // Stays between 0 and 39 for tints from 0 up, which keeps each colour value within a byte. A
  // tint of 4 gives 148 % 40 = 28.
  const warm = (tint * 37) % 40;
  return pngOf({
    colours: [
      [196 + warm, 200, 204],
      [126 + warm, 120, 112],
      [236, 240, 226 - warm],
      [92, 82 + warm, 74],
      [58, 96 + warm, 120],
    ].flat(),
    height,
    pixels,
    width,
  });
}
