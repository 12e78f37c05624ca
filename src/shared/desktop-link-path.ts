const MAX_LENGTH = 200;

/** A route path of this application: no origin, no query, nothing that could lead elsewhere. */
export function isDesktopLinkPath(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length <= MAX_LENGTH &&
    /^(?:\/[\w-]{1,64}){1,8}$/.test(value)
  );
}

/** The page that a reminder was sent for; none for any other reminder, nor for a path that leads elsewhere. */
export function desktopLinkPath(reminder: { itemType: string; linkPath?: string }): null | string {
  const { itemType, linkPath } = reminder;
  return itemType === 'DESKTOP_LINK' && isDesktopLinkPath(linkPath) ? linkPath : null;
}
