import { gzipSync } from 'node:zlib';

import type { Browser, CDPSession, Page } from 'playwright';

import { staff } from '../gateway/core/people';
import type { BenchMove, BenchPage, Face } from './pages';
import type { BenchServer } from './server';

const runs = 5;

/** A slow device beside the server, and a good one some way off. */
const conditions = {
  far: { latency: 60, slowdown: 1, throughput: 20e6 / 8 },
  slow: { latency: 0, slowdown: 4, throughput: -1 },
};
type Condition = keyof typeof conditions;

const faces = {
  desktop: { viewport: { height: 900, width: 1440 } },
  phone: { hasTouch: true, isMobile: true, viewport: { height: 844, width: 390 } },
} satisfies Record<Face, object>;

/** What a page took under a condition, in milliseconds until the last row stood. */
interface Times {
  /** The earlier build; undefined where the rows never stood. */
  earlier?: number;
  now: number;
}

interface PageFigures extends Record<Condition, Times> {
  /** Milliseconds until the plain page with the same lines stands on the slow device. */
  floor: number;
  /** Kilobytes of compressed script asked for until then. */
  script: number;
}

/**
 * The page, its floor and its earlier build, turn by turn, each in a browser that has seen none of
 * them.
 */
export async function measurePage(
  browser: Browser,
  server: BenchServer,
  target: BenchPage,
): Promise<PageFigures> {
  const address = addressOf(server.origin, target);
  const first = await visit(browser, server, target, address, {
    look: async (page) => ({
      lines: (await page.locator('body').innerText()).split('\n').filter((line) => line.trim()),
    }),
  });
  const floorAddress = server.layFloor(target.name, first.lines);
  let earlierAddress = server.earlierOrigin && addressOf(server.earlierOrigin, target);

  const floor: number[] = [];
  const now = { far: [] as number[], slow: [] as number[] };
  const earlier = { far: [] as number[], slow: [] as number[] };
  for (let run = 0; run < runs; run += 1) {
    floor.push((await visit(browser, server, target, floorAddress)).time);
    for (const condition of ['slow', 'far'] as const) {
      now[condition].push((await visit(browser, server, target, address, { condition })).time);
      if (!earlierAddress) continue;
      try {
        const { time } = await visit(browser, server, target, earlierAddress, { condition });
        earlier[condition].push(time);
      } catch {
        earlierAddress = undefined;
      }
    }
  }
  const timesOf = (condition: Condition): Times => ({
    earlier: earlierAddress ? median(earlier[condition]) : undefined,
    now: median(now[condition]),
  });
  return {
    far: timesOf('far'),
    floor: median(floor),
    script: first.script,
    slow: timesOf('slow'),
  };
}

/** The longest task of a gesture in milliseconds; 0 when all stayed below 50. */
export async function measureMove(
  browser: Browser,
  server: BenchServer,
  target: BenchPage,
  move: BenchMove,
): Promise<number> {
  const { longest } = await visit(browser, server, target, addressOf(server.origin, target), {
    look,
  });
  return longest;

  async function look(page: Page) {
    await page.evaluate(() => {
      const tasks: number[] = [];
      Object.assign(window, { benchTasks: tasks });
      new PerformanceObserver((list) => {
        tasks.push(...list.getEntries().map((entry) => entry.duration));
      }).observe({ type: 'longtask' });
    });
    const tasks: number[] = [];
    for (let run = 0; run < (move.back ? runs : 1); run += 1) {
      await takeTasks(page);
      await move.go(page);
      tasks.push(...(await takeTasks(page)));
      await move.back?.(page);
    }
    return { longest: Math.max(0, ...tasks) };
  }
}

/** How much larger the heap is after 100 repeats than after 10. */
export async function measureHeap(
  browser: Browser,
  server: BenchServer,
  target: BenchPage,
  move: BenchMove,
): Promise<number> {
  const address = addressOf(server.origin, target);
  const { growth } = await visit(browser, server, target, address, { look });
  return growth;

  async function look(page: Page, session: CDPSession) {
    await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    const heapAfter = async (repeats: number) => {
      for (let run = 0; run < repeats; run += 1) {
        await move.go(page);
        await move.back?.(page);
      }
      return heapSize(session);
    };
    const early = await heapAfter(10);
    return { growth: (await heapAfter(90)) / early };
  }
}

