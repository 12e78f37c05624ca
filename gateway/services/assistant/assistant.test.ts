/*
 * Drives the assistant through its routes, as a salesperson's page would. Before each test a new
 * gateway and a new session are opened, and their handles are kept in three shared variables. A
 * test sends an instruction with `tell`, moves the clock and polls with `later`, and then reads
 * either the final reply or the gate at which the session waits. Gates are answered by further
 * posts that carry the gate's id, after which the clock has to move again.
 */
import { beforeEach, expect, test } from 'vitest';

import type { CommanderPollResult, CommanderSession } from '../../../src/api/agent/commander';
import { people, staff } from '../../core/people';
import { openServices } from '../../testing';
import { services } from '..';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { taskBook } from '../office-tasks/task-book';

const root = '/crm-agent/v1/assistant/commander';
const context = { uiContext: {} };

/**
 * Set anew by `open` before each test. The helpers below read them at call time, so a test may
 * call `open` again and go on with the new session.
 */
let opened: ReturnType<typeof openServices>;
let sales: ReturnType<typeof opened.as>;
let path: string;
// Wrapped in an arrow function because vitest passes its test context to the hook; handed over
// directly, `open` would take that context for its `users`.
beforeEach(() => open());

async function open(users = people) {
  opened = openServices(services, users);
  sales = opened.as(staff.sales);
  const draft = { ...context, approvalMode: 'AUTO_SAVE_DRAFTS', title: '会话' };
  const { answer } = await sales('POST', `${root}/sessions`, draft);
  path = `${root}/sessions/${(answer as CommanderSession).sessionId}`;
}

/**
 * A new `requestId` for each call makes two equal messages two separate requests.
 */
const tell = (message: string) =>
  sales('POST', `${path}/turns`, { ...context, message, requestId: crypto.randomUUID() });

/**
 * The default of 0.1 minutes is 6,000 ms on the gateway's clock, and 5 minutes are 300,000. No
 * real time is waited for.
 */
async function later(minutes = 0.1) {
  opened.gateway.clock.advance(minutes * 60_000);
  const { answer } = await sales('GET', `${path}/poll?after=0`);
  return answer as CommanderPollResult;
}

test('an instruction gets on by the clock; a gate takes one answer, a new instruction closes it', async () => {
  await tell('汇总商机');
  // The clock has not moved since the first instruction, so that one is still under way and the
  // second is turned down.
  expect((await tell('帮助')).status).toBe(409);
  const { session } = await later(5);
  expect(session).toMatchObject({ status: 'COMPLETED' });
  expect(session.latestReply).toMatch(/方案报价：\d+个/);
  await tell('汇总商机 只看大客户');
  // Both steering messages arrive before the clock moves. The later one wins: the reply begins
  // with 方案报价 and lists no 商务谈判 before the remark on the wish that was not followed.
  for (const message of ['只看商务谈判', '只看方案报价']) {
    await sales('POST', `${path}/steer`, { message, requestId: crypto.randomUUID() });
  }
  expect((await later(5)).session.latestReply).toMatch(
    /^您可见的商机，按阶段汇总：\n方案报价：.+\n未按“只看大客户”调整/,
  );

  await tell('不明白的话');
  const { pendingQuestion: question } = (await later()).session;
  // Compares the first word of each label, and the order too. It is the order in which `examples`
  // offers them, without 起草回复.
  expect(question?.options?.map(({ label }) => label.split(' ')[0])).toEqual([
    '查询',
    '新建客户',
    '新建线索',
    '跟进',
    '修改商机',
    '生成文档',
    '汇总商机',
    '新建任务',
  ]);
  const reply = () =>
    sales('POST', `${path}/questions/answer`, {
      ...context,
      answerText: '查询 不存在的名称',
      gateId: question?.gateId,
      requestId: crypto.randomUUID(),
    });
  // The elements are awaited from left to right, and both answers carry the same gate id. The
  // `requestId` differs, so the second is a new answer to a closed gate and not a repetition of
  // the first.
  expect([(await reply()).status, (await reply()).status]).toEqual([200, 409]);
  expect((await later()).session.latestReply).toContain('没有与“不存在的名称”有关的记录');

  await tell('帮助');
  expect((await later()).session.status).toBe('WAITING_USER_QUESTION');
  await tell('查询 云杉');
  expect((await later()).session).toMatchObject({ pendingQuestion: null, status: 'COMPLETED' });
  // To a colleague the session looks as if it did not exist: 404, not a refusal for lack of
  // rights.
  expect((await opened.as(staff.colleague)('GET', path)).status).toBe(404);
});

