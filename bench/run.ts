import { chromium } from 'playwright';

import { findBrowser } from '../scripts/find-browser.mjs';
import { measureHeap, measureMove, measurePage } from './measure';
import { moves, pages } from './pages';
import { measureRecordTable } from './record-table';
import { startServer } from './server';

interface Row {
  aim: string;
  met: boolean;
  measured: string;
  what: string;
}

const rowsAim = 5;
const taskAim = 100;
const heapAim = 1.1;

const server = await startServer();
const browser = await chromium.launch({ executablePath: findBrowser() });
const rows: Row[] = [];
const add = (what: string, measured: string, aim: string, met: boolean) =>
  rows.push({ aim, measured, met, what });

for (const page of pages) {
  const { floor, name, rows: time, script } = await measurePage(browser, server, page);
  const { scriptAim = Number.POSITIVE_INFINITY } = page;
  const aim = page.scriptAim ? `${scriptAim} KB` : '';
  add(`${name}: script`, `${script.toFixed(0)} KB`, aim, script <= scriptAim);
  const times = `${(time / floor).toFixed(1)} × floor (${time.toFixed(0)} : ${floor.toFixed(0)} ms)`;
  add(`${name}: rows stand`, times, `${rowsAim} × floor`, time <= rowsAim * floor);
}
for (const move of moves) {
  const page = pages.find(({ name }) => name === move.on);
  if (!page) throw new Error(`No page is called "${move.on}"`);
  const task = await measureMove(browser, server, page, move);
  const longest = task ? `${task.toFixed(0)} ms` : 'below 50 ms';
  const aim = move.taskAim ?? taskAim;
  add(`${move.name}: longest task`, longest, `${aim} ms`, task <= aim);
  if (move.heap) {
    const growth = await measureHeap(browser, server, page, move);
    add(`${move.name}: heap, 100 : 10 times`, growth.toFixed(2), `${heapAim}`, growth <= heapAim);
  }
}
const table = await measureRecordTable(browser);
const size = 'Record table, 100 × 10';
add(
  `${size}: opened again, full speed`,
  `${table.stands.toFixed(0)} ms`,
  '250 ms',
  table.stands <= 250,
);
add(
  `${size}: letter typed beside it`,
  `${table.letter.toFixed(0)} ms`,
  '50 ms',
  table.letter <= 50,
);
await browser.close();
await server.close();
print(rows);

function print(lines: Row[]): void {
  const width = (read: (row: Row) => string) => Math.max(...lines.map((row) => read(row).length));
  const [what, measured, aim] = [
    width((row) => row.what),
    width((row) => row.measured),
    width((row) => row.aim),
  ];
  console.log('\nCPU four times slower; the floor is a plain HTML page with the same lines\n');
  for (const row of lines) {
    const cells = [row.what.padEnd(what), row.measured.padEnd(measured), row.aim.padEnd(aim)];
    console.log(`${cells.join('  ')}  ${row.met ? 'ok' : 'MISSED'}`);
  }
}
