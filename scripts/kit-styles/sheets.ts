import { createRequire } from 'node:module';

import { createSSRApp, h, ref } from 'vue';
import type { Component, Ref } from 'vue';
import { renderToString } from 'vue/server-renderer';

import { mergeVersions } from './merge.ts';
import { kitThemeFor } from './theme.ts';
import type { Setting } from './theme.ts';

type StyleFunction = (className: Ref<string>, more: Ref<boolean | string>) => unknown;
type Made = [css: string, key: string, id: string, frames: Record<string, string>];
type Tokens = Record<string, number | string>;

/** What one style function made. */
interface Style {
  css: string;
  name: string;
}

const require = createRequire(import.meta.url);
const kit = <T>(path: string): T => require(`ant-design-vue/lib/${path}`) as T;

/** All elements of the kit carry it; the rules hold only for them. */
export const kitClass = 'ant-kit';

/** Classes of the controls whose folder has another name, or that have several. */
const classNames: Record<string, string[]> = {
  badge: ['badge', 'ribbon'],
  button: ['btn'],
  calendar: ['picker'],
  checkbox: ['checkbox', 'checkbox-group'],
  'date-picker': ['picker'],
  'float-button': ['float-btn'],
  grid: ['row', 'col'],
  space: ['space', 'space-compact'],
};

/** Exported under a name of their own. */
const ownStyle: Record<string, string> = { col: 'useColStyle', row: 'useRowStyle' };

/** Those with more classes come after those with fewer, as in the sheets. */
const settings: Setting[] = [0, 1, 2, 4, 3, 5, 6, 7].map((bits) => ({
  compact: (bits & 4) > 0,
  dark: (bits & 1) > 0,
  touch: (bits & 2) > 0,
}));

const kits = settings.map((setting) => ({ ask: openKit(setting), setting }));

/** Font and box of a control's parts: each control says it for itself, in the same words. */
const basicRule = /:where\([^()]*\)\[class\^="ant-[^{}]*\{[^{}]*\}/g;

/** The style sheet of a control, by the folder of its style function in the kit. */
export function controlSheet(folder: string): Promise<string> {
  return sheetOf(
    () => callStyleFunctions(folder),
    ({ css, name }) => (isCommon(name) ? '' : css.replace(basicRule, '')),
  );
}

/** What all controls share. */
export function commonSheet(): Promise<string> {
  return sheetOf(
    () => {
      kit<{ default: StyleFunction }>('config-provider/style').default(ref('anticon'), ref(true));
      callStyleFunctions('app');
    },
    ({ css, name }) =>
      isCommon(name) ? css : (css.match(basicRule)?.join('') ?? '').replaceAll('ant-app"', 'ant-"'),
  );
}

function isCommon(name: string): boolean {
  return ['Shared', 'ant-design-icons'].includes(name);
}

/** Tokens that some controls read while they run, for each setting. */
export async function liveTokens(names: string[]) {
  return Promise.all(
    kits.map(async ({ ask, setting }) => {
      const { tokens } = await ask(() => undefined);
      return {
        on: rootClasses(setting),
        tokens: Object.fromEntries(names.map((name) => [name, tokens[name]])),
      };
    }),
  );
}

async function sheetOf(call: () => void, take: (style: Style) => string): Promise<string> {
  const versions = kits.map(async ({ ask, setting }) => {
    const { hash, styles } = await ask(call);
    const css = styles.map(take).join('').replaceAll(hash, kitClass);
    return { css, on: rootClasses(setting) };
  });
  return withoutMirrored(mergeVersions(await Promise.all(versions)));
}

function rootClasses({ compact, dark, touch }: Setting): string[] {
  const classes = [dark && 'dark', touch && 'kit-touch', compact && 'kit-compact'];
  return classes.filter((name) => name !== false);
}

/** The kit in one setting: answers what the style functions that `call` calls make. */
function openKit(setting: Setting) {
  const { StyleProvider, createCache, createTheme } = kit<{
    StyleProvider: Component;
    createCache: () => { cache: Map<string, [users: number, made: Made]> };
    createTheme: (algorithms: unknown[]) => unknown;
  }>('_util/cssinjs');
  const { DesignTokenProvider, defaultConfig, useToken } = kit<{
    DesignTokenProvider: Component;
    defaultConfig: { token: Tokens };
    useToken: () => [unknown, Ref<Tokens>, Ref<string>];
  }>('theme/internal');
  const algorithms = kit<{ default: Record<string, unknown> }>('theme').default;
  const { components, token } = kitThemeFor(setting);
  const value = {
    components,
    hashed: true,
    theme: createTheme([
      setting.dark ? algorithms.darkAlgorithm : algorithms.defaultAlgorithm,
      ...(setting.compact ? [algorithms.compactAlgorithm] : []),
    ]),
    token: { ...defaultConfig.token, ...token },
  };
  const cache = createCache();

  return async (call: () => void) => {
    let answer = { hash: '', styles: [] as Style[], tokens: {} as Tokens };
    const Asker: Component = {
      setup() {
        const [, tokens, hash] = useToken();
        call();
        const styles = [...cache.cache]
          .filter(([path]) => path.startsWith('style%'))
          .map(([path, [, [css, , , frames]]]) => {
            // Kept, it would not be made again for the next question.
            cache.cache.delete(path);
            return { css: css + Object.values(frames).join(''), name: path.split('%')[2] ?? '' };
          });
        answer = { hash: hash.value, styles, tokens: tokens.value };
        return () => null;
      },
    };
    const page = () =>
      h(StyleProvider, { cache }, () => h(DesignTokenProvider, { value }, () => h(Asker)));
    await renderToString(createSSRApp({ render: page }));
    return answer;
  };
}

function callStyleFunctions(folder: string): void {
  const exported = kit<Record<string, StyleFunction>>(`${folder}/style`);
  // Some are told whether they are wanted, the tree select the class of its tree.
  const more = ref(folder === 'tree-select' ? 'ant-select-tree' : true);
  const name = folder.slice(folder.lastIndexOf('/') + 1);
  for (const className of classNames[name] ?? [name]) {
    const style = exported[ownStyle[className] ?? 'default'];
    if (typeof style === 'function') style(ref(`ant-${className}`), more);
  }
}

/** Nothing here is written from right to left. */
function withoutMirrored(css: string): string {
  const rules = css.replace(/([^{};]+)\{([^{}]*)\}/g, (_rule, selectors: string, body: string) => {
    const kept = selectors.split(/,(?![^(]*\))/).filter((selector) => !/-rtl\b/.test(selector));
    return kept.length && body ? `${kept.join(',')}{${body}}` : '';
  });
  return rules.replace(/@[^{};]+\{\}/g, '');
}
