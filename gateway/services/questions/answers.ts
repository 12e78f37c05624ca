/*
 * Answers a question about business figures with a message, facts, reports and further questions,
 * and lists the records behind a figure. The question is first understood as one of three things:
 * approvals, something unclear, or an inquiry. Only an inquiry leads to metric reports, from which
 * the helpers below derive conditions, leaders, goals and left-out amounts. Details are not read
 * from an earlier answer: the same question is understood again and its query built the same way,
 * which keeps both in step.
 */
import type { BiMetricReport } from '../../../src/api/bi/bi-analytics';
import type {
  BiAskAnswer,
  BiAskDetails,
  BiAskRequest,
  BiFact,
} from '../../../src/api/bi/data-questions';
import { addDays, addMonths } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { invalid } from '../../core/error';
import { groupedAmount } from '../../core/money';
import { pageOf } from '../../core/paging';
import type { Gateway, GatewayUser } from '../../core/types';
import { performanceBook } from '../cockpit/performance';
import { metricBook } from '../metrics/metric-book';
import { metricCode } from '../metrics/metric-definitions';
import type { MetricRecord } from '../metrics/metric-records';
import { figureOf, shownRecord, shownReport } from './figures-shown';
import { codesOf, questionOf, queryOf, scopeNames, variationsOf } from './inquiry';
import type { Inquiry } from './inquiry';
import { inquiries } from './inquiries';
import { snapshotBook } from './snapshots';

const approvalsAnswer = '以下是等您审批的合同、发票与回款，不含办公申请。';

/** Where the records behind a figure are read */
const pagesOf: Readonly<Record<string, string>> = {
  CONTACT: '/sales/contacts',
  CONTRACT: '/sales/commercial',
  CUSTOMER: '/sales/customers',
  FOLLOW_UP: '/sales/follow-ups',
  INVOICE: '/sales/invoices',
  LEAD: '/sales/leads',
  OPPORTUNITY: '/sales/opportunities',
  PAYMENT: '/sales/commercial',
  VISIT: '/sales/visits',
};

/**
 * Each kind of answer spreads this and overwrites what it has to tell. The empty arrays are shared
 * between answers, so they must not be changed in place.
 */
const silent: BiAskAnswer = {
  approvalTypes: [],
  choices: [],
  conditions: '',
  disposition: 'ANSWER',
  facts: [],
  followUpQuestion: null,
  message: '',
  people: [],
  reports: [],
};

