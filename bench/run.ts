/*
 * Measures pages, gestures and the record table one after another and prints a line for each
 * figure, ending in ok or MISSED. One server and one browser serve the whole run, and each
 * measurement is awaited before the next so that they do not compete for the processor. The
 * figures go through a single printer that compares the raw value, not the rounded text, with its
 * aim. A missed aim is only printed, and the run goes on.
 */
import { parseArgs } from 'node:util';

import { chromium } from 'playwright';

import { findBrowser } from '../scripts/find-browser.mjs';
import { measureHeap, measureMove, measurePage } from './measure';
import { moves, pages } from './pages';
import { measureRecordTable } from './record-table';
import { startServer } from './server';

const rowsAim = 5;
const farAim = 700;
const taskAim = 100;
const heapAim = 1.1;

/** `--beside` also measures the earlier build in that folder, `--only` leaves the rest out. */
const { beside, only = '' } = parseArgs({
  options: { beside: { type: 'string' }, only: { type: 'string' } },
}).values;
/**
 * The text may stand anywhere in the name and in any case: "phone" keeps "Customers, phone" and
 * leaves out "Record table".
 */
const asked = ({ name }: { name: string }) => name.toLowerCase().includes(only.toLowerCase());

const server = await startServer(beside);
const browser = await chromium.launch({
  // Whoever looks on asks for the line that each request came from; scripts are parsed again for it.
  args: ['--js-flags=--no-enable-lazy-source-positions'],
  executablePath: findBrowser(),
});
console.log('\nCPU four times slower; the floor is a plain HTML page with the same lines');
console.log('From afar: full speed, a round trip of 60 ms, 20 Mbit/s\n');

for (const page of pages.filter(asked)) {
  const { far, floor, script, slow } = await measurePage(browser, server, page);
  const { name, scriptAim } = page;
  tell(`${name}: script`, `${script.toFixed(0)} KB`, scriptAim, script, 'KB');
  // 1200 ms over a floor of 300 ms gives 4.0, which is within the aim of 5. As both were taken on
  // the same machine, its own speed weighs less.
  const ratio = slow.now / floor;
  const times = `${ratio.toFixed(1)} × floor (${slow.now.toFixed(0)} : ${floor.toFixed(0)} ms)`;
  tell(`${name}: rows stand`, times + change(slow), rowsAim, ratio, '× floor');
  tell(`${name}: from afar`, `${far.now.toFixed(0)} ms${change(far)}`, farAim, far.now, 'ms');
}
for (const move of moves.filter(asked)) {
  // Looked up among all pages, not just those asked for, as `--only` may match a gesture without
  // matching its page.
  const page = pages.find(({ name }) => name === move.on);
  if (!page) throw new Error(`No page is called "${move.on}"`);
  const task = await measureMove(browser, server, page, move);
  // 0 means that no task reached 50 ms, the least that the browser reports as a long task.
  const longest = task ? `${task.toFixed(0)} ms` : 'below 50 ms';
  tell(`${move.name}: longest task`, longest, move.taskAim ?? taskAim, task, 'ms');
  if (move.heap) {
    const growth = await measureHeap(browser, server, page, move);
    tell(`${move.name}: heap, 100 : 10 times`, growth.toFixed(2), heapAim, growth);
  }
}
if (asked({ name: 'Record table' })) {
  const { letter, stands } = await measureRecordTable(browser);
  const size = 'Record table, 100 × 10';
  tell(`${size}: opened again, full speed`, `${stands.toFixed(0)} ms`, 250, stands, 'ms');
  tell(`${size}: letter typed beside it`, `${letter.toFixed(0)} ms`, 50, letter, 'ms');
}
await browser.close();
await server.close();

function tell(what: string, measured: string, aim: number | undefined, value: number, unit = '') {
  const wanted = aim === undefined ? '' : `${aim} ${unit}`;
  // A figure without an aim counts as ok, and so does one that equals its aim.
  const met = aim === undefined || value <= aim;
  const cells = [what.padEnd(52), measured.padEnd(46), wanted.padEnd(9)];
  console.log(`${cells.join('  ')}  ${met ? 'ok' : 'MISSED'}`);
}

/**
 * 800 before and 600 now give ", was 800 (−25 %)". Without an earlier time nothing is added.
 */
function change({ earlier, now }: { earlier?: number; now: number }): string {
  return earlier ? `, was ${earlier.toFixed(0)} (${percent(now / earlier - 1)})` : '';
}

function percent(part: number): string {
  return `${part > 0 ? '+' : '−'}${Math.abs(part * 100).toFixed(0)} %`;
}
