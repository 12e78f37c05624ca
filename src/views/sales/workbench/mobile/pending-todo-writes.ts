/*
 * Keeps unconfirmed assignments and marks in two module-level maps that belong to one user at a
 * time. The exported functions all reach their map through `of`, which empties both when the
 * identity differs from the last one, before anything is read or written.
 */
import type { AssignCommand } from '@/api/sales/assignment-suggestions';
import type { TodoMark } from '@/api/sales/todo-mark-rules';

/** An assignment whose outcome is not confirmed. */
export type PendingTodoAssignment = AssignCommand;

const assignments = new Map<string, PendingTodoAssignment>();
const marks = new Map<string, TodoMark>();
let owner = '';

/** They outlast sheet and screen, until another user comes or the page is loaded anew. */
function of<T>(entries: Map<string, T>, identity: string): Map<string, T> {
  // A read is enough to switch the owner: reading as B drops what A left, and returning to A does
  // not bring it back.
  if (identity !== owner) {
    assignments.clear();
    marks.clear();
    owner = identity;
  }
  return entries;
}

function keep<T>(entries: Map<string, T>, key: string, request: null | T): void {
  // null removes the entry; deleting a key that is absent does nothing.
  if (request) entries.set(key, request);
  else entries.delete(key);
}

export function readPendingTodoAssignment(
  identity: string,
  itemKey: string,
): null | PendingTodoAssignment {
  return of(assignments, identity).get(itemKey) ?? null;
}

export function writePendingTodoAssignment(
  identity: string,
  itemKey: string,
  request: null | PendingTodoAssignment,
): void {
  keep(of(assignments, identity), itemKey, request);
}

export function readPendingTodoMark(identity: string, markKey: string): null | TodoMark {
  return of(marks, identity).get(markKey) ?? null;
}

export function writePendingTodoMark(
  identity: string,
  markKey: string,
  request: null | TodoMark,
): void {
  keep(of(marks, identity), markKey, request);
}
