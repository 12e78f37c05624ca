/** A dial link, or nothing for a text that is no phone number. */
export function phoneTelLink(text: null | string | undefined): string {
  const number = (text ?? '').replaceAll(/[\s()-]/g, '');
  return /^\+?\d{5,40}$/.test(number) ? `tel:${number}` : '';
}
