/*
 * Drives the sheet command and its helpers with scripted failures and checks phase, alert and
 * callbacks. Most command tests call the real `useSheetCommand` outside a component through
 * `openCommand`; the first one puts it behind a rendered confirmation and works its buttons. The
 * later tests cover direct actions, which map a failure to an alert, a toast or silence, and the
 * texts of confirmations.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { effectScope, h, ref } from 'vue';

import { button } from '@/testing/questions';

import { renderPhone } from '../render-phone';
import { MobileConfirmSheet } from '../sheet';
import {
  actionConfirmFacts,
  describeActionFailure,
  SheetAlert,
  summarizeNames,
  useAskedAction,
  useSheetCommand,
} from '.';
import type { SheetCommandOptions } from '.';

/**
 * Each submit takes the next answer: a truthy one is thrown, a missing one lets the command
 * succeed without a result. `options` are spread last, so a callback given there replaces the spy,
 * which is then returned unused.
 */
function openCommand(answers: unknown[], options: Partial<SheetCommandOptions> = {}) {
  const onFailure = vi.fn<NonNullable<SheetCommandOptions['onFailure']>>();
  const onSaved = vi.fn<SheetCommandOptions['onSaved']>();
  const command = useSheetCommand({
    notSavedCopy: { detail: '确认后可以重新领取。', message: '已核对：尚未领取。' },
    onFailure,
    onSaved,
    submit: async () => {
      const answer = answers.shift();
      if (answer) throw answer;
    },
    verify: async () => 'not-saved',
    verifyingCopy: '正在读取客户的最新状态。',
    ...options,
  });
  return { command, onFailure, onSaved };
}