/** Answers questions about figures, all of which come from the metric book. */
export function dataAnswers(gateway: Gateway) {
  const metrics = gateway.part(metricBook);
  const people = gateway.part(directory);
  const performance = gateway.part(performanceBook);
  const snapshots = gateway.part(snapshotBook);
  const understand = gateway.part(inquiries);

  return { answer, details };

  function answer(ask: BiAskRequest, user: GatewayUser): BiAskAnswer {
    const understood = understand(ask, user);
    // Approvals are not figures: no report is run, no snapshot is kept, and the types alone are
    // handed on.
    if ('approvals' in understood) {
      return {
        ...silent,
        approvalTypes: understood.approvals,
        conditions: '时间：不限；范围：等您审批的申请',
        message: approvalsAnswer,
      };
    }
    if (!('inquiry' in understood)) {
      // The first choice is offered twice here: choices A and B give A as the follow-up question
      // and still A and B as choices. Without choices this becomes null and an empty list.
      const [first = null, ...choices] = understood.choices;
      return {
        ...silent,
        choices: first === null ? [] : [first, ...choices],
        disposition: 'CLARIFY',
        followUpQuestion: first,
        message: understood.message,
        people: (understood.people ?? []).map((person) => ({
          accountName: accountOf(person.userId),
          id: person.userId,
          name: person.displayName,
        })),
      };
    }
    const { inquiry } = understood;
    // The clock is read once, so that the reports and the suggested variations of one answer refer
    // to the same moment.
    const now = gateway.clock.now();
    const reports = codesOf(inquiry).map((code) =>
      metrics.report(code, user, queryOf(inquiry, code, user, now)),
    );
    // Unlike the choices of an unclear question, the first variation is taken out of the list and
    // appears as the follow-up question alone.
    const [followUpQuestion = null, ...choices] = variationsOf(inquiry, user, now);
    const leaders = leadersOf(inquiry, reports, people.nameOf);
    // With a single report its leader opens the message and stays out of the facts, so it is not
    // told twice. With several reports first is undefined and the leaders become facts.
    const [first] = reports.length === 1 ? leaders : [];
    // The snapshot gets the raw reports, not the shown ones, because explanations later compare
    // their values with fresh ones.
    return {
      ...silent,
      analysisReferenceId: snapshots.keep(user, reports),
      choices,
      conditions: conditionsOf(inquiry, reports),
      context: { personId: inquiry.owner?.userId, question: questionOf(inquiry) },
      facts: [
        ...goalsOf(inquiry, reports, user),
        ...(first ? [] : leaders),
        ...leftOut(inquiry, reports, user),
      ],
      followUpQuestion,
      message: `${first ? `最多的是${first.value}（${first.note}）。` : ''}${messageOf(inquiry, reports)}`,
      reports: reports.map((report) => shownReport(report, people.nameOf)),
    };
  }

  /** An amount is in one currency; whoever named none hears of the others. */
  function leftOut({ currency }: Inquiry, reports: BiMetricReport[], user: GatewayUser): BiFact[] {
    if (currency) return [];
    return reports.flatMap(({ definition, query }) => {
      const code = metricCode(definition.code);
      // A code the metric definitions don't know yields no facts. Otherwise each left-out report
      // becomes one, such as 21,840.00 USD beside a total in CNY.
      return (code ? metrics.leftOut(code, user, query) : []).map((report) => ({
        label: `${definition.name}另有`,
        note: `未计入${query.currency}金额。`,
        value: figureOf(report),
      }));
    });
  }

  /** Targets are set for whole months. */
  function goalsOf({ goal }: Inquiry, reports: BiMetricReport[], user: GatewayUser): BiFact[] {
    if (!goal) return [];
    return reports.map((report) => {
      const { definition, query } = report;
      const label = `${definition.name}目标`;
      const month = query.start.slice(0, 7);
      // The end is the day after the last one, so November has to run from 2026-11-01 to
      // 2026-12-01. A start on 2026-11-05 gets the note instead of a rate.
      if (query.start !== `${month}-01` || query.end !== `${addMonths(month, 1)}-01`) {
        return { label, note: '目标只按完整自然月设置，请按月提问。', value: '—' };
      }
      const code = metricCode(definition.code);
      const reached = code && performance.completionOf(code, user, query);
      const actual = `实际 ${figureOf(report)}`;
      // A target of 0 is treated like a missing one. Where a target exists but no rate does, 0% is
      // shown.
      return reached?.targetValue
        ? {
            label,
            note: `${actual}；完成率 ${reached.completionRate ?? 0}%。`,
            value: `${groupedAmount(String(reached.targetValue))} ${query.currency}`,
          }
        : { label, note: `${actual}；设置月度目标后才有完成率。`, value: '未设置' };
    });
  }

  function accountOf(userId: string): string {
    // Tells namesakes apart in the list of people: the user name comes first, then the staff
    // number, and the bare id if neither is known.
    const account = gateway.users.find(({ id }) => id === userId)?.username;
    const staffId = people.member(userId)?.staffId;
    return account ?? people.staffMember(staffId ?? '')?.staffNo ?? userId;
  }

  /** The records behind one figure of the answer to the same question. */
  function details(
    { ask, metric, page }: { ask: BiAskRequest; metric: string; page: number },
    user: GatewayUser,
  ): BiAskDetails {
    const understood = understand(ask, user);
    const code = metricCode(metric);
    // The metric comes from the client, so it must be among those the question itself leads to.
    // Approvals and unclear questions have no such records and are refused too.
    if (!('inquiry' in understood) || !code || !codesOf(understood.inquiry).includes(code)) {
      throw invalid({ metric: '这项指标不在刚才的回答里，请重新提问。' });
    }
    // The clock is read anew, so a question with a relative period, sent again on a later day, can
    // cover other records than its answer did.
    const query = queryOf(understood.inquiry, code, user, gateway.clock.now());
    const found = metrics.recordsOf(code, user, query);
    // One record of a type whose page the user lacks withholds the whole list, with a message
    // rather than an error. An empty list passes.
    if (!found.every((record) => mayRead(record, user))) {
      return { message: '当前账号没有这些记录所在页面的权限，不能查看明细。' };
    }
    // The report is run for its definition, which gives the name and whether values are money.
    const { definition } = metrics.report(code, user, query);
    // Paging is expressed as query text because pageOf reads it that way for the routes too.
    // Twenty records make a page, so page 2 of 45 holds the 21st to the 40th.
    const asked = new URLSearchParams({ page: String(page), size: '20' });
    const { items, page: shown, total } = pageOf(found, asked);
    return {
      details: {
        items: items.map((record) => shownRecord(record, definition.monetary)),
        page: shown,
        total,
      },
      message: `${definition.name}的明细，按日期从近到远。`,
    };
  }
}

