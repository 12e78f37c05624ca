/*
 * Checks that separate calls of the composable share the same refs, that the ratio stays between
 * 0.2 and 0.75, and that a reset spares it.
 */
import { expect, it } from 'vitest';

import { useCommanderWorkspace } from './commander-workspace';

it('keeps the ratio within its limits and over a reset', () => {
  const workspace = useCommanderWorkspace();
  // NaN can't be clamped, so it gives the usual third.
  const stored = [0.1, 0.9, Number.NaN, 0.5].map((ratio) => {
    useCommanderWorkspace().setSidebarCommanderRatio(ratio);
    return workspace.sidebarCommanderRatio.value;
  });
  expect(stored).toEqual([0.2, 0.75, 1 / 3, 0.5]);

  workspace.wideModalOpen.value = true;
  workspace.sharedCommanderSessionId.value = 'session-1';
  workspace.resetCommanderWorkspace();
  expect([workspace.wideModalOpen.value, workspace.sharedCommanderSessionId.value]).toEqual([
    false,
    '',
  ]);
  expect(workspace.sidebarCommanderRatio.value).toBe(0.5);
});
