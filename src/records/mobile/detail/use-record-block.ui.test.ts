/*
 * Loads a block once, cuts the connection, and compares what `renew` and `reload` leave of the
 * loaded data.
 */
import { expect, test } from 'vitest';
import { defineComponent } from 'vue';

import { renderPhone } from '@/components/mobile/render-phone';

import { useBlockRead } from './use-record-block';

test('what is seen again without a network stays as it was; whoever asks for it is told', async () => {
  let isReached = true;
  const read = async () =>
    isReached ? '两份附件' : Promise.reject(new TypeError('Failed to fetch'));
  let block: ReturnType<typeof useBlockRead<string>> | undefined;
  await renderPhone(
    defineComponent(() => {
      block = useBlockRead(read);
      return () => null;
    }),
  );
  await block?.reload();
  isReached = false;
  // The `TypeError` carries no status, so `renew` keeps the data, while the `reload` below drops
  // it and shows the failure.
  await block?.renew();
  expect([block?.phase.value, block?.data.value]).toEqual(['ready', '两份附件']);
  await block?.reload();
  expect([block?.phase.value, block?.data.value]).toEqual(['error', undefined]);
});
