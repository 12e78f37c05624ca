/** Whether something stands in a date field that is no date; the first such field gets the focus. */
export function askForUnreadDate(place: Element | null | undefined): boolean {
  const inputs = [...(place?.querySelectorAll('input') ?? [])];
  const unread = inputs.find(({ validity }) => validity.customError);
  unread?.focus();
  return unread !== undefined;
}
