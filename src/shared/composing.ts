/** An input method holds the key; 229 on web views that do not tell of composing. */
export function isComposing(event: KeyboardEvent): boolean {
  return event.isComposing || event.keyCode === 229;
}
