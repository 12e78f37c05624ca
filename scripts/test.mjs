// `npm test`: everything that must hold before a change lands, on a clone with nothing installed.
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';

import { ensureBrowser, ensurePackages } from './ensure-installed.mjs';

const reports = '.cache/reports';
let passed = 0;
let failed = 0;

/** Runs one step with its output kept together; a red step is counted and the others go on. */
function run(name, command, args) {
  const started = Date.now();
  return new Promise((resolve) => {
    const child = spawn(command, args, {
      env: { ...process.env, NO_COLOR: '1' },
      stdio: ['ignore', 'pipe', 'pipe'],
    });
    const output = [];
    child.stdout.on('data', (chunk) => output.push(chunk));
    child.stderr.on('data', (chunk) => output.push(chunk));
    child.on('close', (code) => {
      const seconds = ((Date.now() - started) / 1000).toFixed(0);
      console.log(`${code === 0 ? 'ok  ' : 'FAIL'} ${name} (${seconds} s)`);
      if (code !== 0) console.log(Buffer.concat(output).toString());
      resolve(code === 0);
    });
  });
}

async function check(name, command, args) {
  if (await run(name, command, args)) passed += 1;
  else failed += 1;
}

/** A test runner's step: its report says how many passed; a runner that fell over counts as one. */
async function tests(name, args, count) {
  const report = `${reports}/${name.replaceAll(' ', '-')}.json`;
  const green = await run(name, 'npx', args(report));
  const [ok, bad] = existsSync(report) ? count(JSON.parse(readFileSync(report, 'utf8'))) : [0, 1];
  passed += ok;
  failed += green ? bad : Math.max(bad, 1);
}

const vitest = (name, project) =>
  tests(
    name,
    (report) => [
      'vitest',
      'run',
      '--project',
      project,
      '--reporter=default',
      '--reporter=json',
      `--outputFile.json=${report}`,
    ],
    (result) => [result.numPassedTests, result.numFailedTests],
  );

ensurePackages();
await ensureBrowser();
rmSync(reports, { force: true, recursive: true });
mkdirSync(reports, { recursive: true });

// These read the code with one processor each, beside what needs several.
const reading = [
  check('format', 'npm', ['run', '--silent', 'format:check']),
  check('lint', 'npm', ['run', '--silent', 'lint']),
  check('types', 'npm', ['run', '--silent', 'types']),
];
await Promise.all([
  vitest('unit tests', 'unit*'),
  check('build', 'npm', ['run', '--silent', 'build']),
  check('container build', 'npm', ['run', '--silent', 'build:container']),
]);
await vitest('component tests', 'browser');
await Promise.all(reading);
process.env.PLAYWRIGHT_JSON_OUTPUT_NAME = `${reports}/journeys.json`;
await tests(
  'journeys',
  () => ['playwright', 'test', '--reporter=list,json'],
  (result) => [result.stats.expected + result.stats.flaky, result.stats.unexpected],
);

console.log(`${passed} passed, ${failed} failed`);
process.exit(failed === 0 && passed > 0 ? 0 : 1);
