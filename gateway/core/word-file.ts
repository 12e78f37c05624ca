/*
 * Turns document sections into a word-processing file of three archive parts: the content types,
 * one relationship and the document itself. Each section passes through `contentOf`, which gives a
 * paragraph or a table as markup; the pieces are joined in their given order and `zipOf` packs the
 * result. Everything is built as strings, so texts have to go through `paragraphOf`, where they
 * are escaped.
 */
import { columnsCovered } from '../../src/api/document-preview';
import type { DocumentSection } from '../../src/api/document-preview';
import { columnWidths } from './column-widths';
import { escapedXml } from './xml';
import { zipOf } from './zip';

const schemas = 'http://schemas.openxmlformats.org';
const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
/** A sheet of A4, in twentieths of a point */
const page = { height: 16_838, margin: 1134, width: 11_906 };
/**
 * 11906 - 2 * 1134 = 9638, the room that the columns of a table share.
 */
const textWidth = page.width - 2 * page.margin;
const cellMargin = 57;
/**
 * In points. The markup counts in half points, so cells write 9 * 2 = 18; columns are measured in
 * twentieths, 9 * 20 * 1.25 = 225.
 */
const cellSize = 9;
/** Some fonts have wider digits. */
const measuredSize = cellSize * 20 * 1.25;

/** Headings, paragraphs and tables as a file that office programs open. */
export function wordFileOf(sections: readonly DocumentSection[]): Blob {
  const body = sections.map(contentOf).join('');
  const archive = zipOf({
    '[Content_Types].xml': `<Types xmlns="${schemas}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${type}.main+xml"/></Types>`,
    '_rels/.rels': `<Relationships xmlns="${schemas}/package/2006/relationships"><Relationship Id="r1" Type="${schemas}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/document.xml': `<w:document xmlns:w="${schemas}/wordprocessingml/2006/main"><w:body>${body}${pageXml}</w:body></w:document>`,
  });
  return new Blob([archive], { type });
}

/**
 * Has to be the last element of the body, where it holds for the whole document.
 */
const pageXml = `<w:sectPr><w:pgSz w:w="${page.width}" w:h="${page.height}"/><w:pgMar w:top="${page.margin}" w:right="${page.margin}" w:bottom="${page.margin}" w:left="${page.margin}" w:header="708" w:footer="708" w:gutter="0"/></w:sectPr>`;

function contentOf({ headers, heading, kind, rows, text }: DocumentSection): string {
  if (kind !== 'TABLE') return paragraphOf(heading ?? text ?? '', kind === 'HEADING' ? title : '');
  const all = [...(headers ? [headers] : []), ...(rows ?? [])];
  // Without headers and rows the section leaves nothing behind, not even the closing paragraph.
  if (all.length === 0) return '';
  // The markup takes whole twentieths of a point; rounding down cannot make the sum larger than
  // what was measured.
  const widths = columnWidths(all, {
    padding: 2 * cellMargin,
    room: textWidth,
    size: measuredSize,
  }).map(Math.floor);
  const edges = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV']
    .map((edge) => `<w:${edge} w:val="single" w:sz="4"/>`)
    .join('');
  const cells = all.map((row) => {
    const spans = columnsCovered(row, headers);
    let column = 0;
    const drawn = row.map((cell, nth) => {
      // After a first cell over two columns, the next one starts at index 2. `slice` ends with the
      // last column, so `gridSpan` counts only columns that the grid has.
      const covered = widths.slice(column, column + (spans[nth] ?? 1));
      column += covered.length;
      const width = covered.reduce((sum, part) => sum + part, 0);
      const joined = covered.length > 1 ? `<w:gridSpan w:val="${covered.length}"/>` : '';
      const text = paragraphOf(cell ?? '', `<w:sz w:val="${cellSize * 2}"/>`);
      return `<w:tc><w:tcPr><w:tcW w:w="${width}" w:type="dxa"/>${joined}</w:tcPr>${text}</w:tc>`;
    });
    return `<w:tr>${drawn.join('')}</w:tr>`;
  });
  const margins = ['left', 'right']
    .map((side) => `<w:${side} w:w="${cellMargin}" w:type="dxa"/>`)
    .join('');
  const grid = widths.map((width) => `<w:gridCol w:w="${width}"/>`).join('');
  // The empty paragraph keeps a table that follows directly from growing together with this one.
  return `<w:tbl><w:tblPr><w:tblW w:w="${textWidth}" w:type="dxa"/><w:tblBorders>${edges}</w:tblBorders><w:tblLayout w:type="fixed"/><w:tblCellMar>${margins}</w:tblCellMar></w:tblPr><w:tblGrid>${grid}</w:tblGrid>${cells.join('')}</w:tbl>${paragraphOf('')}`;
}

const title = '<w:b/><w:sz w:val="28"/>';

/**
 * Line breaks stay within one paragraph as `w:br`. `look` goes in unescaped, so it must be markup
 * already.
 */
function paragraphOf(text: string, look = ''): string {
  const lines = text
    .split('\n')
    .map((line) => `<w:t xml:space="preserve">${escapedXml(line)}</w:t>`)
    .join('<w:br/>');
  return `<w:p><w:r><w:rPr>${look}</w:rPr>${lines}</w:r></w:p>`;
}
