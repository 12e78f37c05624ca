import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { type RequestListener, type Server, createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

import { type HttpBindings, getRequestListener } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { Hono } from 'hono';
import type { MiddlewareHandler } from 'hono';
import { cors } from 'hono/cors';

import { ConnectionLost } from './core/error';
import type { GatewayInstance } from './core/types';
import { localPage } from './platform/return-address';
import { servicePath } from './service-paths';

const isService = new RegExp(servicePath);

export interface ListenOptions {
  /**
   * A connection for each request: browsers repeat by themselves what an older connection lost,
   * and a lost answer would go unnoticed.
   */
  freshConnections?: boolean;
  host?: string;
  /** 0 takes any free port. */
  port: number;
}

export async function listen(
  listenerFor: (server: Server) => Promise<RequestListener> | RequestListener,
  { freshConnections, host = '127.0.0.1', port }: ListenOptions,
) {
  const server = createServer();
  if (freshConnections) server.maxRequestsPerSocket = 1;
  server.on('request', await listenerFor(server)).listen(port, host);
  await once(server, 'listening');
  const { port: taken } = server.address() as AddressInfo;
  return {
    close: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
    origin: `http://${host}:${taken}`,
    server,
  };
}

/** A fault that ends the connection ends it for real. */
function gatewayListener(answer: (request: Request) => Promise<Response>) {
  return getRequestListener(async (request, bindings) => {
    const { outgoing } = bindings as HttpBindings;
    try {
      return await answer(request);
    } catch (error) {
      if (!(error instanceof ConnectionLost)) throw error;
      outgoing.destroy();
      return RESPONSE_ALREADY_SENT;
    }
  });
}

/** `CRM_DIST` names another build than the usual one. */
export const builtFolder = process.env.CRM_DIST || 'dist';

export function builtPage(): RequestListener {
  return pageIn(builtFolder);
}

/** The files of a build, and the page itself for every other address. */
export function pageIn(folder: string): RequestListener {
  const app = new Hono();
  app.use(
    '/assets/*',
    packed(),
    serveStatic({
      onFound: (_path, context) => {
        context.header('Cache-Control', 'public, max-age=31536000, immutable');
      },
      root: folder,
    }),
    async (context) => context.notFound(),
  );
  app.use(serveStatic({ root: folder }));
  app.get('*', (context) => {
    try {
      const page = readFileSync(join(folder, 'index.html'), 'utf8');
      return context.html(page, 200, { 'Cache-Control': 'no-cache' });
    } catch {
      return context.text('The page is not built yet: npm run build', 503);
    }
  });
  return getRequestListener(app.fetch);
}

/** Scripts and styles travel compressed, as from any web server; each is read and compressed once. */
function packed(): MiddlewareHandler {
  const answers = new Map<string, { file: Buffer<ArrayBuffer>; headers: Headers }>();
  return async (context, next) => {
    const { req } = context;
    if (!req.header('Accept-Encoding')?.includes('gzip')) return next();
    const known = answers.get(req.path);
    if (known) return new Response(known.file, { headers: known.headers });

    await next();
    const { headers, ok } = context.res;
    if (!ok || !/javascript|css/.test(headers.get('Content-Type') ?? '')) return;
    const file = gzipSync(await context.res.arrayBuffer());
    headers.set('Content-Encoding', 'gzip');
    headers.set('Content-Length', String(file.length));
    headers.set('Vary', 'Accept-Encoding');
    answers.set(req.path, { file, headers });
    // Otherwise the length of the unpacked file comes back.
    context.res = undefined;
    context.res = new Response(file, { headers });
  };
}

/** One origin with the page and all services. */
export function servePageAndServices(
  gateway: Pick<GatewayInstance, 'fetch'>,
  pageFor: (server: Server) => Promise<RequestListener> | RequestListener,
  options: ListenOptions,
) {
  const services = gatewayListener((request) => gateway.fetch(request));
  return listen(async (server) => {
    const page = await pageFor(server);
    return (request, response) => {
      const [path = '/'] = (request.url ?? '/').split('?');
      return (isService.test(path) ? services : page)(request, response);
    };
  }, options);
}

/** The origin that the phone container calls from a page of its own. */
export function serveContainerOrigin(
  gateway: Pick<GatewayInstance, 'fetch'>,
  options: ListenOptions,
) {
  const app = new Hono();
  app.use(
    cors({
      allowHeaders: ['Authorization', 'J-Cat', 'Accept-Language', 'Content-Type', 'Cache-Control'],
      allowMethods: ['GET', 'POST', 'PUT', 'DELETE'],
      exposeHeaders: ['X-Crm-Diagnostic-Id', 'Retry-After'],
      origin: (origin) => (localPage.test(origin) ? origin : null),
    }),
  );
  app.all('*', (context) => gateway.fetch(context.req.raw));
  app.onError((error) => {
    throw error;
  });
  const listener = gatewayListener(async (request) => app.fetch(request));
  return listen(() => listener, options);
}
