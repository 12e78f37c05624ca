import { createCache } from 'ant-design-vue';

/**
 * The control kit forgets the styles of a control with its last instance and works them out again
 * at the next, on every change of page. Here they last as long as their style element.
 */
export function createLastingStyles() {
  const cache = createCache();
  const update = cache.update.bind(cache);
  cache.update = (keys, change) => {
    const path = typeof keys === 'string' ? keys : keys.join('%');
    if (!path.startsWith('style%')) return update(path, change);
    // An entry is the number of its users and the worked-out style.
    update(path, (before) => {
      const current = before?.[0] === 0 && !isInPage(before[1]) ? null : before;
      return change(current) ?? (current && [0, current[1]]);
    });
  };
  return cache;
}

/** A change of theme removes the elements of the old one. */
function isInPage([, , hash]: unknown[]): boolean {
  return document.head.querySelector(`style[data-css-hash="${String(hash)}"]`) !== null;
}
