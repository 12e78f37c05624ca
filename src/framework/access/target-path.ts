import type { CrmRoute } from '../types';
import { allowedDestination } from './palisk-routes';

/** Whether a notification leads to a page of this application that the user may open. */
export function isSafeTargetPath(path: unknown, routes: readonly CrmRoute[]): path is string {
  if (typeof path !== 'string' || !/^\/(?!\/)/.test(path) || /[\\%]/.test(path)) return false;
  return allowedDestination(path.split('?', 1)[0] ?? '', routes);
}
