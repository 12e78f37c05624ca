/**
 * A text as it is compared with what somebody looks for: brackets and letters count the same
 * whichever width and case they are typed in, and spaces do not count.
 */
export const searchText = (text: string): string =>
  text.normalize('NFKC').toLowerCase().replaceAll(/\s+/g, '');

/** More choices than anybody looks through: they are searched. */
export const isLongList = ({ length }: readonly unknown[]): boolean => length > 20;

/** Whether one of the texts holds what somebody looks for; nothing is looked for in all of them. */
export function matchesKeyword(
  texts: readonly (null | string | undefined)[],
  keyword: string,
): boolean {
  const wanted = searchText(keyword);
  return !wanted || texts.some((text) => searchText(text ?? '').includes(wanted));
}
