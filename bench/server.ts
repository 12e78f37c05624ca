import type { RequestListener } from 'node:http';

import { allServices } from '../gateway/all-services';
import { createGateway } from '../gateway/core/gateway';
import { builtPage, pageIn, servePageAndServices } from '../gateway/server';

const floorPath = '/bench/floor/';

/**
 * The built page with its services, and beside it the floor: for each measured page one of plain
 * HTML that says the same. An earlier build in another folder gets an origin of its own.
 */
export async function startServer(earlierBuild?: string) {
  const gateway = createGateway({ services: allServices });
  const floors = new Map<string, string>();
  const built = builtPage();
  const listener: RequestListener = (request, response) => {
    const floor = floors.get(request.url ?? '');
    if (floor === undefined) return built(request, response);
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(floor);
  };
  const running = await servePageAndServices(gateway, () => listener, { port: 0 });
  const earlier = earlierBuild
    ? await servePageAndServices(gateway, () => pageIn(earlierBuild), { port: 0 })
    : undefined;
  return {
    close: () => Promise.all([running.close(), earlier?.close()]),
    earlierOrigin: earlier?.origin,
    gateway,
    origin: running.origin,
    /** Keeps the lines of a page as its floor and tells the address. */
    layFloor(name: string, lines: readonly string[]): string {
      const address = floorPath + encodeURIComponent(name);
      floors.set(address, plainPage(lines));
      return running.origin + address;
    },
  };
}

export type BenchServer = Awaited<ReturnType<typeof startServer>>;

function plainPage(lines: readonly string[]): string {
  const rows = lines.map(
    (line) => `<p>${line.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</p>`,
  );
  return `<!doctype html><html lang="zh"><meta name="viewport" content="width=device-width"><title>Floor</title>\n${rows.join('\n')}</html>`;
}
