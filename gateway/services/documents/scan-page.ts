/*
 * Draws a scanned page as a PNG with a palette. Bars in place of text come first, then seals,
 * signatures and alterations, each overwriting what lies beneath. The boxes hold fractions of the
 * page, which the drawing functions scale to pixels.
 */
import type { ComplianceCheck, ScanBox } from '../../../src/api/sales/contract-compliance';
import { pngOf } from '../../core/png-file';

const width = 720;
const height = 1018;
/** White paper, grey print, red ink of a seal, blue ink of a pen */
const colours = [255, 255, 255, 148, 150, 154, 206, 48, 52, 38, 62, 150];

/** A picture of one page, with what was found on it in its place. */
export function scanPageOf(
  { handwrittenAlterations, seals, signatures }: ComplianceCheck,
  pageNo: number,
): Blob {
  // The array starts as zeros, the index of white, so only ink has to be drawn.
  const pixels = new Uint8Array(width * height);
  const dot = (x: number, y: number, colour: number) => {
    // Pixels lie row by row, so an x beyond the right edge would land in the next row.
    pixels[Math.round(y) * width + Math.round(x)] = colour;
  };
  const onPage = (mark: { pageNo: number }) => mark.pageNo === pageNo;

  // A later page with a seal gets 18 lines and ends near y = 534, which leaves its lower part
  // empty; 34 lines reach down to about 950.
  const lines = pageNo > 1 && seals.some(onPage) ? 18 : 34;
  for (let line = 0; line < lines; line += 1) {
    const end = width - 80 - ((line * 137 + pageNo * 61) % 5 === 0 ? 260 : 0);
    for (let x = 80; x < end; x += 1) {
      // Thirteen dots of print and four of gap look like words.
      if ((x - 80) % 17 < 13) for (let y = 0; y < 9; y += 1) dot(x, 84 + line * 26 + y, 1);
    }
  }
  for (const { bbox } of seals.filter(onPage)) drawSeal(bbox);
  for (const { bbox, signaturePresent } of signatures.filter(onPage)) {
    if (signaturePresent) drawStroke(bbox);
  }
  for (const { bbox } of handwrittenAlterations.filter(onPage)) drawStroke(bbox);
  return new Blob([pngOf({ colours, height, pixels, width })], { type: 'image/png' });

  function drawSeal({ x1, x2, y1, y2 }: ScanBox) {
    const [middleX, middleY] = [((x1 + x2) / 2) * width, ((y1 + y2) / 2) * height];
    // Half the shorter side of the box in pixels, less a margin of 4. A box 0.24 wide and 0.17
    // high gives 86.4 - 4 = 82.4.
    const radius = Math.min(x2 - x1, ((y2 - y1) * height) / width) * (width / 2) - 4;
    for (let x = -radius; x <= radius; x += 1) {
      for (let y = -radius; y <= radius; y += 1) {
        const distance = Math.hypot(x, y);
        const ring = distance <= radius && distance > radius - 5;
        // The absolute sine of 2.5 times the angle peaks five times per turn, which gives five
        // rays.
        const star = distance < radius / 3 && Math.abs(Math.sin(Math.atan2(y, x) * 2.5)) > 0.5;
        if (ring || star) dot(middleX + x, middleY + y, 2);
      }
    }
  }

  function drawStroke({ x1, x2, y1, y2 }: ScanBox) {
    const reach = ((y2 - y1) * height) / 2 - 3;
    // Steps of a fifth of a pixel keep the steep parts of the curve closed.
    for (let x = x1 * width; x < x2 * width; x += 0.2) {
      const y = ((y1 + y2) / 2) * height + reach * Math.sin(x / 9) * Math.cos(x / 31);
      for (let pen = 0; pen < 3; pen += 1) dot(x, y + pen, 3);
    }
  }
}
