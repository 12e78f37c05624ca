/*
 * Reads the user's marks for a list of to-dos in one request and keeps them in a map, so that each
 * row can find its own by key. A new read empties the map first and makes the answer of an earlier
 * one late.
 */
import { onScopeDispose, ref, shallowRef } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { todoMarkKey } from '@/api/sales/todo-mark-rules';
import { todoMarkStatesApi } from '@/api/sales/todo-marks';
import type { TodoMarkReceipt } from '@/api/sales/todo-mark-rules';
import type { SalesTodo } from '@/api/sales/todo-rules';
import { createTurns } from '@/shared/late-answers';

/** The user's own marks of the to-dos in view; without them every to-do reads as unmarked. */
export function useTodoMarks() {
  const turns = createTurns();
  const marks = shallowRef<ReadonlyMap<string, TodoMarkReceipt>>(new Map());
  const failed = ref(false);
  onScopeDispose(turns.end);

  return { failed, markOf, read };

  function markOf(todo: SalesTodo): TodoMarkReceipt | undefined {
    return marks.value.get(todoMarkKey(todo));
  }

  async function read(todos: readonly SalesTodo[]): Promise<void> {
    const isCurrent = turns.begin();
    failed.value = false;
    marks.value = new Map();
    // An empty list needs no request, but it has already begun a turn, so a slower earlier answer
    // cannot fill the map again.
    if (todos.length === 0) return;
    try {
      const states = await todoMarkStatesApi(
        todos.map(({ entityId, type }) => ({ entityId, type })),
      );
      if (!isCurrent()) return;
      marks.value = new Map(states.map((state) => [todoMarkKey(state.key), state]));
    } catch (error) {
      takeOver(error);
      // A late failure says nothing about the to-dos now in view.
      if (isCurrent()) failed.value = true;
    }
  }
}
