/*
 * Checks that taking single fields into a snapshot leaves other edits counted as changes.
 */
import { expect, test } from 'vitest';
import { computed, reactive } from 'vue';

import { createFormSnapshot } from './form-snapshot';

test('a prefilled field counts as unchanged, what was typed meanwhile does not', () => {
  const model = reactive({ number: '', name: '', reason: undefined as string | undefined });
  const snapshot = createFormSnapshot(model);
  const shown = computed(snapshot.differs);
  model.number = 'KH-1';
  expect(shown.value).toBe(true);
  // Only the snapshot changes here, not the model, so the computed value must also track the
  // snapshot's text.
  snapshot.take(['number']);
  expect(shown.value).toBe(false);

  model.name = '云杉';
  model.number = 'KH-2';
  snapshot.take(['number']);
  expect(snapshot.differs()).toBe(true);
  snapshot.restore();
  // KH-2 was taken and stays; the name was not and returns to empty.
  expect(model).toEqual({ number: 'KH-2', name: '', reason: undefined });
  expect(snapshot.differs()).toBe(false);
});
