import { defineComponent } from 'vue';
import type { Component } from 'vue';

const pages = new Map<string, Component>();

/**
 * A wrapper that bears the name of a route. Kept-alive pages are known by component name, and
 * every page in a file `index.vue` would bear the same one.
 */
export function keptPage(routeName: string): Component {
  let page = pages.get(routeName);
  if (!page) {
    page = defineComponent({
      name: routeName,
      setup:
        (_props, { slots }) =>
        () =>
          slots.default?.(),
    });
    pages.set(routeName, page);
  }
  return page;
}
