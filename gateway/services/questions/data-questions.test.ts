/*
 * Exercises the question routes through the opened services, from what a client posts to the
 * answer it gets. Some tests walk through generated questions to show that whatever is offered is
 * also understood, while others pin exact queries, refusals and the course of a conversation. The
 * expected dates are fixed and fit a clock that stands on 2026-12-18. Users are copies of the
 * staff with the reports page added, since the routes refuse anybody without it.
 */
import { describe, expect, it } from 'vitest';

import type {
  BiAskAnswer,
  BiAskDetails,
  BiAskExample,
  BiAskRequest,
} from '../../../src/api/bi/data-questions';
import {
  BI_PERIOD_PATTERNS,
  BI_SCOPE_PATTERNS,
  BI_TOPIC_PATTERNS,
} from '../../../src/api/bi/question-suggestions';
import { grant } from '../../core/pages';
import { staff } from '../../core/people';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { services } from '../index';

const path = '/crm-api/v1/bi/assistant-query';
/**
 * Copies the user and the pages, so the shared staff objects stay as they are for other tests.
 */
const reader = (user: GatewayUser): GatewayUser => ({
  ...user,
  pages: { ...user.pages, ...grant(['/bi/reports']) },
});
/**
 * To the compiler map returns an array of any length; the cast promises the three entries that are
 * taken out here.
 */
const [admin, manager, sales] = [staff.everything, staff.manager, staff.sales].map(reader) as [
  GatewayUser,
  GatewayUser,
  GatewayUser,
];
/** Of the same name as the sales person, and in the same department */
const namesake = { ...sales, id: '2099', pages: {}, username: 'linruoxi2' };
/**
 * The originals of manager and sales are left out because their copies go into the list below;
 * otherwise two users would share one id.
 */
const others = Object.values(staff).filter(({ id }) => ![manager.id, sales.id].includes(id));
const { as } = openServices(services, [manager, sales, namesake, ...others]);

/**
 * The question is spread last, so nothing in more can replace it.
 */
const ask = async (user: GatewayUser, question: string, more: Partial<BiAskRequest> = {}) =>
  (await as(user)('POST', `${path}/ask`, { ...more, question })).answer as BiAskAnswer;
/**
 * Splits the source text of a pattern at each bar, so /a|b/ gives a and b. This works for patterns
 * that are plain lists of words, without groups or classes.
 */
const wordsOf = (patterns: readonly RegExp[]) =>
  patterns.flatMap(({ source }) => source.split('|'));

describe.each([admin, manager, sales])('$name', (user) => {
  it('gets an answer to every question that is offered, and to all that follow', async () => {
    // Remembers what was asked across the rounds. Suggestions lead back to one another, and
    // without this the same questions would be asked again.
    const asked = new Set<string>();
    const { answer: examples } = await as(user)('GET', `${path}/examples`);
    let offered = (examples as BiAskExample[]).map(({ question }) => question);
    // Three rounds: the examples, what their answers suggest, and what those suggest in turn.
    for (let round = 0; round < 3; round += 1) {
      const next = new Set<string>();
      for (const question of offered.filter((one) => !asked.has(one))) {
        asked.add(question);
        const answer = await ask(user, question);
        expect(answer, question).toMatchObject({ disposition: 'ANSWER' });
        // A missing follow-up question is null and is skipped.
        for (const more of [answer.followUpQuestion, ...answer.choices]) if (more) next.add(more);
        const { context, reports } = answer;
        // An answer about approvals carries no context, so there is nothing to repeat.
        if (!context) continue;
        // What is remembered of it means the same.
        const again = await ask(user, (context as BiAskRequest).question);
        expect(again.reports.map(({ query }) => query)).toEqual(reports.map(({ query }) => query));
      }
      offered = [...next];
    }
    // The loop would pass just as well with hardly anything offered; this makes sure that it had
    // enough to walk through.
    expect(asked.size).toBeGreaterThan(50);
  });
});

