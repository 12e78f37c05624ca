import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, expect, test } from 'vitest';

import { allServices } from './all-services';
import { createGateway } from './core/gateway';
import { listen, pageIn, serveContainerOrigin, servePageAndServices } from './server';

const closing: (() => Promise<void>)[] = [];
afterEach(() => Promise.all(closing.splice(0).map((close) => close())));

test('one origin holds page and services, and a lost connection is lost for real', async () => {
  const gateway = createGateway({ services: allServices });
  const { close, origin } = await servePageAndServices(
    gateway,
    () => (_request, response) => response.end('page'),
    { port: 0 },
  );
  closing.push(close);
  const text = async (path: string) => (await fetch(origin + path)).text();
  expect(await text('/_app.config')).toContain(`"${origin}/crm-api"`);
  for (const path of ['/', '/auth/login', '/oauth/callback?code=c', '/sales/leads']) {
    expect(await text(path)).toBe('page');
  }
  gateway.fail({ kind: 'drop-before', path: '/crm-api/v1/navigation' });
  await expect(fetch(`${origin}/crm-api/v1/navigation`)).rejects.toThrow();
  expect((await fetch(`${origin}/crm-api/v1/navigation`)).status).toBe(401);
  const refresh = { body: '{}', headers: { 'Content-Type': 'application/json' }, method: 'POST' };
  expect((await fetch(`${origin}/crm-session/oauth/refresh`, refresh)).status).toBe(400);
});

test('the container may call from its own page, other pages may not', async () => {
  const { close, origin } = await serveContainerOrigin(createGateway({ services: allServices }), {
    port: 0,
  });
  closing.push(close);
  const ask = async (page: string, method = 'GET') => {
    const headers = { 'Access-Control-Request-Method': 'DELETE', Origin: page };
    return (await fetch(`${origin}/crm-api/v1/navigation`, { headers, method })).headers;
  };
  const answer = await ask('https://localhost');
  expect(answer.get('Access-Control-Allow-Origin')).toBe('https://localhost');
  expect(answer.get('Access-Control-Expose-Headers')).toContain('X-Crm-Diagnostic-Id');
  const preflight = await ask('https://localhost', 'OPTIONS');
  expect(preflight.get('Access-Control-Allow-Headers')).toContain('J-Cat');
  expect((await ask('https://elsewhere.test')).get('Access-Control-Allow-Origin')).toBeNull();
});

test('scripts arrive whole and packed, the first time and from then on', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'crm-page-'));
  mkdirSync(join(folder, 'assets'));
  const script = 'export const greeting = "您好";\n'.repeat(50);
  writeFileSync(join(folder, 'assets/a.js'), script);
  const { close, origin } = await listen(() => pageIn(folder), { port: 0 });
  closing.push(close);
  for (const expected of [script, script]) {
    const answer = await fetch(`${origin}/assets/a.js`);
    expect(Number(answer.headers.get('Content-Length'))).toBeLessThan(script.length / 2);
    expect(answer.headers.get('Cache-Control')).toContain('immutable');
    expect(await answer.text()).toBe(expected);
  }
});