/**
 * The in operator looks for the page as a key and ignores the value stored under it.
 */
const mayRead = ({ entityType }: MetricRecord, { pages }: GatewayUser): boolean =>
  (pagesOf[entityType] ?? '') in pages;

function conditionsOf({ filters, owner, period }: Inquiry, reports: BiMetricReport[]): string {
  // Period, scope and currency are taken from the first report and stand for the whole answer.
  // Without reports there is nothing to state.
  const [{ query } = {}] = reports;
  if (!query) return '';
  // People read the last day included: 2026-12-07 with end 2026-12-14 is shown up to 2026-12-13,
  // and a single day is shown once.
  const last = addDays(query.end, -1);
  const days = query.start === last ? last : `${query.start} 至 ${last}`;
  return [
    `时间：${days}${period ? '' : '（未指定时间）'}`,
    `范围：${scopeNames[query.scope]}`,
    owner && `负责人：${owner.displayName}`,
    filters.length > 0 && `条件：${filters.map(({ label }) => label).join('、')}`,
    reports.some(({ definition }) => definition.monetary) && `币种：${query.currency}`,
  ]
    .filter(Boolean)
    .join('；');
}

function messageOf(inquiry: Inquiry, reports: readonly BiMetricReport[]): string {
  const { filters, owner, period, scope, subjects } = inquiry;
  // Parts that are undefined vanish in join, so no filter is needed here. The conditions above
  // need one because they can hold false.
  const about = [
    period?.label,
    scope && scopeNames[scope],
    owner && `${owner.displayName}的`,
    ...filters.map(({ label }) => label),
    subjects.map(({ name }) => name).join('和'),
  ].join('');
  const [report] = reports;
  return report && reports.length === 1 ? `${about}：${figureOf(report)}。` : `${about}如下。`;
}

/** Who is first, with everybody who has as much */
function leadersOf(
  { who }: Inquiry,
  reports: readonly BiMetricReport[],
  nameOf: (userId: string) => string | undefined,
): BiFact[] {
  if (!who) return [];
  return reports.flatMap(({ definition, groups = [], query }) => {
    // A group with an empty key names nobody and so cannot be the leader, however much it holds.
    const owned = groups.filter(({ key }) => key !== '');
    // Relies on the groups arriving with the greatest value first. Values 5, 5 and 3 give two
    // leaders, whose names are joined.
    const leaders = owned.filter(({ value }) => value === owned[0]?.value);
    if (leaders.length === 0) return [];
    const [{ records = 0, value = null } = {}] = leaders;
    // A leader's group is dressed up as a report so that figureOf can word it; generatedAt is not
    // read there and stays blank. The record count is that of the first leader, even in a tie.
    const figure = figureOf({ definition, generatedAt: '', query, records, value });
    const names = leaders.map(({ key }) => nameOf(key) ?? '').join('、');
    return { label: `${definition.name}最多`, note: figure, value: names };
  });
}
