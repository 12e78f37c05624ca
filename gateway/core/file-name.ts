/** A text as the name of a file or folder on every system, of which Windows refuses the most */
export const fileNameOf = (text: string): string =>
  text.replace(/[\\/:*?"<>|\p{Cc}]/gu, '-').replace(/[. ]+$/, '') || '-';
