/*
 * Keeps a link from being lost before it has been copied. One check, true while the link is not
 * empty and no copy of it has succeeded, decides both the question before the page unloads and the
 * one in `mayGo`; a changed link counts as uncopied again.
 */
import { ref, watch } from 'vue';

import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { askBeforeUnload } from '@/framework/before-unload';
import { copyText } from '@/shared/copy-text';

export type OnceShownLink = ReturnType<typeof useOnceShownLink>;

/**
 * A link that the service never answers again, shown by `OnceShownLink`. Whatever takes it away asks
 * `mayGo` before.
 */
export function useOnceShownLink(name: string, link: () => string) {
  const { confirm } = useScopedConfirmation(link);
  const copied = ref(false);
  watch(link, () => (copied.value = false));
  const isUncopied = () => link() !== '' && !copied.value;
  askBeforeUnload(isUncopied);

  return { copied, copy, link, mayGo, name };

  async function copy(): Promise<boolean> {
    // A failed copy also takes back an earlier success, so `mayGo` asks again.
    copied.value = await copyText(link());
    return copied.value;
  }

  async function mayGo(step = '关闭'): Promise<boolean> {
    if (!isUncopied()) return true;
    const text = `${name}尚未复制，${step}后不会再次显示，只能轮换后重新获取。`;
    return confirm(text, { danger: true });
  }
}
