import type { RequestListener, Server } from 'node:http';
import { parseArgs } from 'node:util';

import { people } from '../gateway/core/people';
import { createGateway } from '../gateway/core/gateway';
import { samplePassword } from '../gateway/platform/accounts';
import { builtPage, serveContainerOrigin, servePageAndServices } from '../gateway/server';
import { services } from '../gateway/services';

const { values } = parseArgs({
  options: {
    /** Also opens an origin for the phone container on this port. */
    'container-port': { type: 'string' },
    /** Serves the page from its sources, with hot reload. */
    dev: { type: 'boolean' },
    host: { default: '127.0.0.1', type: 'string' },
    port: { default: '8787', type: 'string' },
  },
});

async function sourcePage(server: Server): Promise<RequestListener> {
  const { createServer } = await import('vite');
  const vite = await createServer({
    appType: 'spa',
    server: { middlewareMode: true, ws: { server } },
  });
  return vite.middlewares;
}

const gateway = createGateway({ services });
const { host } = values;
const address = { host, port: Number(values.port) };
const { origin } = await servePageAndServices(
  gateway,
  values.dev ? sourcePage : builtPage,
  address,
);

console.log(`\nCorvane CRM: ${origin}\nPhone face:  ${origin}/?layout=mobile\n`);
if (values['container-port']) {
  const container = { host, port: Number(values['container-port']) };
  console.log(
    `Services for the phone container: ${(await serveContainerOrigin(gateway, container)).origin}\n`,
  );
}
console.log(`Sign in with one of these accounts; password: ${samplePassword()}`);
for (const { name, roles, tenantId, username } of people) {
  const roleNames = roles.map((role) => role.name).join('、');
  console.log(
    `  ${username.padEnd(12)} ${name}，${roleNames}${tenantId ? `，企业 ${tenantId}` : ''}`,
  );
}
