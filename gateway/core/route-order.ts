interface Route {
  /** What each part of an address has to be; `undefined` takes anything. */
  parts: readonly (string | undefined)[];
  path: string;
}

/** Refuses a route that no call would ever reach, since an earlier pattern takes all of its addresses. */
export function createRouteOrder() {
  /** By method and number of parts, as others can't hide each other. */
  const closed = new Map<string, Route[]>();
  const open: (Route & { method: string })[] = [];

  return {
    add(method: string, path: string): void {
      const wanted = path.split('/');
      const endsOpen = wanted.at(-1) === '*';
      const key = `${method} ${wanted.length}`;
      const alike = closed.get(key) ?? [];
      const earlier =
        alike.find((route) => takes(route, wanted)) ??
        open.find((route) => route.method === method && takes(route, wanted));
      if (earlier) {
        throw new Error(`${method} ${path} is never reached: register it before ${earlier.path}`);
      }
      const parts = (endsOpen ? wanted.slice(0, -1) : wanted).map((part) =>
        /^:\w+$/.test(part) ? undefined : part,
      );
      if (endsOpen) open.push({ method, parts, path });
      else closed.set(key, [...alike, { parts, path }]);
    },
  };
}

const takes = ({ parts }: Route, wanted: readonly string[]) =>
  wanted.length >= parts.length &&
  parts.every((part, index) => part === undefined || part === wanted[index]);
