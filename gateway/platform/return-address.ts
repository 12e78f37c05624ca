/** Pages of the phone container and of development servers on this machine. */
export const localPage = /^(https?|capacitor):\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

/** The sign-in platform sends people back only to the application's own pages. */
export function allowedReturn(address: null | string, request: Request, paths: readonly string[]) {
  if (!address || !URL.canParse(address)) return undefined;
  const { origin, pathname } = new URL(address);
  const known = origin === new URL(request.url).origin || localPage.test(origin);
  return known && paths.includes(pathname) ? address : undefined;
}
