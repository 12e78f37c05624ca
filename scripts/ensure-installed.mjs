// Runs before anything is installed: only what Node.js itself brings.
import { execFileSync, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';

const lockCopy = 'node_modules/.package-lock.json';

/** Installs the packages when they are missing or older than the lock file asks. */
export function ensurePackages() {
  if (existsSync(lockCopy) && sameVersions()) return;
  console.log('Installing packages …');
  execFileSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { stdio: 'inherit' });
}

function sameVersions() {
  const wanted = JSON.parse(readFileSync('package-lock.json', 'utf8')).packages;
  const present = JSON.parse(readFileSync(lockCopy, 'utf8')).packages;
  return Object.entries(wanted).every(
    ([path, entry]) => path === '' || entry.optional || present[path]?.version === entry.version,
  );
}

/** A browser for tests: the one set or on PATH, else the distribution's (Debian, as root). */
export async function ensureBrowser() {
  const { findBrowser } = await import('./find-browser.mjs');
  if (findBrowser()) return;
  if (!existsSync('/etc/debian_version') || process.getuid?.() !== 0) {
    throw new Error('No browser for the tests: install Chromium or name one in CRM_TEST_BROWSER.');
  }
  console.log('Installing Chromium and Chinese fonts …');
  const quiet = { stdio: ['ignore', 'ignore', 'inherit'] };
  spawnSync('apt-get', ['update'], quiet);
  execFileSync('apt-get', ['install', '-y', 'chromium-headless-shell', 'fonts-noto-cjk'], {
    ...quiet,
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}
