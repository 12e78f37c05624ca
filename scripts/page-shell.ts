import type { HtmlTagDescriptor, Plugin } from 'vite';

import type { LayoutMode } from '../src/shell/layout-decision.ts';
import type { BuildSettings } from './build-settings.ts';

interface PageShellOptions {
  /** Modules that the start needs first; the page fetches them and what they import ahead. */
  early: RegExp;
  /** Has the desktop's pages: some show documents in a frame, some leave for a platform. */
  desktop: boolean;
  /** The layout of each face: its files are named in the page, for `fetchFace`. */
  layouts?: Readonly<Record<LayoutMode, RegExp>>;
  /** Also fetches the styles of the early modules ahead of the first paint. */
  styles: boolean;
}

/**
 * Adds to the page what depends on the build: its security policy, the runtime configuration
 * and the preloads of the modules that the start needs first.
 */
export function pageShell(settings: BuildSettings, options: PageShellOptions): Plugin {
  const build = `${settings.APP_VERSION}-${settings.APP_COMMIT_HASH || 'local'}`;
  const policy = pagePolicy(settings, options.desktop);
  return {
    name: 'corvane-page-shell',
    // The page of the component tests is the test runner's own.
    apply: (_config, { mode }) => mode !== 'test',
    transformIndexHtml: {
      order: 'post',
      handler(page, { bundle }) {
        const meta = { 'http-equiv': 'Content-Security-Policy', content: policy };
        const tags: HtmlTagDescriptor[] = [
          { tag: 'meta', attrs: meta, injectTo: 'head-prepend' },
          {
            tag: 'script',
            attrs: { defer: true, src: `/_app.config?v=${build}` },
            injectTo: 'head-prepend',
          },
        ];
        const chunks = Object.values(bundle ?? {}).filter((file) => file.type === 'chunk');
        const withImports = (wanted: RegExp) => {
          const found = new Set(
            chunks.filter((file) => file.moduleIds.some((id) => wanted.test(id))),
          );
          for (const { imports } of found) {
            chunks
              .filter((file) => imports.includes(file.fileName))
              .forEach((file) => found.add(file));
          }
          return [...found].filter((file) => !file.isEntry);
        };
        const early = withImports(options.early);
        const link = (rel: string, name: string): HtmlTagDescriptor => ({
          tag: 'link',
          attrs: { rel, crossorigin: true, href: `/${name}` },
          injectTo: rel === 'stylesheet' ? 'body' : 'head',
        });
        for (const file of early) {
          const styles = options.styles ? [...(file.viteMetadata?.importedCss ?? [])] : [];
          tags.push(link('modulepreload', file.fileName));
          tags.push(...styles.map((name) => link('stylesheet', name)));
        }
        for (const [face, layout] of Object.entries(options.layouts ?? {})) {
          const names = withImports(layout)
            .filter((file) => !early.includes(file))
            .flatMap((file) => [file.fileName, ...(file.viteMetadata?.importedCss ?? [])]);
          const attrs = { name: `${face}-files`, content: names.join(' ') };
          tags.push({ tag: 'meta', attrs, injectTo: 'head' });
        }
        return { html: stylesLast(page), tags };
      },
    },
  };
}

/** What stands in the page itself is painted without waiting for them; scripts still do. */
function stylesLast(page: string): string {
  const styles = page.match(/ *<link rel="stylesheet"[^>]*>\n/g) ?? [];
  const rest = styles.reduce((html, style) => html.replace(style, ''), page);
  return rest.replace(/(?= *<\/body>)/, styles.join(''));
}

export function pagePolicy(
  settings: Pick<
    BuildSettings,
    'CRM_SESSION_URL' | 'GLOB_API_URL' | 'NATIVE_GATEWAY_ORIGIN' | 'SIGN_IN_AUTHORIZE_URL'
  >,
  desktop: boolean,
): string {
  const gateway = originsOf(settings.NATIVE_GATEWAY_ORIGIN);
  const called = originsOf(
    settings.NATIVE_GATEWAY_ORIGIN,
    settings.GLOB_API_URL,
    settings.CRM_SESSION_URL,
    settings.SIGN_IN_AUTHORIZE_URL,
  );
  const sources: Record<string, string[]> = {
    'default-src': ["'self'"],
    'script-src': ["'self'"],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': ["'self'", 'data:', 'blob:', ...gateway],
    'font-src': ["'self'", 'data:'],
    'connect-src': ["'self'", ...called],
    'media-src': ["'self'", 'blob:'],
    'worker-src': ["'self'", 'blob:'],
    // Previews of documents are PDF files in a frame.
    'frame-src': [desktop ? 'blob:' : "'none'"],
    'object-src': ["'none'"],
    'base-uri': ["'self'"],
    // An authorisation starts with a form and ends, by way of the service, at the platform.
    'form-action': ["'self'", ...gateway, ...(desktop ? ['https:'] : [])],
    'manifest-src': ["'self'"],
  };
  return Object.entries(sources)
    .map(([directive, allowed]) => `${directive} ${allowed.join(' ')}`)
    .join('; ');
}

/** Origins of full addresses; the others are the page's own. */
function originsOf(...addresses: string[]): string[] {
  const full = addresses.filter((address) => URL.canParse(address));
  return [...new Set(full.map((address) => new URL(address).origin))];
}
