import { columnsCovered } from '../../src/api/document-preview';
import type { DocumentSection } from '../../src/api/document-preview';
import { escapedXml } from './xml';
import { zipOf } from './zip';

const schemas = 'http://schemas.openxmlformats.org';
const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

/** Headings, paragraphs and tables as a file that office programs open. */
export function wordFileOf(sections: readonly DocumentSection[]): Blob {
  const body = sections.map(contentOf).join('');
  const archive = zipOf({
    '[Content_Types].xml': `<Types xmlns="${schemas}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${type}.main+xml"/></Types>`,
    '_rels/.rels': `<Relationships xmlns="${schemas}/package/2006/relationships"><Relationship Id="r1" Type="${schemas}/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/document.xml': `<w:document xmlns:w="${schemas}/wordprocessingml/2006/main"><w:body>${body}</w:body></w:document>`,
  });
  return new Blob([archive], { type });
}

function contentOf({ headers, heading, kind, rows, text }: DocumentSection): string {
  if (kind !== 'TABLE') return paragraphOf(heading ?? text ?? '', kind === 'HEADING');
  const all = [...(headers ? [headers] : []), ...(rows ?? [])];
  const edges = ['top', 'left', 'bottom', 'right', 'insideH', 'insideV']
    .map((edge) => `<w:${edge} w:val="single" w:sz="4"/>`)
    .join('');
  const cells = all.map((row) => {
    const spans = columnsCovered(row, headers);
    const drawn = row.map((cell, nth) => {
      const span = spans[nth] ?? 1;
      const width = span > 1 ? `<w:tcPr><w:gridSpan w:val="${span}"/></w:tcPr>` : '';
      return `<w:tc>${width}${paragraphOf(cell ?? '')}</w:tc>`;
    });
    return `<w:tr>${drawn.join('')}</w:tr>`;
  });
  return `<w:tbl><w:tblPr><w:tblBorders>${edges}</w:tblBorders></w:tblPr>${cells.join('')}</w:tbl>${paragraphOf('')}`;
}

function paragraphOf(text: string, strong = false): string {
  const look = strong ? '<w:rPr><w:b/><w:sz w:val="28"/></w:rPr>' : '';
  const lines = text
    .split('\n')
    .map((line) => `<w:t xml:space="preserve">${escapedXml(line)}</w:t>`)
    .join('<w:br/>');
  return `<w:p><w:r>${look}${lines}</w:r></w:p>`;
}
