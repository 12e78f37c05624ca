/*
 * Plays several browser tabs by loading the preferences module afresh over one shared storage.
 */
import { expect, it, vi } from 'vitest';
import { nextTick } from 'vue';

import { memoryStorage } from '../session/session-fixture';

/** The preferences as another tab of the same browser has them. */
async function openTab() {
  // Without this the import would give each tab the same module and the same reactive object.
  vi.resetModules();
  const tab = await import('.');
  tab.initPreferences('test', { app: { name: 'CRM' } });
  return tab;
}

it('keeps the choices of several tabs, until one of them asks for the defaults', async () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const [first, second] = [await openTab(), await openTab()];
  first.preferences.theme.mode = 'dark';
  await nextTick();
  // This tab still holds the light mode from its start. Only its own change goes to storage, so
  // the dark mode stored by the first survives.
  second.preferences.extension.tableDensity = 'compact';
  await nextTick();
  const { extension, theme } = (await openTab()).preferences;
  expect([theme.mode, extension.tableDensity]).toEqual(['dark', 'compact']);

  second.resetPreferences();
  await nextTick();
  expect((await openTab()).preferences).toMatchObject(first.defaultPreferences());
});
