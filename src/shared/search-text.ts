/**
 * A text as it is compared with what somebody looks for: brackets and letters count the same
 * whichever width and case they are typed in, and spaces do not count.
 */
export const searchText = (text: string): string =>
  text.normalize('NFKC').toLowerCase().replaceAll(/\s+/g, '');
