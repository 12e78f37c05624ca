/*
 * Compares the sheets written ahead with what the control kit makes at run time, and checks how
 * versions of a sheet are merged. The first test renders the kit's controls into a cache, collects
 * the selectors found there and looks for each in the written sheets. The second feeds small
 * made-up sheets to the merge.
 */
import { existsSync, readdirSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';

import { expect, test, vi } from 'vitest';
import { h } from 'vue';
import type { Component, VNode } from 'vue';

import { mergeVersions } from './merge';
import { commonSheet, controlSheet } from './sheets';

const require = createRequire(import.meta.url);

/** Selectors as the kit's own functions write them, with the class of our sheets for theirs. */
const selectorsOf = (css: string) =>
  (css.replaceAll(/\bcss-[\w-]+/g, 'ant-kit').match(/[^{};]+(?=\{)/g) ?? [])
    .flatMap((selectors) => selectors.split(/,(?![^(]*\))/))
    .filter((selector) => !/-rtl\b|\[class\^="ant-|\[class\*=" ant-/.test(selector));

test('all that the kit would style in the browser is in the sheets', async () => {
  const { StyleProvider, createCache } = require('ant-design-vue/lib/_util/cssinjs') as {
    StyleProvider: Component;
    createCache: () => { cache: Map<string, [users: number, made: [css: string]]> };
  };
  const { extractStyle } = require('ant-design-vue/lib/_util/static-style-extract') as {
    extractStyle: (around: (everyControl: VNode) => VNode) => string;
  };
  // Some controls miss what only a real page gives them.
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  const asked = createCache();
  // The provider hands our cache to the controls, so the styles they ask for can be read from it
  // afterwards.
  extractStyle((everyControl) => h(StyleProvider, { cache: asked }, () => everyControl));

  const kit = dirname(require.resolve('ant-design-vue'));
  const folders = readdirSync(kit).filter((name) => existsSync(join(kit, name, 'style/index.js')));
  const sheets = await Promise.all([
    commonSheet(),
    ...[...folders, '_util/wave'].map((folder) => controlSheet(folder)),
  ]);
  // One set for all sheets, since a rule may stand in the common sheet and not in its control's
  // own.
  const written = new Set(sheets.flatMap(selectorsOf));
  // The third part of a cache key names the style, so a failure shows which control lacks which
  // selectors.
  const missing = [...asked.cache]
    .filter(([path]) => path.startsWith('style%'))
    .map(([path, [, [css]]]) => [path.split('%')[2], selectorsOf(css)] as const)
    .map(([name, selectors]) => [name, selectors.filter((selector) => !written.has(selector))])
    .filter(([, selectors]) => selectors?.length);
  expect(missing).toEqual([]);
  // An empty cache would leave nothing missing and pass the check above.
  expect(asked.cache.size).toBeGreaterThan(60);
  // Asked again, as by a server that bundles the kit anew.
  expect(await controlSheet('button')).toContain('.ant-btn-primary');
});

test('what differs between settings becomes a property that their classes set', () => {
  const versions = (values: string[]) =>
    [[], ['dark'], ['touch'], ['dark', 'touch']].map((on, index) => ({
      css: `.a{color:${values[index]};content:";{}"}`,
      on,
    }));
  expect(mergeVersions(versions(['red', 'red', 'red', 'red']))).toBe('.a{color:red;content:";{}"}');
  const [, name] = /(--[\w-]+)/.exec(mergeVersions(versions(['red', 'blue', 'red', 'red']))) ?? [];
  // Dark with touch must say red again, because the blue of dark also applies there. Touch alone
  // says nothing, as red already holds from the root.
  expect(mergeVersions(versions(['red', 'blue', 'red', 'red']))).toBe(
    `:root{${name}:red}:root.dark{${name}:blue}:root.dark.touch{${name}:red}.a{color:var(${name});content:";{}"}`,
  );
  // The pieces .a and .b hold no colon, so there is no value to turn into a property.
  expect(() => mergeVersions([...versions(['red']), { css: '.b{color:red}', on: [] }])).toThrow();
});
