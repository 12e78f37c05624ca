/*
 * Checks the pieces that carry a page from phone to computer: the address rewriting, the state of
 * the sending helper, and the date and paging helpers for screens that only show data. Most
 * helpers are pure and compared with literal results. The sender and the list loader are mocks, so
 * the tests can count calls and compare request ids.
 */
import { describe, expect, it, vi } from 'vitest';

import { createClientPager, formatExclusiveDateRange, weekdayName } from './desktop-suggested';
import { useSendToDesktop } from './desktop-suggested';
import { toDesktopUrl } from './desktop-url';

const gateway = 'https://gateway.example';
const page = 'https://phone.example';

// In the second row the address's own from=a beats from=b of the hash route, while to=c is added
// because its name is still free. The last two rows have no usable gateway, as ftp is not a web
// protocol and the other is empty, so the page origin takes over.
it.each([
  ['/?layout=mobile#/sales/leads?stage=1', gateway, `${gateway}/sales/leads?stage=1`],
  ['/?from=a#/sales/leads?from=b&to=c', gateway, `${gateway}/sales/leads?from=a&to=c`],
  ['/#/mobile/mine', gateway, `${gateway}/`],
  ['/crm/#/mobile/features', gateway, `${gateway}/crm/`],
  ['/#/overview', 'ftp://files.example', `${page}/overview`],
  ['/#/overview', '', `${page}/overview`],
])('makes the desktop link of %s on %s', (address, origin, expected) => {
  expect(toDesktopUrl(address, origin, page)).toBe(expected);
});

describe('sending a page to the computer', () => {
  it('keeps its request id until a send succeeds', async () => {
    const sender = vi.fn(async () => undefined as unknown);
    const machine = useSendToDesktop({
      path: () => '/settings/business',
      sender: () => sender,
      title: () => '租户业务配置',
    });
    // Only the first call fails; later ones fall back to the resolving mock. A timeout leaves open
    // whether the message arrived, hence the phase 'unknown' rather than 'failed'.
    sender.mockRejectedValueOnce(Object.assign(new Error('timeout'), { code: 'ECONNABORTED' }));
    expect(await machine.send()).toBe(false);
    expect(machine.phase.value).toBe('unknown');
    expect(machine.alert.value?.title).toBe('没有发送成功');

    // Both sends start before either settles; the overlapping one must report false instead of
    // sending a second time.
    expect(await Promise.all([machine.send(), machine.send()])).toEqual([true, false]);
    const ids = sender.mock.calls.map(
      (call: unknown[]) => (call[0] as { requestId: string }).requestId,
    );
    // The set collapses equal ids, so size 1 proves that the retry reused the id of the timed-out
    // attempt.
    expect(new Set(ids).size).toBe(1);
    expect(machine.currentRequestId()).toBe('');
  });

  it.each([
    [{ kind: 'session-expired' }, 'idle', undefined],
    [{ errors: [{ field: 'path', message: '路径不对' }], kind: 'fields' }, 'failed', '路径不对'],
    [{ kind: 'rejected', message: '不能发送' }, 'failed', '不能发送'],
  ] as const)('tells a failure of the kind %o', async (failure, phase, text) => {
    const machine = useSendToDesktop({
      describeFailure: () => structuredClone(failure) as never,
      path: () => '/a',
      sender: () => () => Promise.reject(new Error('refused')),
      title: () => 'A',
    });
    await machine.send();
    expect([machine.phase.value, machine.alert.value?.message]).toEqual([phase, text]);
  });
});

it('reads periods whose last day is not theirs', () => {
  // The end day is exclusive, so the period from 1 to 2 May is a single day and prints without a
  // separator.
  expect(formatExclusiveDateRange('2024-05-01', '2024-05-02')).toBe('2024-05-01');
  expect(formatExclusiveDateRange('2024-05-01', '2024-06-01')).toBe('2024-05-01 至 2024-05-31');
  expect(formatExclusiveDateRange('', '2024-06-01')).toBe('2024-06-01');
  expect([weekdayName('2024-02-29'), weekdayName('2024-02-30')]).toEqual(['星期四', '']);
});

it('serves a whole list in batches and reads it anew from the first', async () => {
  const loadAll = vi.fn(async () => Array.from({ length: 45 }, (_, index) => index));
  const pager = createClientPager(loadAll);
  await pager.fetch({ batch: 1, pageSize: 20 });
  // Batch 3 starts at 40 and would end at 60, past the 45 items, so five remain and hasMore is
  // false.
  const last = await pager.fetch({ batch: 3, pageSize: 20 });
  expect(last).toMatchObject({ hasMore: false, items: { length: 5 }, total: 45 });
  await pager.fetch({ batch: 1, pageSize: 20 });
  // Two loads for three fetches: batch 3 was cut from the held list, and the second batch 1 loaded
  // again.
  expect(loadAll).toHaveBeenCalledTimes(2);
});
