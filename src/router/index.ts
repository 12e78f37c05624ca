import { createWebHashHistory } from 'vue-router';

import { createCrmRouter, removeGrantedRoutes } from './create-router';

export { firstNavigationFailed } from './create-router';

export const router = createCrmRouter(createWebHashHistory('/'));

/** Leaves only the routes that need no grant. */
export function resetRoutes(): void {
  removeGrantedRoutes(router);
}
