/*
 * Covers how column settings are read, changed, stored and applied to a table. A storage kept in
 * memory stands in for the browser's, so cases can look at the raw text, make writing fail, or let
 * two states share it as two windows would. Fake timers drive the deferred write. Where nothing
 * should change, the cases use toBe, as the functions then return the very object they were given.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

import {
  applyColumnSettings,
  columnSettingRows,
  createColumnSettings,
  moveColumn,
  setColumnVisible,
  setColumnWidth,
} from './crm-table-settings';

/**
 * Has to equal the storage prefix of the module followed by the page key used below.
 */
const STORED = 'corvane-crm.table-columns.v1:sales.leads';
const none = { hidden: [], order: [], widths: {} };
/**
 * The two fixed columns stand at the far ends, so a result that begins with them proves they were
 * moved.
 */
const columns = ['actions', 'name', 'status', 'owner', 'select'].map((key) => ({
  key,
  title: key,
}));

/**
 * Exposes the map behind it as kept, and setItem as a mock that a case can count or replace.
 */
function memoryStorage(items: Record<string, string> = {}) {
  const kept = new Map(Object.entries(items));
  return {
    getItem: (key: string) => kept.get(key) ?? null,
    kept,
    removeItem: (key: string) => kept.delete(key),
    setItem: vi.fn((key: string, value: string) => kept.set(key, value)),
  } as unknown as Storage & { kept: Map<string, string>; setItem: ReturnType<typeof vi.fn> };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('what was stored is cleaned when read', () => {
  const stored = {
    hidden: ['actions', 'x', 'x', 3],
    order: ['b', 'a', 'b'],
    widths: { a: 20, b: 1000, c: 'wide', d: 100.6 },
  };
  const state = createColumnSettings(
    'sales.leads',
    memoryStorage({ [STORED]: JSON.stringify(stored) }),
  );
  // The fixed column, the doubles and the values of a wrong type are gone; 20 is raised to 64,
  // 1000 lowered to 640 and 100.6 rounded to 101.
  expect(state.settings.value).toEqual({
    hidden: ['x'],
    order: ['b', 'a'],
    widths: { a: 64, b: 640, d: 101 },
  });
});

test('damaged storage leaves the columns as declared, and stays until the next change', () => {
  const storage = memoryStorage({ [STORED]: '{broken' });
  const state = createColumnSettings('sales.leads', storage);
  expect(state.settings.value).toEqual(none);
  // Reading alone must not repair or remove the damaged text.
  expect(storage.kept.get(STORED)).toBe('{broken');
  state.update(setColumnVisible(state.settings.value, 'owner', false));
  expect(storage.kept.get(STORED)).toBe('{"hidden":["owner"],"order":[],"widths":{}}');
  // Settings without content are stored by removing the key, not as empty lists.
  state.reset();
  expect(storage.kept.has(STORED)).toBe(false);
});

test('a drag is written once, when it rests; a failing storage changes nothing for the page', () => {
  const storage = memoryStorage();
  const state = createColumnSettings('sales.leads', storage);
  // The pauses of 150 ms are shorter than the delay of 200, so each new width restarts the wait.
  for (const width of [100, 120, 140]) {
    state.update(setColumnWidth(state.settings.value, 'name', width), { defer: true });
    vi.advanceTimersByTime(150);
  }
  expect(storage.setItem).not.toHaveBeenCalled();
  // Completes the 200 ms since the last width, so just that one is written.
  vi.advanceTimersByTime(50);
  expect(storage.setItem).toHaveBeenCalledOnce();
  expect(storage.kept.get(STORED)).toContain('"name":140');

  storage.setItem.mockImplementation(() => {
    throw new Error('quota');
  });
  state.update(setColumnWidth(state.settings.value, 'name', 200));
  // The second change must keep the first, although neither could be stored.
  state.update(setColumnWidth(state.settings.value, 'owner', 120));
  expect(state.settings.value.widths).toEqual({ name: 200, owner: 120 });
});

test('two windows arrange the same columns without undoing each other', () => {
  const storage = memoryStorage();
  // Both read the storage while it is still empty, so each starts without knowing of the other.
  const [one, other] = [0, 1].map(() => createColumnSettings('sales.leads', storage));
  if (!one || !other) throw new Error('No windows');
  one.update(setColumnVisible(one.settings.value, 'owner', false));
  // This state has not seen the hidden owner yet; its write has to keep it and take it over.
  other.update(setColumnWidth(other.settings.value, 'name', 200));
  // Moving works on the rows name, status, owner, and stores the full order.
  one.update(moveColumn(columns, one.settings.value, 'status', -1));
  // Works only because the previous write of this state took over the hidden owner; otherwise it
  // would already count as visible.
  other.update(setColumnVisible(other.settings.value, 'owner', true));
  expect(JSON.parse(storage.kept.get(STORED) ?? '')).toEqual({
    hidden: [],
    order: ['status', 'name', 'owner'],
    widths: { name: 200 },
  });
  one.reset();
  expect(storage.kept.has(STORED)).toBe(false);
});

describe('the shown columns', () => {
  test('begin with the fixed ones, then follow the order of the user', () => {
    // "gone" matches no column and is passed over; name is missing from the order and so comes
    // after owner.
    const settings = { hidden: ['status'], order: ['gone', 'owner'], widths: { owner: 200 } };
    expect(applyColumnSettings(columns, settings, { resizable: true })).toEqual([
      { fixed: 'left', key: 'actions', title: 'actions' },
      { key: 'select', title: 'select' },
      { key: 'owner', minWidth: 64, resizable: true, title: 'owner', width: 200 },
      { key: 'name', minWidth: 64, resizable: true, title: 'name' },
    ]);
  });

  test('move by one place and not beyond the ends', () => {
    expect(moveColumn(columns, none, 'status', 1).order).toEqual(['name', 'owner', 'status']);
    expect(moveColumn(columns, none, 'name', -1)).toBe(none);
    expect(moveColumn(columns, none, 'owner', 1)).toBe(none);
    expect(moveColumn(columns, none, 'actions', 1)).toBe(none);
  });

  test('that are pinned stand first and stay there', () => {
    // Owner is declared after name and status but has to come before both.
    const pinning = columns.map((column) => ({ ...column, pinned: column.key === 'owner' }));
    expect(columnSettingRows(pinning, none).map(({ key }) => key)).toEqual([
      'owner',
      'name',
      'status',
    ]);
    expect(moveColumn(pinning, none, 'owner', 1)).toBe(none);
    expect(moveColumn(pinning, none, 'name', -1)).toBe(none);
    // A move among the others writes the pinned column into the order as well.
    expect(moveColumn(pinning, none, 'name', 1).order).toEqual(['owner', 'status', 'name']);
  });

  test('never lose the actions or the selection', () => {
    expect(setColumnVisible(none, 'actions', false)).toBe(none);
    expect(setColumnWidth(none, 'select', 100)).toBe(none);
    // Clamping would let NaN through, so it has to be refused earlier.
    expect(setColumnWidth(none, 'name', Number.NaN)).toBe(none);
    // Hiding twice must leave one entry, or showing the column once would not undo it.
    const hidden = setColumnVisible(setColumnVisible(none, 'name', false), 'name', false);
    expect(columnSettingRows(columns, hidden)[0]).toMatchObject({ key: 'name', visible: false });
    expect(setColumnVisible(hidden, 'name', true)).toEqual(none);
  });
});
