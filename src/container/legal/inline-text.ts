/** A piece of a line with the marks it carries. */
export interface LegalSegment {
  bold?: true;
  /** Still to be filled in by whoever writes the document. */
  placeholder?: true;
  text: string;
}

export interface LinkSegment {
  label: string;
  onClick: () => void;
}

const BOLD_RUN = /\*\*(.+?)\*\*/gs;
const PLACEHOLDER = /(【待[^】]*】)/;

export function parseInlineSegments(text: string): LegalSegment[] {
  const segments: LegalSegment[] = [];
  let end = 0;
  for (const run of text.matchAll(BOLD_RUN)) {
    addPieces(segments, text.slice(end, run.index), false);
    addPieces(segments, run[1] ?? '', true);
    end = run.index + run[0].length;
  }
  addPieces(segments, text.slice(end), false);
  return segments;
}

function addPieces(segments: LegalSegment[], text: string, bold: boolean): void {
  // Every second piece is what the pattern captured.
  for (const [index, piece] of text.split(PLACEHOLDER).entries()) {
    if (!piece) continue;
    segments.push({
      text: piece,
      ...(bold && { bold }),
      ...(index % 2 === 1 && { placeholder: true }),
    });
  }
}

export function plainInlineText(text: string): string {
  return text.replace(BOLD_RUN, '$1').trim();
}