test('whoever only reads is offered no instruction that writes', async () => {
  // The keys open the pages, while the empty lists grant no button on them; that is what makes
  // this user a mere reader.
  const pages = { '/sales/customers': [], '/sales/leads': [] };
  // Replaces the session that `beforeEach` has opened. The other people keep their rights.
  await open(people.map((user) => (user.id === staff.sales.id ? { ...user, pages } : user)));
  await tell('帮助');
  const { options = [] } = (await later()).session.pendingQuestion ?? {};
  expect(options.map(({ label }) => label.split(' ')[0])).toEqual(['查询']);
});

// Each row holds an instruction and what the session shows a minute later: a string has to match
// in full, a regular expression only where it says so.
test.each([
  ['请帮我查一下杭州云杉的商机。', /^与“杭州云杉”有关的记录：\n商机：.+\n商机：[^\n]+$/],
  ['帮我新建一个线索：苏州展会', '新建线索：苏州展会'],
  [
    '添加联系人 王小虎，客户 杭州云杉精密仪器有限公司',
    '为杭州云杉精密仪器有限公司新建联系人：王小虎',
  ],
  ['创建待办 准备报价评审', '新建任务：准备报价评审'],
  ['把商机改掉', /没有理解这条指令/],
  ['怎么把线索转成客户？', /^把线索转为客户：\n1\. /],
  ['查询本月回款', /^本月回款：[\d,.]+ CNY，共\d+笔。\n/],
  ['上个月签了几份合同', /\n批准合同金额：[\d,.]+ CNY\n/],
  [
    '修改商机 杭州云杉·三坐标测量设备 的金额为 128.6万元',
    '商机“杭州云杉 · 三坐标测量设备”的预计金额改为 1,286,000.00 CNY',
  ],
  ['删除客户 杭州云杉', /始终由人工在对应页面完成/],
  ['新建线索 苏州展会，不要保存', /本次没有执行任何操作/],
  ['新建线索 苏州展会，今天就要', /没有理解这条指令/],
  ['新建线索 无锡阀门厂 13800138000', /没有理解这条指令/],
  ['新建客户 苏州湾精工 联系人 张伟', '新建客户：苏州湾精工'],
  ['新建客户 Ningbo Tools Co., Ltd.', '新建客户：Ningbo Tools Co., Ltd.'],
  ['成品包是什么？', /没有理解这条指令/],
  [
    '把客户常问的‘报价改来改去’提炼成选题简报，面向 5~20 人销售团队，保存到新媒体工作台。',
    /^选题“报价改来改去”已存入/,
  ],
  ['“按刚才那条选题，为小红书和抖音生成一套 30 到 60 秒的短视频成品包草稿。”', /等待人工审核/],
  ['读取近 14 天的漏斗，归档一份获客复盘，下一轮只调整开场提问这一个变量。', /仅调整开场提问。$/],
])('%s', async (instruction, expected) => {
  await tell(instruction);
  const { latestReply, pendingApproval, pendingQuestion, pendingUiAction } = (await later(1))
    .session;
  // A waiting gate goes before the reply, since `latestReply` alone would not show what the user
  // is being asked. Approval, page action and question are looked at in this order.
  const gate = pendingApproval?.summary ?? pendingUiAction?.summary ?? pendingQuestion?.question;
  expect(gate ?? latestReply).toEqual(
    typeof expected === 'string' ? expected : expect.stringMatching(expected),
  );
});

