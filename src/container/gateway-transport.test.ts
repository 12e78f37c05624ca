/*
 * Checks which addresses move to the gateway and that the patched calls leave all else as it was.
 * openWindow supplies a small window whose fetch and open only record their arguments, so nothing
 * is sent.
 */
import { expect, it, vi } from 'vitest';

import { installNativeGatewayTransport, rewriteToGateway } from './gateway-transport';

const page = 'https://localhost';
const gateway = 'https://gateway.example';

/**
 * Each call makes a new XMLHttpRequest class, because the installation patches its prototype and
 * marks the window.
 */
function openWindow() {
  const sent = vi.fn<typeof fetch>(async () => new Response());
  const opened = vi.fn();
  class XMLHttpRequest {
    open(...args: unknown[]) {
      opened(...args);
    }
  }
  // Request is the real class: the transport tests its input with instanceof against it.
  const view = { fetch: sent, location: { origin: page }, Request, XMLHttpRequest };
  return { opened, sent, view: view as unknown as Window & typeof globalThis };
}

// A fragment is dropped and a query kept. Only the first path segment decides, in exact case, so
// /assets/crm-api/x.js stays. An address already at the gateway has another origin and yields
// null, as does one that cannot be parsed.
it.each([
  [`${page}/crm-api/v1/accounts?page=1#top`, `${gateway}/crm-api/v1/accounts?page=1`],
  ['crm-api/v1/accounts', `${gateway}/crm-api/v1/accounts`],
  ['/crm-x/1', `${gateway}/crm-x/1`],
  ['/admin/user/info', `${gateway}/admin/user/info`],
  ['/palisk-auth/token/logout', `${gateway}/auth/token/logout`],
  ['/palisk-auth/token/other', `${gateway}/palisk-auth/token/other`],
  ['/crm-', null],
  ['/CRM-api/v1', null],
  ['/jobs/1', null],
  ['/app/android', null],
  ['/assets/crm-api/x.js', null],
  [`${gateway}/crm-api/v1`, null],
  ['https://[', null],
])('sends %s to %s', (address, target) => {
  expect(rewriteToGateway(address, page, gateway)).toBe(target);
});

it('changes the address and nothing else, once', async () => {
  const { opened, sent, view } = openWindow();
  expect(installNativeGatewayTransport(view, gateway)).toBe(true);
  expect(installNativeGatewayTransport(view, gateway)).toBe(false);

  const options = { headers: { 'J-Cat': '1001' } };
  await view.fetch('/crm-api/v1/leads', options);
  expect(sent).toHaveBeenLastCalledWith(`${gateway}/crm-api/v1/leads`, options);
  // An address that is not the gateway's goes on as it was given.
  await view.fetch('/favicon.png');
  expect(sent).toHaveBeenLastCalledWith('/favicon.png', undefined);

  new view.XMLHttpRequest().open('PUT', '/crm-hr/v1/staff', true, 'u');
  expect(opened).toHaveBeenCalledWith('PUT', `${gateway}/crm-hr/v1/staff`, true, 'u');

  // The signal is aborted beforehand to show that the copied request carries its state.
  const aborted = AbortSignal.abort();
  const write = { body: 'a=1', headers: { 'J-Cat': '1001' }, method: 'POST', signal: aborted };
  await view.fetch(new Request(`${page}/crm-api/v1/leads`, write));
  const copy = sent.mock.lastCall?.[0] as Request;
  expect(copy.url).toBe(`${gateway}/crm-api/v1/leads`);
  expect(copy.headers.get('J-Cat')).toBe('1001');
  expect(copy.signal.aborted).toBe(true);
  expect(await copy.text()).toBe('a=1');
});

// A trailing slash is enough to be refused, since an origin ends at the host or port.
it.each([
  [`${gateway}/`, `网关源必须是不带路径的源：${gateway}/`],
  ['gateway', '网关源不是有效的源：gateway'],
  [page, '网关源不能与原生包页面源相同'],
])('refuses the gateway origin %s', (origin, message) => {
  expect(() => installNativeGatewayTransport(openWindow().view, origin)).toThrow(message);
});
