/*
 * Gives the sign-in pages their common frame and the redirects between them. `platformPage` puts a
 * title and a ready body into one HTML document with its styles inline, so a page needs no further
 * request for them; `redirectTo` answers with an address alone. Both can set one cookie on the
 * way.
 */
import { readFileSync } from 'node:fs';

import { html, raw } from 'hono/html';

/**
 * Read once, when the module loads: a later change of the style sheet shows after a restart. The
 * path is relative to this module, not to the working directory.
 */
const tokens = readFileSync(new URL('../../src/styles/tokens.css', import.meta.url), 'utf8');

/**
 * Follows the tokens in the page and uses the variables that they define.
 */
const style = `
body { align-items: center; background: hsl(var(--sunken)); color: hsl(var(--foreground)); display: flex;
  font: 14px/22px var(--font-sans);
  justify-content: center; margin: 0; min-height: 100vh; }
main { background: hsl(var(--background)); border: 1px solid hsl(var(--border)); border-radius: 12px;
  box-sizing: border-box; margin: 16px; max-width: 400px; padding: 32px 24px; width: 100%; }
h1 { font-size: 20px; line-height: 28px; margin: 0; }
p { color: hsl(var(--muted-foreground)); margin: 4px 0 0; }
label { display: block; margin: 16px 0 4px; }
input { background: hsl(var(--background)); border: 1px solid var(--crm-control-border); border-radius: 6px;
  box-sizing: border-box; color: inherit; font-size: 16px; height: 44px; padding: 0 12px; width: 100%; }
button { background: hsl(var(--primary)); border: 0; border-radius: 6px; color: hsl(var(--primary-foreground));
  cursor: pointer; font: inherit; height: 44px; margin: 24px 0 8px; width: 100%; }
a { color: var(--crm-color-link); display: block; padding: 8px; text-align: center; }
[role=alert] { color: hsl(var(--destructive-text)); margin-top: 16px; }
:focus-visible { outline: 2px solid hsl(var(--ring)); outline-offset: 1px; }
`;

/** A page of the sign-in platform, or another `site`; every value in `body` is escaped by its template. */
export async function platformPage(
  title: string,
  body: ReturnType<typeof html>,
  init: { cookie?: string; site?: string; status?: number } = {},
) {
  // The title and the site are escaped by the template, the body is markup already. `raw` keeps
  // the quotes and the like in the styles from being escaped, which would break them. The template
  // may give a promise, hence the `await`.
  const page = await html`<!doctype html>
    <html lang="zh">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width,initial-scale=1" />
      <title>${title} - ${init.site ?? 'Corvane统一认证平台'}</title>
      <style>
        ${raw(tokens + style)}
      </style>
      <main>
        <h1>${title}</h1>
        ${body}
      </main>
    </html>`;
  const headers = new Headers({ 'Content-Type': 'text/html; charset=utf-8' });
  if (init.cookie) headers.set('Set-Cookie', init.cookie);
  // Without a status the response is a 200.
  return new Response(page.toString(), { headers, status: init.status });
}

/**
 * 303 makes the browser ask for the address with GET, also after a posted form, so the form's
 * fields are not sent again.
 */
export function redirectTo(address: string, cookie?: string) {
  const headers = new Headers({ Location: address });
  if (cookie) headers.set('Set-Cookie', cookie);
  return new Response(null, { headers, status: 303 });
}
