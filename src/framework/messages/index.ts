import { computed, watchEffect } from 'vue';

import { preferences } from '../preferences';
import { enUs } from './en-us';
import { zhCn } from './zh-cn';

const languages = {
  'en-US': { messages: enUs, tag: 'en' },
  'zh-CN': { messages: zhCn, tag: 'zh' },
};
const language = computed(() => languages[preferences.app.locale]);

/** Keeps the document in the language of the preferences. */
export function setupLocaleMessages(): void {
  watchEffect(() => {
    document.documentElement.lang = language.value.tag;
  });
}

/** The text of a key such as `page.auth.login`; any other text stays as it is. */
export function translate(key: string): string {
  let found: unknown = language.value.messages;
  for (const segment of key.split('.')) {
    if (typeof found !== 'object' || found === null || !Object.hasOwn(found, segment)) return key;
    found = (found as Record<string, unknown>)[segment];
  }
  return typeof found === 'string' ? found : key;
}