// Each row pairs an order with the exact fields of the form. A value may hold a comma of its own:
// 需求 runs on to the next label, 来源, and so keeps “支持扫码，三月底前上线”. Amounts and dates are normalised:
// 86万 becomes 860000.00, and a bare due date gets the time 23:59.
test.each([
  [
    '新建线索 展会咨询，公司 苏州湾精工，联系人：王小虎，需求 支持扫码，三月底前上线，来源 行业展会。',
    {
      companyName: '苏州湾精工',
      contactName: '王小虎',
      intention: '支持扫码，三月底前上线',
      name: '展会咨询',
      sourceNote: '行业展会',
    },
  ],
  [
    '新建客户 苏州湾精工，编号 KH-88，建档依据 展会签到',
    { customerNumber: 'KH-88', name: '苏州湾精工', reason: '展会签到' },
  ],
  [
    '新建联系人 王小虎，客户 杭州云杉精密仪器有限公司，职务 采购经理',
    { businessRole: '采购经理', name: '王小虎', primary: false },
  ],
  [
    '新建任务 准备报价，评审前发出，说明 附竞品对比，优先级 高，截止 2027-01-15',
    {
      description: '附竞品对比',
      dueAt: '2027-01-15T23:59',
      priority: 'HIGH',
      title: '准备报价，评审前发出',
    },
  ],
  [
    '新建商机 年度维保，客户 杭州云杉精密仪器有限公司，金额 86万，成交 2027-03-31',
    {
      currency: 'CNY',
      expectedAmount: '860000.00',
      expectedCloseDate: '2027-03-31',
      name: '年度维保',
    },
  ],
])('fills in what is said: %s', async (order, fields) => {
  await tell(order);
  const { pendingUiAction } = (await later(1)).session;
  const filled = pendingUiAction?.steps.find(({ actionType }) => actionType === 'FILL_FORM_DRAFT');
  // `toEqual` compares the whole object, so a field filled in without having been said fails the
  // test as well.
  expect(filled?.params).toEqual({ fields });
});

test('of two customers with one name the user chooses; an amount in doubt makes no opportunity', async () => {
  const { create, merge, ofTenant } = opened.gateway.part(customerBook);
  const [name, ownerUserId] = ['宁波北仑轴承有限公司', staff.sales.id];
  // Same name and same owner; only the customer number tells the two apart, which is why the
  // expected labels show it.
  for (const customerNumber of ['KH-A', 'KH-B']) {
    create(staff.sales, { customerNumber, name, ownerUserId }, { reason: '建档', requestId: '' });
  }
  // Fetches the open gate first, since each question has an id of its own, then answers it and
  // returns the session after the next move of the clock.
  const answer = async (reply: object) => {
    const { gateId } = (await later()).session.pendingQuestion ?? {};
    const requestId = crypto.randomUUID();
    await sales('POST', `${path}/questions/answer`, { ...context, ...reply, gateId, requestId });
    return (await later()).session;
  };
  await tell(`新建商机 年度维保，客户 ${name}`);
  const { options = [] } = (await later()).session.pendingQuestion ?? {};
  const labels = options.map(({ label }) => label);
  // Sorted, so the test does not depend on the order in which the two are offered.
  expect(labels.sort()).toEqual([`${name}（KH-A）`, `${name}（KH-B）`]);
  const id = ofTenant(staff.sales.tenantId).find((one) => one.customerNumber === 'KH-B')?.id;
  // The id of an option is the id of the customer itself, so the choice can be made without
  // reading the options again.
  await answer({ selectedOptionId: id });
  // An amount in another currency is not converted or taken for CNY; the order ends with a reply
  // and has to be given again.
  expect((await answer({ answerText: '86万美元，2027-03-31' })).latestReply).toMatch(
    /^没有看懂金额或日期/,
  );

  await tell(`新建商机 年度维保，客户 ${name}`);
  await answer({ selectedOptionId: id });
  // 86 × 10,000 gives 860000.00. The word 预计 in front of the amount does no harm.
  const steps = (await answer({ answerText: '预计86万，2027-03-31' })).pendingUiAction?.steps;
  expect(JSON.stringify(steps)).toContain('"expectedAmount":"860000.00"');
  expect(JSON.stringify(steps)).toContain(id);

  const [source, target] = ofTenant(staff.sales.tenantId).filter((one) => one.name === name);
  // After the merge only one customer of this name is left to choose, so the first question is
  // already the one about the amount.
  if (source && target) merge(source, target, staff.tenantAdmin, { reason: '重复', requestId: '' });
  await tell(`新建商机 年度维保，客户 ${name}`);
  expect((await later()).session.pendingQuestion?.question).toMatch(/金额/);
});

