/*
 * Starts the gateway from the command line and serves the page with it, built or from its sources.
 * If a container port is given, a second origin for the container and its page are opened on the
 * same gateway object. The main page comes first, since its failure ends the process, while a
 * container that cannot open is only reported. At the end it prints the addresses and the sample
 * accounts.
 */
import type { RequestListener, Server } from 'node:http';
import { parseArgs } from 'node:util';

import type { InlineConfig, Plugin } from 'vite';

import { people } from '../gateway/core/people';
import { builtPackage, serveContainerPage, withNativeSide } from '../gateway/container/serve-page';
import { allServices } from '../gateway/all-services';
import { createGateway } from '../gateway/core/gateway';
import { samplePassword } from '../gateway/platform/accounts';
import { builtPage, serveContainerOrigin, servePageAndServices } from '../gateway/server';

const { values } = parseArgs({
  options: {
    /** Also opens the phone container: its gateway on this port, its page on the next. */
    'container-port': { type: 'string' },
    /** Serves the page from its sources, with hot reload. */
    dev: { type: 'boolean' },
    host: { default: '127.0.0.1', type: 'string' },
    port: { default: '8787', type: 'string' },
  },
});

/**
 * Vite is imported only here, so that serving the built page does not load it. In middleware mode
 * it opens no port of its own: the given server passes requests on to it and also carries the
 * socket for hot reload.
 */
async function sourcePage(server: Server, config: InlineConfig = {}): Promise<RequestListener> {
  const { createServer } = await import('vite');
  const vite = await createServer({
    ...config,
    appType: 'spa',
    server: { middlewareMode: true, ws: { server } },
  });
  return vite.middlewares;
}

/** Gets ready at its first request: few who work on the page need it. */
function sourcePackage(server: Server, gatewayOrigin: string): RequestListener {
  // Holds the promise rather than its result, so that requests arriving while Vite still starts
  // wait for the same instance instead of starting another.
  let page: Promise<RequestListener> | undefined;
  async function open() {
    const { containerConfig } = await import('./container-config');
    const config = containerConfig(gatewayOrigin);
    // Runs after the other HTML transforms, on the page as they leave it.
    const nativeSide: Plugin = {
      name: 'native-side',
      transformIndexHtml: { handler: withNativeSide, order: 'post' },
    };
    const plugins = [...(config.plugins ?? []), nativeSide];
    // The configuration is complete already; without `configFile: false` Vite would look for the
    // project's file and merge it in.
    return sourcePage(server, { ...config, configFile: false, plugins });
  }
  return async (request, response) => {
    page ??= open();
    (await page)(request, response);
  };
}

/**
 * Takes two neighbouring ports: with 9000 the services listen on 9000 and the page on 9001. The
 * services open first because the page needs their origin. Uses `gateway` and `host` from below,
 * so it may be called only once both are set.
 */
async function openContainer(port: number) {
  const services = await serveContainerOrigin(gateway, { host, port });
  const { origin } = await serveContainerPage(
    (server) =>
      values.dev ? sourcePackage(server, services.origin) : builtPackage(services.origin),
    { host, port: port + 1 },
  );
  // Also shows the phone face in a wide window.
  return `${origin}/?layout=mobile`;
}

const gateway = createGateway({ services: allServices });
const { host } = values;
const address = { host, port: Number(values.port) };
const { origin } = await servePageAndServices(
  gateway,
  values.dev ? sourcePage : builtPage,
  address,
).catch((error: NodeJS.ErrnoException) => {
  // Only a taken port gets the short hint; any other error goes on and ends the start with its
  // stack.
  if (error.code !== 'EADDRINUSE') throw error;
  console.error(`Port ${values.port} is taken; choose another one with -- --port N`);
  process.exit(1);
});

console.log(`\nCorvane CRM: ${origin}\nPhone face:  ${origin}/?layout=mobile\n`);
if (values['container-port']) {
  // On failure the message takes the place of the address and is printed below, while the main
  // page keeps running.
  const address = await openContainer(Number(values['container-port'])).catch(
    (error: Error) => `not opened (${error.message}); choose another --container-port`,
  );
  console.log(`Phone container: ${address}\n`);
}
console.log(`Sign in with one of these accounts; password: ${samplePassword()}`);
// Names are padded to twelve characters to line up the columns; the tenant appears only for
// accounts that have one.
for (const { name, roles, tenantId, username } of people) {
  const roleNames = roles.map((role) => role.name).join('、');
  console.log(
    `  ${username.padEnd(12)} ${name}，${roleNames}${tenantId ? `，企业 ${tenantId}` : ''}`,
  );
}
