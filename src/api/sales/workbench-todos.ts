/*
 * Fetches the sales to-do snapshot with one GET, merging its own base URL and query with the
 * caller's optional config.
 */
import { mergeRequestConfig, requestClient } from '../request';
import type { CrmRequestConfig } from '../request';
import type { SalesTodoQuery, SalesTodoSnapshot } from './todo-rules';

export function querySalesTodosApi(
  params: SalesTodoQuery,
  config?: CrmRequestConfig,
): Promise<SalesTodoSnapshot> {
  const own = { baseURL: '/crm-api', params };
  return requestClient.get('/v1/sales-workbench/todos', mergeRequestConfig(own, config));
}
