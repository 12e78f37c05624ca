/** One thing that is only read. */
export interface Fact {
  label: string;
  /** Empty, it reads "—". */
  value?: null | string;
  /** Takes the whole width of a list in two columns. */
  wide?: boolean;
}

/** Dates, codes and amounts, which are not broken at the end of a line. */
export function isFigure(text: null | string | undefined): boolean {
  return Boolean(text) && /^[\u0020-\u007E年月日¥·—]+$/.test(text ?? '');
}
