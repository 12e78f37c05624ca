import { beforeEach, expect, test } from 'vitest';

import type { CommanderPollResult, CommanderSession } from '../../../src/api/agent/commander';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { services } from '..';
import { leadBook } from '../leads/lead-book';

const root = '/crm-agent/v1/assistant/commander';
const context = { uiContext: {} };

let opened: ReturnType<typeof openServices>;
let sales: ReturnType<typeof opened.as>;
let path: string;
beforeEach(async () => {
  opened = openServices(services);
  sales = opened.as(staff.sales);
  const draft = { ...context, approvalMode: 'AUTO_SAVE_DRAFTS', title: '会话' };
  const { answer } = await sales('POST', `${root}/sessions`, draft);
  path = `${root}/sessions/${(answer as CommanderSession).sessionId}`;
});

const tell = (message: string) =>
  sales('POST', `${path}/turns`, { ...context, message, requestId: crypto.randomUUID() });

async function later(minutes = 0.1) {
  opened.gateway.clock.advance(minutes * 60_000);
  const { answer } = await sales('GET', `${path}/poll?after=0`);
  return answer as CommanderPollResult;
}

test('an instruction gets on by the clock; a gate takes one answer, a new instruction closes it', async () => {
  await tell('汇总商机');
  expect((await tell('帮助')).status).toBe(409);
  const { session } = await later(5);
  expect(session).toMatchObject({ status: 'COMPLETED' });
  expect(session.latestReply).toMatch(/方案报价：\d+个/);

  await tell('不明白的话');
  const { pendingQuestion: question } = (await later()).session;
  expect(question?.options?.map(({ label }) => label.split(' ')[0])).toEqual([
    '查询',
    '新建客户',
    '新建线索',
    '跟进',
    '修改商机',
    '生成文档',
    '汇总商机',
  ]);
  const reply = () =>
    sales('POST', `${path}/questions/answer`, {
      ...context,
      answerText: '查询 不存在的名称',
      gateId: question?.gateId,
      requestId: crypto.randomUUID(),
    });
  expect([(await reply()).status, (await reply()).status]).toEqual([200, 409]);
  expect((await later()).session.latestReply).toContain('没有与“不存在的名称”有关的记录');

  await tell('帮助');
  expect((await later()).session.status).toBe('WAITING_USER_QUESTION');
  await tell('查询 云杉');
  expect((await later()).session).toMatchObject({ pendingQuestion: null, status: 'COMPLETED' });
  expect((await opened.as(staff.colleague)('GET', path)).status).toBe(404);
});

test('documents of every kind are written; what cannot be is named', async () => {
  await tell('生成文档 杭州云杉 · 三坐标测量设备');
  const { session } = await later(1);
  expect(session.draftReceipts?.map(({ entityType }) => entityType)).toEqual([
    'customer_requirement_checklist',
    'opportunity_stage_document',
    'quotation_snapshot',
    'contract_document',
  ]);
  await tell('生成文档 杭州云杉 · 年度耗材框架协议');
  expect((await later(1)).session.latestReply).toMatch(/报价单未生成：商机已结束/);
});

test('a lead that somebody has worked on is not withdrawn', async () => {
  const { gateway } = opened;
  const leads = gateway.part(leadBook);
  await tell('新建线索 展会咨询');
  const { pendingUiAction: plan } = (await later()).session;
  const fields = {
    companyName: '',
    contactName: '',
    intention: '',
    name: '展会咨询',
    sourceNote: '',
  };
  const stored = leads.create(staff.sales, fields, { ownerUserId: staff.sales.id });
  await sales('POST', `${path}/ui-actions/receipt`, {
    ...context,
    actionToken: plan?.actionToken,
    createdDraftReceipt: {
      domain: 'sales',
      entityType: 'lead',
      summary: '新建线索草稿',
      targetId: stored.lead.id,
      targetRoute: '/sales/leads',
      withdrawable: true,
    },
    gateId: plan?.gateId,
    overallStatus: 'EXECUTED',
    requestId: crypto.randomUUID(),
    stepOutcomes: [],
    summary: '已新建',
  });
  const [receipt] = (await later()).session.draftReceipts ?? [];
  const withdraw = () =>
    sales('POST', `${root}/drafts/${receipt?.receiptId}/withdraw`, {
      requestId: crypto.randomUUID(),
    });
  const { updatedAt } = stored.lead;
  leads.touch(stored);
  expect((await withdraw()).status).toBe(409);
  stored.lead.updatedAt = updatedAt;
  expect((await withdraw()).status).toBe(200);
  expect(stored.control.deleted).toBe(true);
});
