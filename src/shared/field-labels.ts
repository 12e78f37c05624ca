/** In the label of what has to be filled in, where its form does not say so */
export const STAR = /\s*\*(?=$|（)/;

/** What a field is called where it is chosen: without what its label explains or asks for */
export const shortLabel = (label: string): string =>
  label
    .replace(STAR, '')
    .replace(/（.*$/, '')
    .replace(/^(请?选择|或快速复用)/, '')
    .trim();

/** Said at a field that is still empty */
export const missingText = (label: string, isChosen: boolean): string =>
  `请${isChosen ? '选择' : '填写'}${shortLabel(label)}。`;
