let handler: (() => void) | undefined;

/** The one listener for opening record drawers; a later call replaces it. */
export function setRecordDrawerOpenHandler(next: () => void): void {
  handler = next;
}

export function notifyRecordDrawerOpen(): void {
  handler?.();
}
