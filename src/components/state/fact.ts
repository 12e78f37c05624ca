/** One thing that is only read. */
export interface Fact {
  label: string;
  /** Empty, it reads "—". */
  value?: null | string;
  /** Takes the whole width of a list in two columns. */
  wide?: boolean;
}

/** Dates, also from one to another, codes and amounts: not broken at the end of a line. */
export function isFigure(text: null | string | undefined): boolean {
  return Boolean(text) && /^[\u0020-\u007E年月日第期到至¥·—]+$/.test(text ?? '');
}

/** What is longer than a date with its time ends a line at its blanks, and never between those two. */
export function figureParts(text: null | string | undefined): string[] {
  return text && text.length > 16 && isFigure(text) ? text.split(/(?<= )(?!\d{2}:\d{2})/) : [];
}
