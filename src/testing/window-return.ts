import { onTestFinished, vi } from 'vitest';

/** The window is out of sight for so many minutes, in which `meanwhile` happens. */
export function comeBackAfter(minutes: number, meanwhile: () => void): void {
  const shown = vi.spyOn(document, 'visibilityState', 'get');
  const now = vi.spyOn(Date, 'now');
  onTestFinished(() => {
    shown.mockRestore();
    now.mockRestore();
  });
  const turn = (state: DocumentVisibilityState) => {
    shown.mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  turn('hidden');
  meanwhile();
  now.mockReturnValue(Date.now() + minutes * 60 * 1000);
  turn('visible');
}
