import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

import type { Plugin } from 'vite';

import { plainParts } from './plain-parts.ts';
import { commonSheet, controlSheet, liveTokens } from './sheets.ts';

const fileOf = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const runtime = fileOf('../../src/framework/theme/kit-sheets.ts');

/**
 * Writes the control kit's styles while the page is built: each control that the application
 * imports brings a style sheet in the place of the function that would make it in the browser.
 */
export function kitStyles(): Plugin {
  const replace = {
    async load(id: string) {
      if (id.includes('/@ant-design/colors/')) return colorsModule;
      const [, path] = /\/ant-design-vue\/es\/(.+\.js)(?:\?.*)?$/.exec(id) ?? [];
      return path ? replacementOf(path) : undefined;
    },
  };
  return {
    name: 'corvane-kit-styles',
    enforce: 'pre',
    config: () => ({
      // Served from sources, the kit is bundled once and kept; a new name makes it anew.
      optimizeDeps: {
        rolldownOptions: { plugins: [{ name: `corvane-kit-styles-${fingerprint()}`, ...replace }] },
      },
    }),
    ...replace,
  };
}

async function replacementOf(path: string): Promise<string | undefined> {
  if (path === 'theme/internal.js') return themeModule();
  // It would work out the custom properties of an older theme.
  if (path === 'config-provider/cssVariables.js') return 'export function registerTheme() {}';
  if (path === 'config-provider/style/index.js') {
    return `${sheetModule('_common', await commonSheet())}
      export default () => use()[0];`;
  }
  if (path in plainParts) return plainParts[path];
  const [, folder] = /^(.+)\/style(?:\/index)?\.js$/.exec(path) ?? [];
  if (!folder) return undefined;
  return `${sheetModule(folder, await controlSheet(folder))}
    export { use as default, use as useColStyle, use as useRowStyle };`;
}

function sheetModule(name: string, css: string): string {
  // A sheet begins with the values of its custom properties.
  const [values = ''] = /^(?::root[^{]*\{--kit-[^}]*\})+/.exec(css) ?? [];
  const texts = [name, css.slice(values.length), values].map((text) => JSON.stringify(text));
  return `import { kitSheet } from ${JSON.stringify(runtime)};
    const use = /* @__PURE__ */ kitSheet(${texts.join(', ')});`;
}

/** What controls read of the theme while they run. */
const readTokens = [
  'colorBgBase',
  'colorBgContainer',
  'colorFill',
  'colorFillQuaternary',
  'colorFillTertiary',
  'colorText',
  'controlHeight',
  'controlHeightLG',
  'fontSizeLG',
  'lineWidth',
  'paddingSM',
  'screenLG',
  'screenMD',
  'screenSM',
  'screenXL',
  'screenXSMax',
  'screenXXL',
  'screenXXXL',
];

async function themeModule(): Promise<string> {
  return `import { kitTokens } from ${JSON.stringify(runtime)};
    export const useToken = /* @__PURE__ */ kitTokens(${JSON.stringify(await liveTokens(readTokens))});
    export const defaultConfig = { token: {} };
    export const DesignTokenProvider = (_, { slots }) => slots.default?.();`;
}

/**
 * The package works out all shades of all its colours as soon as it is loaded. The icons ask for
 * two: what two-tone ones are drawn in unless told otherwise.
 */
const colorsModule = `export const blue = { primary: '#1890ff' };
  export const generate = () => ['#e6f7ff'];
  export const presetPrimaryColors = {};`;

function fingerprint(): string {
  const sources = ['merge.ts', 'plain-parts.ts', 'plugin.ts', 'sheets.ts', 'theme.ts'].map(fileOf);
  const theme = fileOf('../../src/framework/theme/kit-theme.json');
  const hash = createHash('sha256');
  for (const file of [...sources, runtime, theme]) hash.update(readFileSync(file));
  return hash.digest('hex').slice(0, 8);
}