it('understands every topic with every period and every scope', async () => {
  for (const topic of wordsOf(BI_TOPIC_PATTERNS)) {
    // Approvals are answered without a period or a scope, so combining them with either would show
    // nothing.
    if (topic.includes('审批')) continue;
    for (const period of wordsOf(BI_PERIOD_PATTERNS)) {
      // The empty entry stands for a question that names no scope.
      for (const scope of ['', ...wordsOf(BI_SCOPE_PATTERNS)]) {
        const question = `${scope}${period}的${topic}是多少`;
        expect((await ask(admin, question)).disposition, question).toBe('ANSWER');
      }
    }
  }
});

// The end is the day after the last one. In the first row 上周一共 has to be read as last week in
// total, not as last Monday, so the query runs over seven days. Fields that are not listed are not
// compared.
it.each<[question: string, code: string, query: object]>([
  [
    '上周一共拨号多少次？',
    'FOLLOW_UP_COUNT',
    { end: '2026-12-14', source: 'CALL', start: '2026-12-07' },
  ],
  [
    '近三十天主动留资的待跟进线索',
    'LEAD_NEW',
    { source: 'INBOUND_SUBMISSION', start: '2026-11-19', status: 'NEW' },
  ],
  ['我的美元回款', 'PAYMENT_AMOUNT', { currency: 'USD', end: '2027-01-01', scope: 'SELF' }],
  ['2026-11-05到2026-11-15签约金额', 'CONTRACT_AMOUNT', { end: '2026-11-16', start: '2026-11-05' }],
  ['11月各个负责人的回访', 'VISIT_COMPLETED', { dimension: 'OWNER', start: '2026-11-01' }],
  ['有多少客户', 'CUSTOMER_STOCK', { end: '2026-12-19' }],
  [
    '上个季度新客户按状态',
    'CUSTOMER_NEW',
    { dimension: 'STATUS', end: '2026-10-01', start: '2026-07-01' },
  ],
  ['今年赢单的商机', 'OPPORTUNITY_COUNT', { start: '2026-01-01', status: 'WON' }],
  ['本月何静怡跟进了多少客户', 'FOLLOWED_CUSTOMER_COUNT', { owner: manager.id }],
])('%s', async (question, code, query) => {
  const { reports } = await ask(admin, question);
  expect(reports).toHaveLength(1);
  expect(reports[0]).toMatchObject({ definition: { code }, query });
});

it('tells which amounts a total leaves out, unless the currency was named', async () => {
  const { facts } = await ask(admin, '上月签约合同');
  // An exact comparison: no other fact, such as a goal or a leader, may slip in beside the
  // left-out amount.
  expect(facts).toEqual([
    { label: '批准合同金额另有', note: '未计入CNY金额。', value: '21,840.00 USD，共1笔' },
  ]);
  expect((await ask(admin, '上月人民币合同金额')).facts).toEqual([]);
});

it.each([
  ['回款最多的客户是谁', '没有理解“最多”'],
  ['本月回款比上月增长多少', '没有理解“比”“增长”'],
  ['没有合同的商机', '没有理解“没”'],
  ['超过100万的合同', '没有理解“超过100万”'],
  ['线索金额', '没有理解“金额”'],
  ['按周看回款', '没有理解“按周”'],
  ['2026-02-30的回款', '没有理解'],
  ['本月和上月的回款', '一次只能问一个时间段'],
  ['商机按来源', '这项数据不能按来源分组'],
  ['等我审批的报销', '只能按合同、发票、回款查询'],
  ['本月呢', '想了解哪项数据'],
])('does not pretend to know: %s', async (question, message) => {
  const answer = await ask(admin, question);
  expect(answer).toMatchObject({ disposition: 'CLARIFY', reports: [] });
  expect(answer.message).toContain(message);
  // A refusal must offer a way on, so its first choice has to be answerable itself. Without
  // choices an empty question is sent, which the route rejects, and the test fails.
  const [instead = ''] = answer.choices;
  expect((await ask(admin, instead)).disposition).toBe('ANSWER');
});