test('a claim whose answer was lost is verified in its sheet and can be sent again', async () => {
  const open = ref(true);
  // Only one answer is scripted, so the second submit succeeds and `onSaved` closes the sheet.
  const { command } = openCommand([{ code: 'ECONNABORTED' }], {
    onSaved: () => (open.value = false),
  });
  await renderPhone(() =>
    h(
      MobileConfirmSheet,
      {
        busy: command.working.value,
        confirmDisabled: !command.canSubmit.value,
        confirmLabel: '领取',
        onConfirm: command.submit,
        open: open.value,
        title: '领取客户？',
      },
      () =>
        command.alert.value &&
        h(SheetAlert, { alert: command.alert.value, onVerify: command.verify }),
    ),
  );
  await button('领取').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('结果未知，请先刷新核对');
  // The phase is now `unknown`, in which `canSubmit` is false; only the default `not-saved` of
  // `verify` opens the button again.
  await expect.element(button('领取')).toBeDisabled();
  await button('刷新核对').click();
  await expect.element(page.getByText('已核对：尚未领取。')).toBeVisible();
  await button('领取').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('a failing service leaves the command open, or its outcome unknown where that is asked', async () => {
  const plain = openCommand([{ status: 503, traceId: 'trace-0001' }]).command;
  await plain.submit();
  // In `editing` the same command may be sent again at once, whereas `unknown` below holds it back
  // until it is verified.
  expect(plain.phase.value).toBe('editing');
  expect(plain.alert.value).toMatchObject({ traceId: 'trace-0001', type: 'error' });
  const careful = openCommand([{ status: 503 }], { unknownOnUnavailable: true }).command;
  await careful.submit();
  expect(careful.phase.value).toBe('unknown');
  expect(careful.alert.value).toMatchObject({ type: 'warning', verify: true });
});

test('a command whose record went another way is over until the sheet opens anew', async () => {
  const alert = { message: '客户已被陈思远领取。', type: 'info' as const };
  // A 504 has to end in `unknown`, since `verify` does nothing in another phase and the settled
  // alert would never come.
  const { command } = openCommand([{ status: 504 }], {
    verify: async () => ({ alert, kind: 'settled' }),
  });
  await command.submit();
  await command.verify();
  expect(command.alert.value).toEqual(alert);
  expect(command.canSubmit.value).toBe(false);
  command.reset();
  expect(command.canSubmit.value).toBe(true);
});

test('what was changed after a try that took effect is not sent to the record again', async () => {
  const onOvertaken = vi.fn();
  const submit = vi.fn().mockRejectedValue({ status: 503 });
  const { command } = openCommand([], { onOvertaken, submit, verify: async () => 'saved' });
  await command.submit();
  // The 503 left the first try in doubt, so `renew` marks the command as contested. The second
  // submit therefore verifies first, hears `saved` and ends before it sends.
  command.renew();
  await command.submit();
  expect(submit).toHaveBeenCalledOnce();
  expect(onOvertaken).toHaveBeenCalledOnce();
  expect(command.alert.value?.message).toMatch(/^先前提交的内容已生效/);
  expect(command.canSubmit.value).toBe(false);
});

test('a refusal says what blocks the command and what to read again', async () => {
  const reasonItems = ['ACTIVE_OPPORTUNITY', 'OPEN_CONTRACT'];
  const blocked = openCommand([{ reason: 'POOL_RELEASE_BLOCKED', reasonItems, status: 409 }]);
  await blocked.command.submit();
  expect(blocked.command.alert.value).toMatchObject({ type: 'error' });
  expect(blocked.command.alert.value?.items?.length).toBeGreaterThan(0);
  expect(blocked.command.alert.value?.traceId).toBeUndefined();

  const refused = openCommand([{ message: '仍有回款以此为依据。', status: 400 }]);
  await refused.command.submit();
  expect(refused.command.alert.value).toMatchObject({ detail: '仍有回款以此为依据。' });

  const gone = openCommand([{ status: 404 }]);
  await gone.command.submit();
  // A bare 404 means the row behind the sheet is out of date, so the list is loaded again; the
  // versioned 409 below asks for the record instead.
  expect(gone.onFailure.mock.lastCall?.[0]).toMatchObject({ refreshList: true, reread: false });
  const changed = openCommand([{ status: 409 }], { versioned: true });
  await changed.command.submit();
  expect(changed.onFailure.mock.lastCall?.[0]).toMatchObject({ refreshList: false, reread: true });
});

test.each([
  [{ status: 401 }, { mode: 'none' }],
  [
    { status: 503, traceId: 'trace-0001' },
    { mode: 'alert', traceId: 'trace-0001', verify: false },
  ],
  [{ code: 'ECONNABORTED' }, { mode: 'alert', verify: true }],
  [{ status: 409 }, { mode: 'toast', reread: true }],
  [{ status: 403 }, { mode: 'toast', reread: false }],
])('a direct action that fails with %j', (error, feedback) => {
  // `toMatchObject` passes over further keys, so the message texts are not pinned here.
  expect(describeActionFailure(error, { versioned: true })).toMatchObject(feedback);
});

test('an action that fails after its record was left is told all the same', async () => {
  const onRefused = vi.fn();
  const scope = effectScope();
  // The action registers `onScopeDispose`, so it gets a scope of its own that the test can stop
  // without a component.
  const action = scope.run(() => useAskedAction({ onRefused }));
  let fail: (error: unknown) => void = () => undefined;
  const answer = new Promise((_, reject) => (fail = reject));
  const done = action?.run(
    () => answer,
    () => undefined,
  );
  // The scope ends before the answer does. The failure then counts as one of a record already
  // left: it is shown as a message, and `onRefused` stays silent.
  scope.stop();
  fail({ status: 503 });
  await done;
  await expect.element(page.getByText(/^服务暂时不可用/)).toBeVisible();
  expect(onRefused).not.toHaveBeenCalled();
});

test('confirmations leave out what is unknown and count what is many', () => {
  // A count of 0 is falsy and drops its row just as the absent `recoverable` does.
  const facts = actionConfirmFacts({ consequence: '进入公海', count: 0, subject: '杭州云栖' });
  expect(facts.map(({ label }) => label)).toEqual(['对象', '后果']);
  // The first name is trimmed and the number covers all names, the first included: three names
  // give 3.
  expect(summarizeNames([' 周敏 ', '何静怡', '赵一帆'])).toBe('周敏 等 3 条');
  expect([summarizeNames(['周敏'], '位'), summarizeNames([])]).toEqual(['周敏', '']);
});
