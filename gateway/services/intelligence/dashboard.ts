/*
 * Computes the figures of the intelligence dashboard for one user and one period. It narrows the
 * communications step by step: those in the period, those that can be analysed, those with a
 * finished analysis. Actions and concerns are counted from that last group, and tasks from the
 * user's own adoptions of it. Nothing is cached, but asking for an analysis may complete and store
 * one whose time has come.
 */
import type { InsightDashboard } from '../../../src/api/agent/intelligence';
import { invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { communicationBook } from '../communications/communication-book';
import { taskBook } from '../office-tasks/task-book';
import { adoptionBook } from './adoption-book';
import { insightBook } from './insight-book';

const day = 24 * 60 * 60 * 1000;
const longest = 90 * day;
const mostActions = 100;

/** Counted from the very records that the user may read */
export function insightDashboard(
  gateway: Gateway,
  user: GatewayUser,
  { end, start }: { end: string; start: string },
): InsightDashboard {
  const [from, until] = [Date.parse(start), Date.parse(end)];
  // Written as a negation so that an unreadable date, which parses to NaN, is refused too.
  if (!(from < until)) throw invalid({ start: '开始日期须早于结束日期，且不晚于今天。' });
  if (until - from > longest) throw invalid({ end: '请选择90天以内的区间。' });
  const communications = gateway.part(communicationBook);
  const book = gateway.part(insightBook);
  const { adoptions, office } = gateway.part(adoptionBook);
  const tasks = gateway.part(taskBook);

  const samples = communications.of(user).filter(({ occurredAt }) => {
    const moment = Date.parse(occurredAt);
    // The end is exclusive: a communication at exactly that moment belongs to the next period.
    return moment >= from && moment < until;
  });
  const analysable = samples.filter((stored) =>
    ['READY', 'REVIEWABLE'].includes(communications.statusOf(stored)),
  );
  const ready = analysable.flatMap((stored) => {
    // Only an insight on the present text revision counts; a corrected transcript drops out until
    // it is analysed again.
    const insight = book.latest(stored);
    const analysis = insight && book.analysisOf(insight);
    return insight && analysis ? [{ analysis, id: insight.id }] : [];
  });
  const concernKinds: Record<string, number> = {};
  for (const { kind } of ready.flatMap(({ analysis }) => analysis.concerns)) {
    concernKinds[kind] = (concernKinds[kind] ?? 0) + 1;
  }
  const own = [...adoptions.values()].filter(
    ({ insightId, userId }) => userId === user.id && ready.some(({ id }) => id === insightId),
  );
  // The map keeps insertion order, so these are the latest 100. With 130 adoptions, adoptedActions
  // is 130, truncated is true and verifiedTasks is at most 100. A task without a due date parses
  // to NaN below and is not overdue.
  const verified = own.slice(-mostActions).flatMap(({ taskId }) => tasks.find(taskId ?? '') ?? []);
  return {
    accessibleSamples: samples.length,
    actions: {
      adoptedActions: own.length,
      completedTasks: verified.filter(({ status }) => status === 'COMPLETED').length,
      overdueTasks: verified.filter(
        ({ dueAt, status }) => status === 'OPEN' && Date.parse(dueAt ?? '') < gateway.clock.now(),
      ).length,
      suggestedActions: ready.reduce((sum, { analysis }) => sum + analysis.actions.length, 0),
      taskStatesAvailable: office.open,
      truncated: own.length > mostActions,
      verifiedTasks: verified.length,
    },
    analyzedSamples: ready.length,
    concernKinds,
    coverage: {
      analyzableSamples: analysable.length,
      awaitingCorrection: analysable.filter(
        (stored) => communications.statusOf(stored) === 'REVIEWABLE',
      ).length,
      notReadySamples: samples.length - analysable.length,
      sourceAsOf: gateway.clock.iso(),
      truncated: false,
    },
    end,
    limitations: [
      '仅统计本人或明确分享且当前有权查看的沟通。',
      '分析结果不代表成交概率，请结合人工确认资料判断。',
    ],
    start,
  };
}
