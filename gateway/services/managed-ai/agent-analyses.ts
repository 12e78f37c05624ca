/*
 * Registers two analyses with the analysis book: one of pending approvals, one of a sales report.
 * Each read gathers facts, returns them as the basis with a cited flag, and drafts conclusions,
 * points to confirm and next steps from the same facts. The wording is assembled from fixed
 * sentences and counts, so the draft follows directly from what was read.
 */
import type { ApprovalInsightItem } from '../../../src/api/agent/approval-insights';
import { localizeReportText } from '../../../src/api/agent/report-text';
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import type { Gateway } from '../../core/types';
import { approvalInsights } from '../approvals/approval-insights';
import { salesReportBook } from '../sales-reports/report-book';
import { analysisBook, draftOf } from './analysis-book';

/** Analyses of what waits for approval, and of the sales reports */
export function offerAgentAnalyses(gateway: Gateway): void {
  const { offer } = gateway.part(analysisBook);

  offer('APPROVAL_EXPLANATION', {
    read(scope, user) {
      const items = gateway
        .part(approvalInsights)
        .waiting(user, scope === 'TENANT' ? 'TENANT' : 'SELF');
      // Every waiting item goes into the basis, but only the first three are cited, the same three
      // the draft lists. Calling them the longest waiting relies on waiting returning the oldest
      // first.
      const lines = items.map(lineOf);
      const longest = items.length > 3 ? '以下是等待最久的 3 项。' : '';
      return {
        basis: lines.map((text, index) => ({ cited: index < 3, text })),
        draft: draftOf({
          结论:
            items.length > 0 ? [`共 ${items.length} 项待审批：${countsOf(items)}。${longest}`] : [],
          待确认: lines.slice(0, 3),
          下一步: items.length > 0 ? ['先联系等待最久事项的当前审批人，确认是否缺少资料。'] : [],
        }),
        missing: ['审批意见与线下沟通未纳入本次分析。'],
        waitsFor: '当前范围内没有待审批事项。',
      };
    },
    title: '审批概览分析',
  });

  offer('REPORT_EXPLANATION', {
    read(id, user) {
      const text = localizeReportText(gateway.part(salesReportBook).readable(id, user).content);
      // Sections are separated by blank lines. The first is skipped, the next two are taken as
      // results and to-dos, and only lines starting with "- " count.
      const [results = [], todos = []] = text
        .split('\n\n')
        .slice(1)
        .map((part) => part.split('\n').filter((line) => line.startsWith('- ')));
      const facts = results.map((line) => line.slice(2));
      // To-dos with a count of zero are dropped. "- 待审批：2" stays, loses its two leading characters
      // and becomes the next step "处理当前待办：待审批 2 项".
      const due = todos.filter((line) => !line.endsWith('：0')).map((line) => line.slice(2));
      return {
        basis: [...facts, ...due].map((fact) => ({ cited: true, text: fact })),
        draft: draftOf({
          结论: [`${facts.slice(0, 5).join('，')}。`, ...facts.slice(5).map((fact) => `${fact}。`)],
          待确认: ['请核对合同与回款是否集中在个别客户，并补充已确认的原因。'],
          下一步: due.slice(0, 3).map((fact) => `处理当前待办：${fact.replace('：', ' ')} 项`),
        }),
        missing: ['报告只含系统内记录；线下进展请自行补充。'],
        reviewed: true,
      };
    },
    title: '销售报告说明建议',
  });
}

const lineOf = ({ reference, submittedAt, type }: ApprovalInsightItem): string =>
  `${type}：${reference}，${shanghaiDayOf(submittedAt)} 提交`;

function countsOf(items: readonly ApprovalInsightItem[]): string {
  // A Map keeps first-seen order, so types A, B, A give "A 2 项、B 1 项".
  const counts = new Map<string, number>();
  for (const { type } of items) counts.set(type, (counts.get(type) ?? 0) + 1);
  return [...counts].map(([type, count]) => `${type} ${count} 项`).join('、');
}
