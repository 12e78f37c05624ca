/** Refuses a route that no call would ever reach, since an earlier pattern takes all of its addresses. */
export function createRouteOrder() {
  const known: { method: string; path: string }[] = [];

  return {
    add(method: string, path: string): void {
      const earlier = known.find((route) => route.method === method && hides(route.path, path));
      if (earlier) {
        throw new Error(`${method} ${path} is never reached: register it before ${earlier.path}`);
      }
      known.push({ method, path });
    },
  };
}

function hides(earlier: string, later: string): boolean {
  const parts = earlier.split('/');
  const wanted = later.split('/');
  const open = parts.at(-1) === '*';
  if (open) parts.pop();
  if (open ? wanted.length < parts.length : wanted.length !== parts.length) return false;
  return parts.every((part, index) => /^:\w+$/.test(part) || part === wanted[index]);
}
