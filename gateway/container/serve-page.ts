import { createReadStream, readFileSync } from 'node:fs';
import type { RequestListener, Server } from 'node:http';
import { join } from 'node:path';

import { getRequestListener } from '@hono/node-server';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';

import { type ListenOptions, listen } from '../server';
import { servicePath } from '../service-paths';

/** Also an address of the development server, which serves the sources. */
const NATIVE_SIDE_PATH = '/gateway/container/native-side.js';

const isService = new RegExp(servicePath);

/** The package as the container serves it: an origin with its files and nothing of the gateway. */
export function serveContainerPage(
  pageFor: (server: Server) => Promise<RequestListener> | RequestListener,
  options: ListenOptions,
) {
  return listen(async (server) => {
    const page = await pageFor(server);
    return (request, response) => {
      const [path = '/'] = (request.url ?? '/').split('?');
      if (path.startsWith('/_capacitor_file_/')) {
        response.setHeader('Content-Type', 'image/png');
        createReadStream('gateway/assets/avatar-linruoxi.png').pipe(response);
      } else if (path !== '/_app.config' && isService.test(path)) {
        response.writeHead(404).end();
      } else {
        page(request, response);
      }
    };
  }, options);
}

/**
 * The built package, speaking to the gateway at the given origin in place of the one that it was
 * built for. `CRM_CONTAINER_DIST` names another build.
 */
export function builtPackage(gatewayOrigin: string): RequestListener {
  const folder = process.env.CRM_CONTAINER_DIST || 'dist-container';
  const builtFor = gatewayOriginOf(join(folder, 'native-build.json'));

  const app = new Hono();
  app.get(NATIVE_SIDE_PATH, serveStatic({ path: `.${NATIVE_SIDE_PATH}` }));
  app.use(async (context, next) => {
    await next();
    const type = context.res.headers.get('Content-Type') ?? '';
    if (!/html|javascript/.test(type)) return;
    const text = (await context.res.text()).replaceAll(builtFor, gatewayOrigin);
    // The new answer would take it over.
    context.res.headers.delete('Content-Length');
    context.res = new Response(type.includes('html') ? withNativeSide(text) : text);
    context.header('Content-Type', type);
  });
  app.use(
    serveStatic({
      onFound(path, context) {
        if (path.endsWith('_app.config')) context.header('Content-Type', 'text/javascript');
      },
      root: folder,
    }),
  );
  app.get('/oauth/callback', serveStatic({ path: join(folder, 'index.html') }));
  return getRequestListener(app.fetch);
}

function gatewayOriginOf(buildRecord: string): string {
  try {
    const record = JSON.parse(readFileSync(buildRecord, 'utf8')) as { gatewayOrigin: string };
    return record.gatewayOrigin;
  } catch (cause) {
    throw new Error('The container is not built yet: npm run build:container', { cause });
  }
}

/** The script that plays the native side runs before the page's own. */
export function withNativeSide(page: string): string {
  return page.replace('<script ', `<script src="${NATIVE_SIDE_PATH}"></script>$&`);
}
