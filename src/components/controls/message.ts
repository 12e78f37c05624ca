/*
 * Shows short notices through one shared reactive list and one stack component, which is rendered
 * into the body with the first notice and kept from then on. Both exported objects turn what they
 * are told into a notice and hand it to `show`, and the stack reports each finished one through
 * `onGone`, which takes it off the list.
 */
import { h, render, shallowReactive } from 'vue';

import MessageStack from './MessageStack.vue';
import type { Notice, Tone } from './tone';

type Told = string | { content: string; key?: string };

const shown = shallowReactive<Notice[]>([]);
let stack: HTMLElement | undefined;
let count = 0;

/** Words that pass by at the top of the page: message.success('已保存') */
export const message = {
  destroy: () => void shown.splice(0),
  error: (told: Told, seconds?: number) => tell('error', told, seconds),
  info: (told: Told, seconds?: number) => tell('info', told, seconds),
  success: (told: Told, seconds?: number) => tell('success', told, seconds),
  warning: (told: Told, seconds?: number) => tell('warning', told, seconds),
};

/** The same with a heading, in the upper right corner. */
export const notification = {
  success: (told: { description: string; duration: number; message: string }) =>
    show({
      description: told.description,
      key: nextKey(),
      seconds: told.duration,
      text: told.message,
      tone: 'success',
    }),
};

function tell(tone: Tone, told: Told, seconds = 3): void {
  const { content, key = nextKey() } = typeof told === 'string' ? { content: told } : told;
  show({ key, seconds, text: content, tone });
}

/** One with the same key takes the place of the earlier one. */
function show(notice: Notice): void {
  stack ??= openStack();
  const place = shown.findIndex(({ key }) => key === notice.key);
  shown.splice(place < 0 ? shown.length : place, 1, notice);
}

function openStack(): HTMLElement {
  const root = document.body.appendChild(document.createElement('div'));
  // A notice whose place was taken by another with the same key is no longer in the list. Being
  // told late that it is gone must then remove nothing, whereas `splice(-1, 1)` would take the
  // last notice.
  const drop = (notice: Notice) => {
    const place = shown.indexOf(notice);
    if (place >= 0) shown.splice(place, 1);
  };
  render(h(MessageStack, { notices: shown, onGone: drop }), root);
  return root;
}

function nextKey(): string {
  count += 1;
  return `notice-${count}`;
}
