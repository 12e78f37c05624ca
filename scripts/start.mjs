// `npm start` and `npm run dev`: from a fresh clone to a running system.
import { spawn, spawnSync } from 'node:child_process';

import { ensurePackages } from './ensure-installed.mjs';

const [mode, ...rest] = process.argv.slice(2);

ensurePackages();
if (mode === 'build') {
  console.log('Building …');
  const { status } = spawnSync('npm', ['run', '--silent', 'build'], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  if (status !== 0) process.exit(status ?? 1);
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
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
