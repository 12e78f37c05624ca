import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

/** The shell without a window starts in half the time. */
const names = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome',
];

/**
 * The browser that tests run in: the one set in CRM_TEST_BROWSER, else the first found on PATH.
 * @returns {string | undefined}
 */
export function findBrowser() {
  const chosen = process.env.CRM_TEST_BROWSER;
  if (chosen) return chosen;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isExecutable);
}

/** @param {string} path */
function isExecutable(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * How tests launch it: their pages live for seconds, and what V8 prepares beside them for longer
 * runs costs more than it brings.
 * @param {string[]} args
 */
export const testLaunch = (args = []) => ({
  args: ['--js-flags=--single-threaded --no-opt', ...args],
  executablePath: findBrowser(),
});