function addressOf(origin: string, { face, path }: BenchPage): string {
  return `${origin}/?layout=${face === 'phone' ? 'mobile' : 'desktop'}#${path}`;
}

type Look<T> = (page: Page, session: CDPSession) => Promise<T>;

async function visit<T = unknown>(
  browser: Browser,
  server: BenchServer,
  { face, stands, who }: BenchPage,
  address: string,
  { condition = 'slow', look }: { condition?: Condition; look?: Look<T> } = {},
) {
  const context = await browser.newContext({
    ...faces[face],
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
  });
  try {
    const page = await context.newPage();
    if (who) await signIn(page, server, who);
    const session = await context.newCDPSession(page);
    const { latency, slowdown, throughput } = conditions[condition];
    await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
    await session.send('Network.emulateNetworkConditions', {
      downloadThroughput: throughput,
      latency,
      offline: false,
      uploadThroughput: throughput,
    });
    const scripts = countScripts(page);
    const { painted } = await watchFor(page, session, stands);
    await page.goto(address, { waitUntil: 'commit' });
    const time = await painted;
    const script = await scripts();
    return { ...((await look?.(page, session)) as T), script, time };
  } finally {
    await context.close();
  }
}

/** Puts a valid session into the page, as its last sign-in would have left it. */
async function signIn(page: Page, { gateway }: BenchServer, who: keyof typeof staff) {
  const { id, tenantId } = staff[who];
  const tokens = gateway.tokens.issue(id);
  const expiresAt = gateway.clock.now() + tokens.expires_in * 1000;
  await page.addInitScript(
    (record) => sessionStorage.setItem('corvane-crm.palisk-session', record),
    JSON.stringify({ ...tokens, expiresAt, tenantId }),
  );
}

/**
 * Resolves with the moment at which the text was painted. The page itself looks for it: a
 * question from outside would bring scripts along that cost more than a plain page. It looks
 * when something has changed, as a look in each frame would have the browser draw them all.
 */
async function watchFor(page: Page, session: CDPSession, text: string) {
  await session.send('Runtime.enable');
  await session.send('Runtime.addBinding', { name: 'benchPainted' });
  const content = `{
    const wanted = ${JSON.stringify(text)};
    const tell = () => setTimeout(() => benchPainted(String(performance.now())));
    const observer = new MutationObserver(() => {
      if (!document.body?.textContent.includes(wanted)) return;
      observer.disconnect();
      requestAnimationFrame(tell);
    });
    observer.observe(document, { characterData: true, childList: true, subtree: true });
  }`;
  await page.addInitScript({ content });
  const painted = new Promise<number>((resolve, reject) => {
    session.on('Runtime.bindingCalled', ({ payload }) => resolve(Number(payload)));
    setTimeout(reject, 20_000, new Error(`"${text}" never stood on the page`)).unref();
  });
  painted.catch(() => undefined);
  return { painted };
}

function countScripts(page: Page): () => Promise<number> {
  const sizes = new Map<string, Promise<number>>();
  page.on('response', (response) => {
    if (!/\.js$/.test(new URL(response.url()).pathname)) return;
    const size = response.body().then((body) => gzipSync(body).length);
    sizes.set(
      response.url(),
      size.catch(() => 0),
    );
  });
  return async () => {
    const all = await Promise.all(sizes.values());
    return all.reduce((sum, size) => sum + size, 0) / 1024;
  };
}

async function takeTasks(page: Page): Promise<number[]> {
  // Entries of a task come after it has ended.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 50)));
  return page.evaluate(() => (window as unknown as { benchTasks: number[] }).benchTasks.splice(0));
}

async function heapSize(session: CDPSession): Promise<number> {
  await session.send('HeapProfiler.collectGarbage');
  await session.send('HeapProfiler.collectGarbage');
  return (await session.send('Runtime.getHeapUsage')).usedSize;
}

export function median(values: number[]): number {
  return [...values].sort((one, other) => one - other)[Math.floor(values.length / 2)] ?? 0;
}
