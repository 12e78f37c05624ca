import type {
  AgentScope,
  SalesReportDraft,
  SalesReportEvidence,
  SalesReportType,
} from '../../../src/api/agent/sales-reports';
import { biMonthQuery } from '../../../src/api/bi/bi-query';
import { addDays, shanghaiToday, startOfWeek } from '../../../src/shared/date-range';
import { groupedAmount } from '../../core/money';
import type { Gateway, GatewayUser } from '../../core/types';
import { factVersion } from '../../core/version';
import { performanceBook } from '../cockpit/performance';
import { metricBook } from '../metrics/metric-book';
import { metricCode } from '../metrics/metric-definitions';
import type { MetricCode } from '../metrics/metric-definitions';
import { countTodos, todoBook } from '../todos/todo-book';
import { workbenchItems } from '../todos/workbench-items';

export interface ReportRequest {
  /** `YYYY-MM-DD`, one of the days that the report is about */
  referenceDate: string;
  reportType: SalesReportType;
  scope: AgentScope;
}

type Facts = Pick<
  SalesReportDraft,
  'content' | 'endDateExclusive' | 'evidence' | 'factsFingerprint' | 'startDate'
>;

/**
 * The order here is the order of the lines in the text and of the first evidence entries.
 */
const metricNames = [
  'NEW_CUSTOMER_COUNT',
  'NEW_CONTACT_COUNT',
  'FOLLOW_UP_COUNT',
  'FOLLOWED_CUSTOMER_COUNT',
  'CONTRACT_COUNT',
  'CONTRACT_AMOUNT',
  'PAYMENT_AMOUNT',
];
const horizonDays = 7;

/** Draws up the text of a report from the figures and matters as they are now. */
export function reportWriter(gateway: Gateway) {
  const metrics = gateway.part(metricBook);
  const matters = gateway.part(workbenchItems);
  const performance = gateway.part(performanceBook);
  const todos = gateway.part(todoBook);

  return (user: GatewayUser, { referenceDate, reportType, scope }: ReportRequest): Facts => {
    const weekly = reportType === 'WEEKLY';
    // A weekly report covers the whole week around the given day: 2026-12-17 gives the start
    // 2026-12-14 and the exclusive end 2026-12-21. A daily one runs from the day itself to the
    // next.
    const startDate = weekly ? startOfWeek(referenceDate) : referenceDate;
    const endDateExclusive = addDays(startDate, weekly ? 7 : 1);
    // Filled by cited while the lines below are evaluated, so it is complete only after that array
    // has been built.
    const evidence: SalesReportEvidence[] = [];
    const today = shanghaiToday(gateway.clock.now());

    const lines = [
      weekly ? '销售周报' : '销售日报',
      `统计期间：${startDate} 至 ${endDateExclusive}（不含结束日）`,
      `范围：${scope}`,
      '',
      '期间业绩',
      ...metricNames.map((name) => cited('SALES_METRIC', name, figureOf(name))),
      '',
      '当前待办快照',
      ...Object.entries(countTodos(todosNow())).map(([type, count]) =>
        cited('TODO_SNAPSHOT', type, String(count)),
      ),
      '',
      '补充规则快照',
      ...countsByType().map(([type, count]) => cited('WORKBENCH_COUNT', type, String(count))),
    ];
    const content = lines.join('\n');
    // Taken from the text alone; the times in the evidence do not enter it.
    const factsFingerprint = factVersion(content);
    return { content, endDateExclusive, evidence, factsFingerprint, startDate };

    function cited(
      sourceType: SalesReportEvidence['sourceType'],
      sourceKey: string,
      value: string,
    ): string {
      const displayOrder = evidence.length + 1;
      evidence.push({
        displayOrder,
        factsGeneratedAt: gateway.clock.iso(),
        sourceKey,
        sourceType,
      });
      return `- ${sourceKey}：${value}`;
    }

    /** Amounts are held against a target in yuan, which is that of the whole month. */
    function figureOf(name: string): string {
      const code = metricCode(name);
      // The names above are plain strings, so a misspelt one shows up here when a report is
      // written and not in the type check.
      if (!code) throw new Error(`No metric ${name}`);
      const period = { end: endDateExclusive, start: startDate };
      const query = { currency: 'CNY', dimension: 'NONE' as const, scope, ...period };
      const { definition, value } = metrics.report(code, user, query);
      if (!definition.monetary) return String(value);
      // The main figure counts yuan only. What it left out is appended by currency and never added
      // in, as in "54,807.15 CNY，另 15,120.00 USD".
      const others = metrics
        .leftOut(code, user, query)
        .map((other) => `，另 ${groupedAmount(String(other.value))} ${other.query.currency}`);
      return `${groupedAmount(String(value))} CNY${others.join('')}，${goalOf(code)}`;
    }

    function goalOf(code: MetricCode): string {
      // A week that has begun in this month may end in the next one.
      const [lastDay = ''] = [addDays(endDateExclusive, -1), today].sort();
      // The day is the earlier of the period's last day and today, as dates in this format sort by
      // time. On 2026-12-30 the week ends on 2027-01-03, so the month is 2026-12; a week in past
      // November keeps November.
      const month = biMonthQuery(lastDay.slice(0, 7), scope, 'CNY');
      const { completionRate, targetValue } = performance.completionOf(code, user, month);
      return targetValue === null
        ? '目标未设置，完成率 '
        : `当月目标 ${groupedAmount(String(targetValue))} CNY，当月完成率 ${completionRate ?? 0}%`;
    }

    function todosNow() {
      return todos.todosOf(user, { horizonDays, poolRiskDays: horizonDays, scope });
    }

    function countsByType(): [string, number][] {
      const counts = new Map<string, number>();
      for (const { type } of matters(user, scope, horizonDays)) {
        // A type without matters never enters the map and so gets no line; the others keep the
        // order in which they first appear.
        counts.set(type, (counts.get(type) ?? 0) + 1);
      }
      return [...counts];
    }
  };
}
