import { encodePathSegment } from '../path-segment';
import { mergeRequestConfig, requestClient } from '../request';
import type { CrmRequestConfig } from '../request';
import type { TodoKey, TodoMark, TodoMarkReceipt } from './todo-mark-rules';

const crmApi = { baseURL: '/crm-api' };
const path = '/v1/workbench-notifications/todo-feedback';

export function submitTodoMarkApi(
  mark: TodoMark,
  config?: CrmRequestConfig,
): Promise<TodoMarkReceipt> {
  return requestClient.post(path, mark, mergeRequestConfig(crmApi, config));
}

/** The user's marks of these to-dos; one that is missing is unmarked. */
export function todoMarkStatesApi(
  keys: readonly TodoKey[],
  config?: CrmRequestConfig,
): Promise<TodoMarkReceipt[]> {
  return requestClient.post(`${path}/states`, { keys }, mergeRequestConfig(crmApi, config));
}

export function todoMarkReceiptApi(
  requestId: string,
  config?: CrmRequestConfig,
): Promise<TodoMarkReceipt> {
  const receipt = `${path}/receipts/${encodePathSegment(requestId)}`;
  return requestClient.get(receipt, mergeRequestConfig(crmApi, config));
}
