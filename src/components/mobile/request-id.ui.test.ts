/*
 * Checks when a repeated save carries the request id of the one before. Mobile form and sheet
 * command are brought to the same two calls, send and verify, and go through one table of
 * failures. The submit function records each id it gets and throws the failure under test.
 */
import { describe, expect, test } from 'vitest';

import { useSheetCommand } from './command';
import { useMobileForm } from './form';

type Submit = (requestId: string) => Promise<void>;

const protocols = {
  form(submit: Submit) {
    const form = useMobileForm({
      fields: { name: { label: '名称' } },
      model: { name: '' },
      subject: () => '编辑客户',
      submit: ({ requestId }) => submit(requestId),
      // The check finds nothing saved, so the user may send again.
      verify: async () => 'not-saved',
    });
    return { send: form.save, verify: form.verify };
  },
  'sheet command'(submit: Submit) {
    const command = useSheetCommand({
      notSavedCopy: { detail: '', message: '' },
      onSaved: () => undefined,
      submit,
      verify: async () => 'not-saved',
      verifyingCopy: '',
      versioned: true,
    });
    return { send: command.submit, verify: command.verify };
  },
};

describe.each(Object.entries(protocols))('a %s repeats its request id', (_name, open) => {
  // "same" stands where the first request may have reached the service without a clear answer;
  // repeating the id marks the second as the same request. "new" stands where the answer was a
  // clear refusal.
  test.each<[string, unknown, 'new' | 'same']>([
    ['a time-out', { code: 'ECONNABORTED' }, 'same'],
    ['a lost connection', { code: 'ERR_NETWORK' }, 'same'],
    ['a gateway time-out', { status: 504 }, 'same'],
    ['a failing service', { status: 500 }, 'same'],
    ['an unavailable service', { status: 503 }, 'same'],
    ['a page for an answer', { response: { data: '<html></html>', status: 502 } }, 'same'],
    ['refused fields', { fieldErrors: [{ field: 'name', message: '必填' }], status: 422 }, 'new'],
    ['a newer version', { status: 409 }, 'new'],
    ['a business rule', { reason: 'POOL_NOT_IN_POOL', status: 409 }, 'new'],
    ['a missing right', { status: 403 }, 'new'],
    ['an expired sign-in', { status: 401 }, 'new'],
  ])('after %s', async (_failure, failure, expected) => {
    const sent: string[] = [];
    const { send, verify } = open(async (requestId) => {
      sent.push(requestId);
      // Only the first attempt fails; the second one ends the test with two ids to compare.
      if (sent.length === 1) throw failure;
    });
    await send();
    await verify();
    await send();
    expect(sent).toHaveLength(2);
    expect(sent[0] === sent[1] ? 'same' : 'new').toBe(expected);
  });

  // A 401 alone brings a new id, but here it says nothing about the 503 before it, whose outcome
  // is still open. All three attempts therefore share one id.
  test('after an expired sign-in that followed a failing service', async () => {
    const failures = [{ status: 503 }, { status: 401 }];
    const sent = new Set<string>();
    const { send } = open(async (requestId) => {
      sent.add(requestId);
      const failure = failures.shift();
      if (failure) throw failure;
    });
    await send();
    await send();
    await send();
    expect([sent.size, failures.length]).toEqual([1, 0]);
  });
});
