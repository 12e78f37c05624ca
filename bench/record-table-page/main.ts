import { createApp } from 'vue';

import '@/styles/index.css';

import BenchTable from './BenchTable.vue';

createApp(BenchTable).mount('#app');

const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** Milliseconds until the table stands when it is opened again, once for each run. */
async function timesToStand(runs: number): Promise<number[]> {
  const toggle = document.querySelector('button');
  const times: number[] = [];
  for (let run = 0; run < runs; run += 1) {
    toggle?.click();
    await painted();
    await new Promise((resolve) => setTimeout(resolve, 100));
    const start = performance.now();
    toggle?.click();
    await painted();
    times.push(performance.now() - start);
  }
  return times;
}

/** Milliseconds from each typed letter until the page has drawn it. */
const letterWaits: number[] = [];
window.addEventListener(
  'input',
  async () => {
    const start = performance.now();
    await painted();
    letterWaits.push(performance.now() - start);
  },
  true,
);

Object.assign(window, { letterWaits, timesToStand });
