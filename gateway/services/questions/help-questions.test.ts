/*
 * Tests the help through the gateway, as a client would use it. One test compares the names quoted
 * in the steps with the source texts of the user interface; the other sends a question, starts an
 * analysis of it, moves the clock on and reads the draft.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

import type { HelpDoc, HelpQuestion } from '../../../src/api/agent/help-assistant';
import type { ManagedAiOperation } from '../../../src/api/agent/managed-ai';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { services } from '../index';

const path = '/crm-agent/v1/assistant/help';
const { as, gateway } = openServices(services);

it('names pages, buttons and fields as they are called', async () => {
  const source = join(import.meta.dirname, '../../../src');
  const texts = ['api', 'framework', 'layouts', 'records', 'router', 'views']
    .flatMap((folder) => {
      const files = readdirSync(join(source, folder), { encoding: 'utf8', recursive: true });
      return files.map((file) => join(source, folder, file));
    })
    .filter((file) => /(?<!\.test)\.(ts|vue)$/.test(file))
    .map((file) => readFileSync(file, 'utf8'))
    .join('\n');
  const docs = (await as(staff.everything)('GET', path)).answer as HelpDoc[];
  // Takes what stands between “ and ”. A quotation containing ？ does not match, which leaves out
  // the sample question about payments.
  const named = docs.flatMap(({ steps }) => steps.join().match(/(?<=“)[^”？]+(?=”)/g) ?? []);
  // Guards the next check, which would pass with an empty list if the pattern stopped matching.
  expect(named.length).toBeGreaterThan(30);
  expect(named.filter((name) => !texts.includes(name))).toEqual([]);
});

it.each([
  ['怎么把线索转成客户', '把线索转为客户'],
  ['怎么把客户转给同事', '把客户移交给同事'],
  ['如何审批合同', '请按“办理等我审批的申请”的步骤操作。'],
  ['如何修改合同', '请按“变更合同”的步骤操作。'],
  ['如何删除合同', '没有直接的答案，最接近的是“新增合同并提交审批”'],
  ['今天食堂吃什么', undefined],
])('%s', async (text, title) => {
  const call = as(staff.sales);
  const body = { requestId: crypto.randomUUID(), text };
  const { id } = (await call('POST', `${path}/questions`, body)).answer as HelpQuestion;
  // Sending the same requestId again has to give the same question, not a second one.
  expect((await call('POST', `${path}/questions`, body)).answer).toMatchObject({ id });
  const reference = { purpose: 'HELP', referenceId: id, referenceType: 'help-question' };
  const operation = { operationId: crypto.randomUUID(), purpose: 'HELP', reference };
  await call('POST', '/crm-agent/v1/managed-ai/operations', operation);
  gateway.clock.advance(5000);
  const { answer } = await call(
    'GET',
    `/crm-agent/v1/managed-ai/operations/${operation.operationId}`,
  );
  const { draft, status } = answer as ManagedAiOperation;
  expect(status).toBe(title ? 'COMPLETED' : 'WAITING_DATA');
  // Without an expected title this compares with an empty text and always holds, so the status
  // carries that case.
  expect(draft).toContain(title ?? '');
  // A question belongs to the person who asked it; for a colleague the reference does not exist.
  const other = await as(staff.colleague)('POST', '/crm-agent/v1/managed-ai/reference', reference);
  expect(other.status).toBe(404);
});
