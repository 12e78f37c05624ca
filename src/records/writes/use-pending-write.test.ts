/*
 * Plays a scripted service against `usePendingWrite` and watches which request ids go out. `open`
 * builds a fresh write for each case: the test queues outcomes in `answers`, submits notes, then
 * compares `sent`, the mocks and the refs. An id that turns up again in `sent` means the open
 * request was repeated; a new id means the earlier one was over or had given way.
 */
import { effectScope } from 'vue';
import { expect, it, vi } from 'vitest';

import { usePendingWrite } from './use-pending-write';
import type { Identified, WriteProgress } from './use-pending-write';
import { useStep } from '../use-step';

interface Note {
  text: string;
}

/**
 * Has no status, so the outcome stays unknown: the write remains pending and `unconfirmed`.
 */
const lost = () => Promise.reject(new Error('no answer'));
/**
 * Has a status and so counts as a definite refusal: it ends a first attempt, but a repeated one
 * only when `isReplayRejected` agrees.
 */
const refused = (status: number) => () =>
  Promise.reject(Object.assign(new Error('refused'), { code: 'REFUSED', status }));

/**
 * Without `lookUp`, `check` sends the pending write again and so uses up the next queued answer.
 */
function open(lookUp?: () => Promise<{ progress: WriteProgress }>) {
  const sent: Identified<Note>[] = [];
  const answers: (() => Promise<WriteProgress>)[] = [];
  const onSaved = vi.fn();
  const onFound = vi.fn();
  const onRefused = vi.fn();
  const write = effectScope().run(() =>
    usePendingWrite({
      describe: () => '失败',
      lookUp,
      missingText: '没有收到',
      onFound,
      onRefused,
      onSaved,
      progressOfAnswer: (answer: WriteProgress) => answer,
      progressOfReceipt: ({ progress }) => progress,
      runningText: '处理中',
      send(note: Identified<Note>): Promise<WriteProgress> {
        sent.push(note);
        // An empty queue answers 'done', so only other outcomes have to be queued.
        return answers.shift()?.() ?? Promise.resolve('done');
      },
      step: useStep({ describe: () => '失败' }),
    }),
  );
  if (!write) throw new Error('No scope');
  return { answers, onFound, onRefused, onSaved, sent, write };
}

it('answers what was sent first before anything else goes out', async () => {
  const { answers, onSaved, sent, write } = open();
  answers.push(lost);
  expect(await write.submit({ text: '一' })).toBe(false);
  expect(write.unconfirmed.value).toBe(true);
  expect(await write.submit({ text: '二' })).toBe(false);
  expect(sent).toHaveLength(1);
  // The same content is the same request, and its answer settles it.
  expect(await write.submit({ text: '一' })).toBe(true);
  expect(sent[1]).toEqual(sent[0]);
  expect(onSaved).toHaveBeenCalledOnce();
  expect(await write.submit({ text: '一' })).toBe(true);
  expect(sent[2]?.requestId).not.toBe(sent[0]?.requestId);
});

it('holds nothing back once it was given up, whatever comes of it later', async () => {
  const { answers, write } = open();
  // Replaced once `send` runs. `submit` must get there before it first waits, or the call below
  // does nothing and `first` never ends.
  let fail = () => {};
  answers.push(() => new Promise((_, reject) => (fail = () => reject(new Error('late')))));
  const first = write.submit({ text: '一' });
  write.discard();
  // By now `pending` no longer holds this write, so the late failure cannot set `unconfirmed`
  // again.
  fail();
  await first;
  expect(await write.submit({ text: '二' })).toBe(true);
});

// A 429 turns away only the repeat: the lost first try may still have taken effect, so its id
// stays in use. A 409 settles it, and the same text then gets a new id.
it.each([
  [429, true],
  [409, false],
])('%i to a second attempt: the first one is open still %s', async (status, stays) => {
  const { answers, sent, write } = open();
  answers.push(lost, refused(status));
  await write.submit({ text: '一' });
  await write.check();
  expect(write.unconfirmed.value).toBe(stays);
  await write.submit({ text: '一' });
  expect(sent[2]?.requestId === sent[0]?.requestId).toBe(stays);
});

it('has nothing read anew after a write that never went out', async () => {
  const { answers, onRefused, write } = open();
  // Each refusal meets a first attempt and ends it, but 425 returns before `onRefused` is reached.
  answers.push(refused(425), refused(409));
  await write.submit({ text: '一' });
  expect(onRefused).not.toHaveBeenCalled();
  await write.submit({ text: '一' });
  expect(onRefused).toHaveBeenCalledOnce();
});

it('gives way to other content once somebody has looked, and is still known by its own', async () => {
  const { answers, sent, write } = open();
  answers.push(lost, lost);
  await write.submit({ text: '一' });
  // Clears `unconfirmed` but keeps `pending`, so the same text still finds its old id.
  write.release();
  await write.submit({ text: '一' });
  write.release();
  expect(await write.submit({ text: '二' })).toBe(true);
  const [first, second, third] = sent.map(({ requestId }) => requestId);
  expect([second === first, third === first]).toEqual([true, false]);
});

it.each<[WriteProgress, { found: number; info: string; pending: boolean }]>([
  ['done', { found: 1, info: '', pending: false }],
  ['running', { found: 0, info: '处理中', pending: true }],
  ['foreign', { found: 0, info: '处理中', pending: true }],
  ['absent', { found: 0, info: '没有收到', pending: true }],
])('a receipt that says %s', async (progress, expected) => {
  const { answers, onFound, sent, write } = open(() => Promise.resolve({ progress }));
  answers.push(() => Promise.resolve('running'));
  expect(await write.submit({ text: '一' })).toBe(false);
  expect(write.info.value).toBe('处理中');
  await write.check();
  expect({
    found: onFound.mock.calls.length,
    info: write.info.value,
    pending: write.pending.value !== undefined,
  }).toEqual(expected);
  // Only what never arrived gives way to other content.
  const next = await write.submit({ text: '二' });
  expect(next).toBe(progress === 'absent' || progress === 'done');
  // 'running' and 'foreign' leave the write unconfirmed, so the second note is held back and one
  // id was sent; after 'absent' or 'done' it goes out under a second id.
  expect(new Set(sent.map(({ requestId }) => requestId)).size).toBe(next ? 2 : 1);
});
