/*
 * Lays out headings, texts and tables on pages and writes the result as a PDF by hand. `drawText`
 * and `drawTable` share `pages` and `top`, the height at which the next thing starts: they ask
 * `need` for room, draw, then lower `top`. Heights count from the foot of the page upwards, as PDF
 * does, so going down means subtracting. `fileOf` then wraps the marks of each page into numbered
 * objects and adds the index of where each one begins.
 */
import { columnsCovered } from '../../src/api/document-preview';
import type { DocumentSection } from '../../src/api/document-preview';
import { columnWidths, widthOf } from './column-widths';

const page = { height: 842, margin: 56, width: 595 };
const textWidth = page.width - 2 * page.margin;
const padding = 4;

/**
 * The sections as a file for printing. The font is not part of it: every viewer that knows Chinese
 * has one for this name.
 */
export function pdfFileOf(sections: readonly DocumentSection[]): Blob {
  // Starts with one empty page, so `draw` has somewhere to write and a file without sections still
  // has a page.
  const pages: string[][] = [[]];
  let top = page.height - page.margin;

  for (const section of sections) {
    if (section.kind === 'TABLE') drawTable(section);
    else {
      const heading = section.kind === 'HEADING';
      drawText(section.heading ?? section.text ?? '', heading ? 14 : 10.5);
    }
  }
  return fileOf(pages.map((marks) => marks.join('\n')));

  function draw(mark: string) {
    pages.at(-1)?.push(mark);
  }

  /** On to the next page when this much no longer fits. */
  function need(height: number) {
    // `top` starts at 842 - 56 = 786 and may fall to 56, which leaves 730 points for content.
    if (top - height >= page.margin) return;
    pages.push([]);
    top = page.height - page.margin;
  }

  function drawText(text: string, size: number) {
    const lines = linesOf(text, size, textWidth);
    // What somebody signs stays in one piece.
    if (lines.length <= 4) need(lines.length * size * 1.6);
    for (const line of lines) {
      // Paragraphs of five or more lines break between any two lines; for shorter ones this finds
      // the room already made.
      need(size * 1.6);
      top -= size * 1.6;
      write(line, size, page.margin, top + size * 0.4);
    }
    top -= 6;
  }

  function drawTable({ headers, rows = [] }: DocumentSection) {
    const size = 9;
    const all = [...(headers?.length ? [headers] : []), ...rows];
    if (all.length === 0) return;
    const widths = columnWidths(all, { padding: 2 * padding, room: textWidth, size });
    for (const row of all) {
      // A cell may cover several columns; its width is the sum of theirs, and one without a span
      // takes a single column.
      const spans = columnsCovered(row, headers);
      let column = 0;
      const cells = row.map((text, nth) => {
        const covered = widths.slice(column, column + (spans[nth] ?? 1));
        column += covered.length;
        const width = covered.reduce((sum, part) => sum + part, 0);
        return { lines: linesOf(text ?? '', size, width - 2 * padding), width };
      });
      // The cell with the most lines sets the height of the row: two lines give 2 * 9 * 1.5 + 8 =
      // 35 points. The room is asked for the whole row, before any cell is drawn, so that its
      // frames stay on one page.
      const height = Math.max(...cells.map(({ lines }) => lines.length)) * size * 1.5 + 2 * padding;
      need(height);
      let left = page.margin;
      for (const { lines, width } of cells) {
        draw(`${points(left, top - height, width, height)} re S`);
        lines.forEach((line, nth) => {
          // The base of the first line lies 9.9 points below the padding, each further one 13.5
          // lower.
          write(line, size, left + padding, top - padding - size * (1.5 * nth + 1.1));
        });
        left += width;
      }
      top -= height;
    }
    top -= 8;
  }

  function write(text: string, size: number, left: number, base: number) {
    draw(`BT /F1 ${size} Tf ${points(left, base)} Td <${hexOf(text)}> Tj ET`);
  }
}

const points = (...values: number[]) => values.map((value) => value.toFixed(1)).join(' ');

function linesOf(text: string, size: number, width: number): string[] {
  return text
    .replaceAll('\t', ' ')
    .split('\n')
    .flatMap((paragraph) => {
      const lines = [''];
      for (const letter of paragraph) {
        const line = lines.at(-1) ?? '';
        // Breaks between any two letters, not at spaces. An empty line takes its letter however
        // wide, so no blank line comes before it.
        if (line && widthOf(line + letter, size) > width) lines.push(letter);
        else lines[lines.length - 1] = line + letter;
      }
      return lines;
    });
}

/**
 * Four hex digits for each UTF-16 unit, as the font's encoding expects: `A` becomes 0041. This
 * also keeps the page contents plain ASCII.
 */
const hexOf = (text: string) =>
  Array.from({ length: text.length }, (_, index) =>
    text.charCodeAt(index).toString(16).padStart(4, '0'),
  ).join('');

function fileOf(contents: readonly string[]): Blob {
  // Objects 1 to 5 are the catalogue, the page list and the font. Each page takes two numbers,
  // itself and its content: the second page is 8, its content 9.
  const firstPage = 6;
  const pageIds = contents.map((_, nth) => firstPage + nth * 2);
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${contents.length} /Kids [${pageIds.map((id) => `${id} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UTF16-H /DescendantFonts [4 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >> /FontDescriptor 5 0 R /DW 1000 /W [1 95 500] >>',
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 6 /FontBBox [-25 -254 1000 880] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>',
    ...contents.flatMap((content, nth) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${page.width} ${page.height}] /Resources << /Font << /F1 3 0 R >> >> /Contents ${firstPage + nth * 2 + 1} 0 R >>`,
      `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    ]),
  ];
  let file = '%PDF-1.5\n';
  const places = objects.map((object, nth) => {
    // Counts characters where PDF wants bytes, which agree only as long as everything written here
    // is ASCII.
    const place = file.length;
    file += `${nth + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(place).padStart(10, '0')} 00000 n \n`;
  });
  // One more than the objects, for the free entry 0 that heads the index.
  const size = objects.length + 1;
  const end = `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF\n`;
  return new Blob([file, end], { type: 'application/pdf' });
}
