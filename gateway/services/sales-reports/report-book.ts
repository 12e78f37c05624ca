/*
 * Keeps the sales reports in memory, one map for each gateway, and decides who may reach them.
 * Writing takes the facts from the report writer and stores them with an empty commentary as a
 * draft. Readers and writers reach the map through all(), which first draws up the samples. The
 * functions return the stored objects themselves, so callers change a report in place.
 */
import type {
  AgentScope,
  SalesReportDraft,
  SalesReportHandoff,
} from '../../../src/api/agent/sales-reports';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { conflict, notFound } from '../../core/error';
import { staff } from '../../core/people';
import { isAdministrator } from '../../core/rights';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { reportWriter } from './report-text';
import type { ReportRequest } from './report-text';

export interface StoredReport extends SalesReportDraft {
  /** What its author explains; a report that nobody explained has the revision 0. */
  commentary: { notes: string; reason: string; revision: number };
  /**
   * Empty for a user without a tenant; the listing replaces a missing tenant in the same way, so
   * such reports are still found.
   */
  tenantId: string;
}

interface Sample extends Omit<ReportRequest, 'referenceDate'> {
  /**
   * Counted back from the day on which the book was opened, so the samples stay recent whatever
   * the date is.
   */
  daysAgo: number;
  /** With it the report is confirmed. */
  notes?: string;
  who: keyof typeof staff;
}

const samples: readonly Sample[] = [
  {
    daysAgo: 7,
    notes: '两家老客户的续签集中在本周完成；下周优先回访已报价未签约的客户。',
    reportType: 'WEEKLY',
    scope: 'SELF',
    who: 'sales',
  },
  { daysAgo: 0, reportType: 'DAILY', scope: 'SELF', who: 'sales' },
  {
    daysAgo: 1,
    notes: '上午参加区域例会，跟进集中在下午。',
    reportType: 'DAILY',
    scope: 'SELF',
    who: 'sales',
  },
  {
    daysAgo: 7,
    notes: '部门整体进度正常，公海客户需要尽快分配。',
    reportType: 'WEEKLY',
    scope: 'SELF',
    who: 'manager',
  },
  {
    daysAgo: 7,
    notes: '已与各部门核对合同与回款口径。',
    reportType: 'WEEKLY',
    scope: 'TENANT',
    who: 'tenantAdmin',
  },
];

/** The sales reports that were drawn up. Each keeps its figures, whatever becomes of the records. */
export function salesReportBook(gateway: Gateway) {
  const factsFor = gateway.part(reportWriter);
  // Fixed once, because the samples may be drawn much later and should still be dated from the
  // start.
  const startedAt = gateway.clock.now();
  const reports = new Map<string, StoredReport>();
  let samplesDrawn = false;

  return { handoffOf, of, own, readable, seenBy, write };

  // Samples pass a fixed id so that tests can address them; other reports get a random one.
  function write(
    user: GatewayUser,
    request: ReportRequest,
    id: string = crypto.randomUUID(),
  ): StoredReport {
    // The facts are copied in at this moment and not computed again on reading.
    const report: StoredReport = {
      ...factsFor(user, request),
      commentary: { notes: '', reason: '', revision: 0 },
      createdAt: gateway.clock.iso(),
      id,
      reportType: request.reportType,
      ruleVersion: 'sales-report-v1',
      scope: request.scope,
      status: 'DRAFT',
      tenantId: user.tenantId ?? '',
      userId: user.id,
    };
    all().set(id, report);
    return report;
  }

  /** The samples are drawn up for whoever looks first: most runs of the service have no reader. */
  function all() {
    if (!samplesDrawn) {
      // Set before the samples are added: addSample calls write, which calls all() again, and with
      // the flag still false that would recurse without end.
      samplesDrawn = true;
      samples.forEach(addSample);
    }
    return reports;
  }

  /** All of a tenant, the latest first */
  function of(tenantId: string): StoredReport[] {
    return [...all().values()]
      .filter((report) => report.tenantId === tenantId)
      .sort((one, other) => other.createdAt.localeCompare(one.createdAt));
  }

  function seenBy(user: GatewayUser, scope: AgentScope): StoredReport[] {
    // Both conditions are needed for other people's reports: the wider scope was asked for and the
    // user is an administrator. One's own reports are listed under either scope.
    return of(user.tenantId ?? '').filter(
      ({ userId }) => userId === user.id || (scope === 'TENANT' && isAdministrator(user)),
    );
  }

  /** One's own, and for an administrator those of the tenant */
  function readable(id: string | undefined, user: GatewayUser): StoredReport {
    // Asking with TENANT is harmless for other users, as seenBy still limits them to their own. A
    // foreign report and an unknown id give the same 404.
    const report = seenBy(user, 'TENANT').find((stored) => stored.id === id);
    if (!report) throw notFound();
    return report;
  }

  function own(id: string | undefined, user: GatewayUser): StoredReport {
    const report = all().get(id ?? '');
    // An unknown id leaves report undefined, whose userId cannot equal the user's, so one test
    // covers both cases. Administrators get no exception here.
    if (report?.userId !== user.id) throw notFound();
    return report;
  }

  function handoffOf(report: StoredReport): SalesReportHandoff {
    const { commentary, content, endDateExclusive, id, reportType, scope, startDate } = report;
    // A draft or a tenant-wide report is a conflict, even for its author.
    if (report.status !== 'CONFIRMED' || scope !== 'SELF') {
      throw conflict('只有本人范围、已确认的销售报告可以载入员工报告。');
    }
    // The stored end is exclusive and the title names the last day itself: an end of 2026-12-14
    // gives 2026-12-13.
    const lastDay = addDays(endDateExclusive, -1);
    const { notes } = commentary;
    return {
      businessDate: startDate,
      content: notes ? `${content}\n\n人工分析与下一步计划\n${notes}` : content,
      periodType: reportType,
      sourceDraftId: id,
      title:
        reportType === 'WEEKLY' ? `销售周报 ${startDate} 至 ${lastDay}` : `销售日报 ${startDate}`,
    };
  }

  function addSample({ daysAgo, notes, who, ...request }: Sample, index: number): void {
    const author = gateway.users.find(({ id }) => id === staff[who].id);
    // A gateway opened without this person simply has no such sample; the ids of the others stay
    // the same because they follow the index.
    if (!author) return;
    const referenceDate = addDays(shanghaiToday(startedAt), -daysAgo);
    const report = write(author, { ...request, referenceDate }, salesReportSample(index));
    // Drawn up in the morning after its period, or just now.
    const after = Date.parse(`${report.endDateExclusive}T09:00:00+08:00`);
    // The earlier of the two times wins. Today's daily report ends tomorrow, so its 09:00 lies
    // ahead and the start time is used; last week's report gets this Monday at 09:00, unless the
    // service started before that.
    report.createdAt = new Date(Math.min(after, startedAt)).toISOString();
    if (!notes) return;
    // Revision 1 stands for one saved explanation, as if the author had written it before
    // confirming.
    report.commentary = { notes, reason: '补充原因与计划', revision: 1 };
    report.confirmedAt = report.createdAt;
    report.status = 'CONFIRMED';
  }
}

/** 0, 2: confirmed weekly and daily report of the sales person; 1: the draft of today */
export const salesReportSample = (index: number): string => seedId('sales report', index);
