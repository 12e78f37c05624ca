/*
 * Drives useReleaseInfo with a source that the test sets by hand and a loader whose promises it
 * settles itself, so that an old answer can come in after a newer opening has begun.
 */
import { describe, expect, it } from 'vitest';
import { nextTick, ref } from 'vue';

import type { ReleaseInfo } from '@/api/release';

import { useReleaseInfo } from './release-info';

const release = (version: string): ReleaseInfo => ({
  changes: [],
  publishedAt: '2026-12-03',
  title: '版本更新',
  version,
});

describe('useReleaseInfo', () => {
  it('reads at each opening and drops the answer of an earlier one', async () => {
    const answers: { reject(error: Error): void; resolve(value: ReleaseInfo): void }[] = [];
    const user = ref('');
    const info = useReleaseInfo(
      () => user.value,
      () => new Promise((resolve, reject) => answers.push({ reject, resolve })),
    );
    // The watcher runs at once, but an empty source starts no read.
    expect([answers.length, info.loading.value]).toEqual([0, false]);

    const opening = async (value: string) => {
      user.value = value;
      await nextTick();
    };
    await opening('u-1');
    await opening('');
    expect(info.loading.value).toBe(false);
    await opening('u-1');
    // The first answer arrives during the second read for the same user; it must neither show nor
    // end the loading.
    answers[0]?.resolve(release('1.0'));
    await nextTick();
    expect([info.release.value, info.loading.value]).toEqual([undefined, true]);

    answers[1]?.resolve(release('2.0'));
    await nextTick();
    await nextTick();
    expect([info.release.value?.version, info.loading.value]).toEqual(['2.0', false]);

    // A failed read must not leave the 2.0 of the opening before on show.
    await opening('u-2');
    answers[2]?.reject(new Error('503'));
    await nextTick();
    await nextTick();
    expect(info.release.value).toBeUndefined();
    expect(info.error.value).toBe('版本信息暂不可用，请稍后重新打开。');
  });
});
