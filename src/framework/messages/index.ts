import kitZhCn from 'ant-design-vue/es/locale/zh_CN';
import dayjs from 'dayjs';
import 'dayjs/locale/zh-cn';
import { shallowRef, watch } from 'vue';

import { preferences } from '../preferences';
import type { Preferences } from '../preferences';
import { zhCn } from './zh-cn';
import type { Messages } from './zh-cn';

const messages = shallowRef<Messages>(zhCn);

/** Texts of the control kit in the language in use. */
export const controlKitLocale = shallowRef(kitZhCn);

/** Follows the language of the preferences. Chinese is at hand, English is loaded when chosen. */
export async function setupLocaleMessages(): Promise<void> {
  watch(() => preferences.app.locale, useLocale);
  await useLocale(preferences.app.locale);
}

async function useLocale(locale: Preferences['app']['locale']): Promise<void> {
  const loaded = await loadLocaleMessages(locale);
  if (locale !== preferences.app.locale) return;
  messages.value = loaded.messages;
  controlKitLocale.value = loaded.kit;
  dayjs.locale(locale === 'zh-CN' ? 'zh-cn' : 'en');
  document.documentElement.lang = locale === 'zh-CN' ? 'zh' : 'en';
}

async function loadLocaleMessages(locale: Preferences['app']['locale']) {
  if (locale === 'zh-CN') return { kit: kitZhCn, messages: zhCn };
  const [kit, own] = await Promise.all([
    import('ant-design-vue/es/locale/en_US'),
    import('./en-us'),
  ]);
  return { kit: kit.default, messages: own.enUs };
}

/** The text of a key such as `page.auth.login`; any other text stays as it is. */
export function translate(key: string): string {
  let found: unknown = messages.value;
  for (const segment of key.split('.')) {
    if (typeof found !== 'object' || found === null || !Object.hasOwn(found, segment)) return key;
    found = (found as Record<string, unknown>)[segment];
  }
  return typeof found === 'string' ? found : key;
}
