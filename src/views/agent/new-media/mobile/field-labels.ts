/** What a field is called where it is chosen: without what its label explains or asks for */
export const shortLabel = (label: string): string =>
  label
    .replace(/（.*$/, '')
    .replace(/\s*\*.*$/, '')
    .replace(/^(请?选择|或快速复用)/, '')
    .trim();