it('goes on from an answer, with a person who was chosen from namesakes', async () => {
  const question = '林若溪上月的回款';
  const unclear = await ask(admin, question);
  expect(unclear).toMatchObject({
    disposition: 'CLARIFY',
    message: '有2位同事叫“林若溪”，请选择。',
  });
  expect(unclear.people.map(({ accountName }) => accountName)).toEqual(['linruoxi', 'linruoxi2']);
  // The question stays the same; the chosen id alone settles which of the two is meant.
  const chosen = await ask(admin, question, { personId: sales.id });
  expect(chosen.reports[0]).toMatchObject({ query: { owner: sales.id, start: '2026-11-01' } });
  // The context carries person and question along. What the new words name, here month and metric,
  // replaces the old, and the owner remains.
  const more = await ask(admin, '那本月的合同数量呢', { previous: chosen.context });
  expect(more.reports[0]).toMatchObject({
    definition: { code: 'CONTRACT_COUNT' },
    query: { owner: sales.id, start: '2026-12-01' },
  });
  // Naming the whole company drops the person but keeps the month of the answer before.
  const all = await ask(admin, '本企业呢', { previous: more.context });
  expect(all.reports[0]?.query).toMatchObject({ scope: 'TENANT', start: '2026-12-01' });
  expect(all.reports[0]?.query.owner).toBeUndefined();
});

it('stays within the data scope and the pages of who asks', async () => {
  const beyond = await ask(sales, '本企业本月回款');
  // The suggestion is the same question without the scope that this user lacks.
  expect(beyond).toMatchObject({
    choices: ['本月回款是多少？'],
    disposition: 'CLARIFY',
    reports: [],
  });
  expect((await ask(sales, '何静怡本月回款')).message).toContain('数据范围内没有“何静怡”');
  // Remembered context comes back from the client and can have any shape. Values of the wrong type
  // must be passed over, not make a sound question fail.
  const wrong = {
    context: 7,
    personId: 'x',
    previous: { question: ['本月'] },
    question: '本月回款',
  };
  expect((await ask(sales, wrong.question, wrong)).disposition).toBe('ANSWER');
  // The newcomer was not given the reports page above, so even the examples are refused.
  expect((await as(staff.newcomer)('GET', `${path}/examples`)).status).toBe(403);
});

it.each<[question: string, metric: string, list: string]>([
  ['本月新增线索有多少？', 'LEAD_NEW', 'lead-records?deleted=false&from=2026-12-01&to=2026-12-31'],
  ['今年新增商机有多少？', 'OPPORTUNITY_COUNT', 'opportunity-records/page?'],
  ['公海客户有多少？', 'POOL_STOCK', 'customer-records?scope=POOL'],
  ['今年新增联系人', 'CONTACT_NEW', 'contact-records/page?'],
  ['今年合同数量', 'CONTRACT_COUNT', 'business-records/contracts/page?status=APPROVED'],
  ['今年开了多少发票', 'INVOICE_COUNT', 'business-records/invoices/page?status=APPROVED'],
  ['今年完成的回访', 'VISIT_COMPLETED', 'business-records/visits/page?status=COMPLETED'],
])('%s as many as its details and its list', async (question, metric, list) => {
  const call = as(admin);
  const { reports } = await ask(admin, question);
  const detailed = async (page: number) =>
    (await call('POST', `${path}/ask/details`, { ask: { question }, metric, page }))
      .answer as BiAskDetails;
  const { details } = await detailed(1);
  // The list is the one the records' own page reads. Figure, details and list have to count by the
  // same rules, so changing the filter of one breaks this test.
  const listed = (await call('GET', `/crm-api/v1/${list}`)).answer as { total: number };
  expect(reports[0]?.value).toBe(listed.total);
  expect(details?.total).toBe(listed.total);
  const second = await detailed(2);
  // The second page holds what is left after 20, at most 20 again: a total of 27 gives 7, 55 gives
  // 20, and 12 gives none.
  expect(second.details?.items).toHaveLength(Math.min(20, Math.max(0, listed.total - 20)));
});
