/*
 * Submits a mark on a to-do, reads the marks of several to-dos and looks up a receipt by request
 * id, all under one path and with the base path '/crm-api'.
 */
import { encodePathSegment } from '../path-segment';
import { requestClient } from '../request';
import type { TodoKey, TodoMark, TodoMarkReceipt } from './todo-mark-rules';

const crmApi = { baseURL: '/crm-api' };
const path = '/v1/workbench-notifications/todo-feedback';

export function submitTodoMarkApi(mark: TodoMark): Promise<TodoMarkReceipt> {
  return requestClient.post(path, mark, crmApi);
}

/** The user's marks of these to-dos; one that is missing is unmarked. */
export function todoMarkStatesApi(keys: readonly TodoKey[]): Promise<TodoMarkReceipt[]> {
  // A read sent as a POST, so that the keys travel in the body.
  return requestClient.post(`${path}/states`, { keys }, crmApi);
}

export function todoMarkReceiptApi(requestId: string): Promise<TodoMarkReceipt> {
  const receipt = `${path}/receipts/${encodePathSegment(requestId)}`;
  return requestClient.get(receipt, crmApi);
}
