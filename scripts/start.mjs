// `npm start` and `npm run dev`: from a fresh clone to a running system.
import { spawn } from 'node:child_process';
import { once } from 'node:events';

import { ensurePackages } from './ensure-installed.mjs';

const [mode, ...rest] = process.argv.slice(2);

// This comes before the gateway starts, as that process loads the `tsx` package.
ensurePackages();
if (mode === 'build') {
  console.log('Building …');
  const builds = ['build', 'build:container'].map((script) =>
    once(
      spawn('npm', ['run', '--silent', script], { stdio: ['ignore', 'ignore', 'inherit'] }),
      'close',
    ),
  );
  // Both builds finish before a failure ends the script; a build killed by a signal closes with
  // code null and gives 1.
  const failed = (await Promise.all(builds)).find(([code]) => code !== 0);
  if (failed) process.exit(failed[0] ?? 1);
}
const args = [
  '--import',
  'tsx',
  'scripts/gateway.ts',
  ...(mode === 'dev' ? ['--dev'] : []),
  ...rest,
];
const child = spawn(process.execPath, args, { stdio: 'inherit' });
child.on('exit', (code) => process.exit(code ?? 0));
// Listening keeps this process alive on a signal, so it ends through the child's exit.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