test('documents of every kind are written once they are allowed; what cannot be is named', async () => {
  // Allows the documents but does not wait for them: the caller has to move the clock with `later`
  // before reading a result.
  const write = async (name: string) => {
    await tell(`生成文档 ${name}`);
    const { actionFingerprint, gateId } = (await later()).session.pendingApproval ?? {};
    const decision = { actionFingerprint, approved: true, gateId, requestId: crypto.randomUUID() };
    await sales('POST', `${path}/approvals/decide`, { ...context, ...decision });
  };
  await write('杭州云杉 · 三坐标测量设备');
  const { session } = await later(1);
  // The receipts stand in the order in which `writeDocuments` runs its jobs.
  expect(session.draftReceipts?.map(({ entityType }) => entityType)).toEqual([
    'customer_requirement_checklist',
    'opportunity_stage_document',
    'quotation_snapshot',
    'contract_document',
  ]);
  // A quotation that stands is neither replaced nor made a contract twice.
  await write('杭州云杉 · 三坐标测量设备');
  const { latestReply } = (await later(1)).session;
  // The second run finds the quotation of the first, names it as V1 and makes no further contract.
  expect(latestReply).toMatch(/报价单未生成：已有报价 V1.+\n购买合同未生成：/);
  await write('杭州云杉 · 年度耗材框架协议');
  expect((await later(1)).session.latestReply).toMatch(/报价单未生成：商机已结束/);
});

// Each case creates a record straight in its book and offers the means to change its version and
// to see whether it is gone. The test itself then needs no knowledge of leads or tasks.
test.each([
  {
    create(gateway: Gateway) {
      const fields = {
        companyName: '',
        contactName: '',
        intention: '',
        name: '展会咨询',
        sourceNote: '',
      };
      const leads = gateway.part(leadBook);
      const stored = leads.create(staff.sales, fields, { ownerUserId: staff.sales.id });
      const { updatedAt } = stored.lead;
      return {
        id: stored.lead.id,
        isGone: () => stored.control.deleted,
        // Puts the old version back. The withdrawal compares versions only, so the record then
        // counts as untouched.
        restore: () => (stored.lead.updatedAt = updatedAt),
        touch: () => leads.touch(stored),
      };
    },
    entityType: 'lead',
    order: '新建线索 展会咨询',
  },
  {
    create(gateway: Gateway) {
      const tasks = gateway.part(taskBook);
      const task = tasks.add({
        ownerUserId: staff.sales.id,
        parentTaskId: null,
        subject: undefined,
        title: '准备报价评审',
      });
      const { revision } = task;
      return {
        id: task.id,
        // A function, because the status has to be read after the withdrawal; a task is cancelled
        // and not removed.
        isGone: () => task.status === 'CANCELLED',
        restore: () => (task.revision = revision),
        touch: () => (task.revision += 1),
      };
    },
    entityType: 'office_task',
    order: '新建任务 准备报价评审',
  },
])('a new $entityType is withdrawn unless somebody has worked on it', async (saved) => {
  const { create, entityType, order } = saved;
  await tell(order);
  const { pendingUiAction: plan } = (await later()).session;
  // Plays the part of the page that carries out the plan. The record must exist before the receipt
  // is posted, because its version is noted at that moment.
  const { id, isGone, restore, touch } = create(opened.gateway);
  await sales('POST', `${path}/ui-actions/receipt`, {
    ...context,
    actionToken: plan?.actionToken,
    createdDraftReceipt: {
      domain: 'sales',
      entityType,
      summary: order,
      targetId: id,
      targetRoute: '/',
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
  touch();
  // The refusal must leave the receipt as it is, or the second attempt, after `restore`, could not
  // succeed.
  expect((await withdraw()).status).toBe(409);
  restore();
  expect((await withdraw()).status).toBe(200);
  expect(isGone()).toBe(true);
});
