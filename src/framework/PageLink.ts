import { h, inject } from 'vue';
import type { FunctionalComponent } from 'vue';
import { routerKey, stringifyQuery } from 'vue-router';
import type { Router } from 'vue-router';

export type PageAddress = string | { path: string; query?: Record<string, string | undefined> };

// <PageLink to="/sales/leads">线索</PageLink>
/** The router's own link also follows where the user is, anew for each of the many on a page. */
const PageLink: FunctionalComponent<{ to: PageAddress }> = ({ to }, { slots }) => {
  const router = inject(routerKey);
  const follow = (event: MouseEvent) => {
    const { altKey, button, ctrlKey, defaultPrevented, metaKey, shiftKey } = event;
    if (defaultPrevented || button !== 0 || altKey || ctrlKey || metaKey || shiftKey) return;
    event.preventDefault();
    // The router itself tells what goes wrong on the way.
    router?.push(to).catch(() => undefined);
  };
  return h('a', { href: router && hrefOf(router, to), onClick: follow }, slots.default?.());
};
PageLink.props = ['to'];

export default PageLink;

/** The address of a page by its path; the router would look for it among all pages first. */
export function hrefOf({ options }: Router, to: PageAddress): string {
  if (typeof to === 'string') return options.history.createHref(to);
  const query = stringifyQuery(to.query ?? {});
  return options.history.createHref(to.path + (query && `?${query}`));
}
