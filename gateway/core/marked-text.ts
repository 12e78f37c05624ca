/** What office programs take for a formula, or for a number of which they keep fifteen digits */
const misread = /^(?:[=+\-@\t\r]|\d{12,}$)/;

/** As a cell of a CSV file, which they then show as it is */
export const markedText = (text: string): string => (misread.test(text) ? `'${text}` : text);

export const unmarkedText = (cell: string): string =>
  cell.startsWith("'") && misread.test(cell.slice(1)) ? cell.slice(1) : cell;
