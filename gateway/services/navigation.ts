/*
 * Answers which menus, paths and buttons a user has, by matching the fixed page groups against the
 * pages granted to that user.
 */
import { pageGroups } from '../core/pages';
import type { Gateway, GatewayUser } from '../core/types';

/** The grant as the service words it: a menu tree, the paths and the buttons on each. */
export function navigationOf({ pages }: GatewayUser) {
  const menus = pageGroups.flatMap((group, groupIndex) => {
    // A hidden page gets no menu entry, yet its path and buttons stay in the answer.
    const children = Object.entries(group.pages)
      .filter(([path, { hidden }]) => path in pages && !hidden)
      .map(([path, { icon, title }], index) => ({
        icon,
        id: `${path.slice(1).replaceAll('/', '-')}`,
        name: title,
        path,
        sort: (index + 1) * 10,
      }));
    const { icon, path, title } = group;
    const sort = (groupIndex + 1) * 10;
    // A group without a visible page is dropped; the others keep their `sort`, so a gap may
    // remain.
    return children.length > 0
      ? [{ children, icon, id: path.slice(1), name: title, path, sort }]
      : [];
  });
  return {
    applicationCode: 'CORVANE_CRM',
    applicationName: 'Corvane CRM',
    buttons: [...new Set(Object.values(pages).flat())],
    buttonsByPath: pages,
    menus,
    paths: Object.keys(pages),
  };
}

export function registerNavigation(gateway: Gateway) {
  gateway.get('/crm-api/v1/navigation', ({ user }) => navigationOf(user));
}
