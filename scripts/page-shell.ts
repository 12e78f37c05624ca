import type { HtmlTagDescriptor, Plugin } from 'vite';

import { buildSettings } from './build-settings.ts';

const startModule = /\/src\/bootstrap\.ts$/;

/**
 * Adds to the page what depends on the build: its security policy, the runtime configuration
 * and the preloads of the modules that the start needs first.
 */
export function pageShell(): Plugin {
  const gateway = buildSettings.NATIVE_GATEWAY_ORIGIN;
  const build = `${buildSettings.APP_VERSION}-${buildSettings.APP_COMMIT_HASH || 'local'}`;
  return {
    name: 'corvane-page-shell',
    // The page of the component tests is the test runner's own.
    apply: (_config, { mode }) => mode !== 'test',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle }) {
        const policy = { 'http-equiv': 'Content-Security-Policy', content: pagePolicy(gateway) };
        const tags: HtmlTagDescriptor[] = [
          { tag: 'meta', attrs: policy, injectTo: 'head-prepend' },
          { tag: 'script', attrs: { src: `/_app.config?v=${build}` }, injectTo: 'head-prepend' },
        ];
        const chunks = Object.values(bundle ?? {}).filter((file) => file.type === 'chunk');
        const start = chunks.find((file) => startModule.test(file.facadeModuleId ?? ''));
        const early = chunks.filter(
          (file) => !file.isEntry && (file === start || start?.imports.includes(file.fileName)),
        );
        const link = (rel: string, name: string): HtmlTagDescriptor => ({
          tag: 'link',
          attrs: { rel, crossorigin: true, href: `/${name}` },
          injectTo: 'head',
        });
        for (const file of early) {
          const styles = [...(file.viteMetadata?.importedCss ?? [])];
          tags.push(link('modulepreload', file.fileName));
          tags.push(...styles.map((name) => link('stylesheet', name)));
        }
        return tags;
      },
    },
  };
}

export function pagePolicy(gatewayOrigin: string): string {
  const gateway = gatewayOrigin ? [gatewayOrigin] : [];
  const sources: Record<string, string[]> = {
    'default-src': ["'self'"],
    'script-src': ["'self'"],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': ["'self'", 'data:', 'blob:', ...gateway],
    'font-src': ["'self'", 'data:'],
    'connect-src': ["'self'", ...gateway],
    'media-src': ["'self'", 'blob:'],
    'worker-src': ["'self'", 'blob:'],
    // Previews of documents are PDF files in a frame.
    'frame-src': ['blob:'],
    'object-src': ["'none'"],
    'base-uri': ["'self'"],
    'form-action': ["'self'", ...gateway],
    'manifest-src': ["'self'"],
  };
  return Object.entries(sources)
    .map(([directive, allowed]) => `${directive} ${allowed.join(' ')}`)
    .join('; ');
}
