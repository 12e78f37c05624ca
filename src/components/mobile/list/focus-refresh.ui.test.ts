/*
 * Runs useFocusRefresh inside a page that a KeepAlive host can hide and show, and drives it with
 * synthetic focus, blur and visibility events. A mock refresh counts how often a return is acted
 * on. The last case works on a real scrolling element, with a reload that moves it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, KeepAlive, nextTick, onMounted, ref } from 'vue';

import { refreshKeepingScroll, useFocusRefresh } from './focus-refresh';

// Gives document.visibilityState its real getter back; the next test reads it through the
// composable.
afterEach(() => vi.restoreAllMocks());

function setVisibility(state: DocumentVisibilityState) {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
  document.dispatchEvent(new Event('visibilitychange'));
}

async function openPage() {
  const refresh = vi.fn();
  const shown = ref(true);
  const enabled = ref(true);
  const Page = defineComponent({
    name: 'RefreshedPage',
    setup() {
      const { markRefreshed } = useFocusRefresh(refresh, { enabled: () => enabled.value });
      onMounted(markRefreshed);
      return () => h('p', '页面');
    },
  });
  await render({ name: 'Host', setup: () => () => h(KeepAlive, () => shown.value && h(Page)) });
  return { enabled, refresh, shown };
}

test('each return refreshes once, however many events tell of it', async () => {
  const { refresh, shown } = await openPage();
  window.dispatchEvent(new Event('focus'));
  expect(refresh).not.toHaveBeenCalled();

  // Blur and hidden set the same mark. Turning visible spends it, so the focus that follows finds
  // nothing to do and the count stays at 1.
  window.dispatchEvent(new Event('blur'));
  setVisibility('hidden');
  setVisibility('visible');
  window.dispatchEvent(new Event('focus'));
  expect(refresh).toHaveBeenCalledTimes(1);

  // Hiding the page marks it as left. The focus below is refused because the page is not shown,
  // but the mark stays, so showing the page again brings the second refresh.
  shown.value = false;
  await nextTick();
  window.dispatchEvent(new Event('blur'));
  window.dispatchEvent(new Event('focus'));
  expect(refresh).toHaveBeenCalledTimes(1);
  shown.value = true;
  await nextTick();
  expect(refresh).toHaveBeenCalledTimes(2);
});

test('a return behind an open record counts when the record closes', async () => {
  const { enabled, refresh } = await openPage();
  // While disabled, the focus returns before the mark is cleared. The watcher on enabled then
  // finds it still set.
  enabled.value = false;
  await nextTick();
  window.dispatchEvent(new Event('blur'));
  window.dispatchEvent(new Event('focus'));
  expect(refresh).not.toHaveBeenCalled();
  enabled.value = true;
  await nextTick();
  expect(refresh).toHaveBeenCalledOnce();
});

test('a refresh in place keeps the scroll position of the page body', async () => {
  const body = document.createElement('div');
  body.className = 'crm-m-body';
  body.style.cssText = 'height: 100px; overflow: auto';
  body.innerHTML = '<p style="height: 900px"></p>';
  document.body.append(body);
  body.scrollTop = 240;
  // The reload moves the body to 0, as a list does. The helper has read 240 before it and writes
  // that back one tick after it.
  await refreshKeepingScroll(body.firstElementChild, async () => {
    body.scrollTop = 0;
  });
  expect(body.scrollTop).toBe(240);
  body.remove();
});
