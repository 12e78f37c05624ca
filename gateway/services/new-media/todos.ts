/*
 * Derives the to-do list of a media desk from its leads, assets and plans; nothing is stored, so
 * an entry disappears once its record no longer meets the condition. The caller's rights decide
 * which groups are gathered, and for plans they decide entry by entry. Each entry has an id
 * prefixed by its kind, plus the record id and the tab to open. Plans are judged by their answer
 * and not by the stored record.
 */
import type { DistributionPlan } from '../../../src/api/agent/new-media/distribution';
import type { NewMediaPermissions, UnifiedTodo } from '../../../src/api/agent/new-media/workspace';
import { centsOf, groupedAmount } from '../../core/money';
import { planAnswer } from './media-answers';
import type { MediaDesk } from './media-book';

/** What waits for somebody with these rights, the most urgent first */
export function todosFor(desk: MediaDesk, rights: NewMediaPermissions): UnifiedTodo[] {
  // Urgency lies in the order of the groups alone: bookings, then reviews, then plans. Within a
  // group the desk's own order stays, with no sorting by date.
  return [
    ...(rights.canWrite ? bookings(desk) : []),
    ...(rights.canApprovePublish ? reviews(desk) : []),
    ...plansInNeed(desk, rights),
  ];
}

const reviews = ({ assets }: MediaDesk): UnifiedTodo[] =>
  assets
    .filter(({ approvalState }) => approvalState === 'PENDING_REVIEW')
    .map(({ id, problemStatement, title, versionNo }) => ({
      assigneeName: null,
      category: 'CONTENT_REVIEW',
      categoryLabel: '成品包待审核',
      dueHint: '审核后才能排期',
      id: `review-${id}`,
      summary: `v${versionNo} · ${problemStatement}`,
      targetRecordId: id,
      targetTab: 'content',
      title,
    }));

/**
 * A booking leaves the list with any outcome other than PENDING, even if nobody was reached. The
 * title skips an empty company name together with its separator.
 */
const bookings = ({ leads }: MediaDesk): UnifiedTodo[] =>
  leads
    .filter(
      ({ followupOutcome, intentLevel }) =>
        intentLevel === 'EXPLICIT_INTENT' && followupOutcome === 'PENDING',
    )
    .map((lead) => ({
      assigneeName: lead.assigneeName,
      category: 'EXPLICIT_BOOKING_FOLLOWUP',
      categoryLabel: '明确预约待联系',
      dueHint: lead.preferredContactWindow ?? '尽快联系',
      id: `booking-${lead.id}`,
      summary: lead.intentSummary,
      targetRecordId: lead.id,
      targetTab: 'leads',
      title: [lead.commenterDisplayName, lead.companyName].filter(Boolean).join(' · '),
    }));

/**
 * Tells which of two limits stopped a plan. Spending equal to the total counts as used up: 500
 * spent of 500 names the total budget, 300 of 500 names the daily cap.
 */
function pauseOf(plan: DistributionPlan): [label: string, hint: string] {
  // Both sides are turned into cents first, so the comparison is one of numbers and not of amounts
  // as written.
  const usedUp = centsOf(plan.spentAmount) >= centsOf(plan.totalBudget);
  return usedUp
    ? ['总预算已用完', `总预算 ¥${groupedAmount(plan.totalBudget)}`]
    : ['超日限已暂停', `日上限 ¥${groupedAmount(plan.dailyBudgetCap)}`];
}

function plansInNeed(desk: MediaDesk, rights: NewMediaPermissions): UnifiedTodo[] {
  // flatMap lets a plan give one entry or none, as an empty array adds nothing to the result.
  return desk.plans.flatMap((stored) => {
    const plan = planAnswer(desk, stored);
    const waits = plan.status === 'PENDING_BUDGET_APPROVAL';
    // One of three cases applies, in this order: a budget awaiting approval, a pause over budget,
    // an exception at release. A plan over budget that also has a release exception therefore
    // shows only the budget. The first value says whether this user can act on it: approving takes
    // the right to approve, the other two the right to write.
    const [needed, label, hint] = waits
      ? [rights.canApprovePublish, '推广预算待批准', `总预算 ¥${groupedAmount(plan.totalBudget)}`]
      : plan.status === 'PAUSED_OVER_BUDGET'
        ? [rights.canWrite, ...pauseOf(plan)]
        : [
            rights.canWrite && plan.releaseStage === 'PAUSED_EXCEPTION',
            '发布异常',
            '请核查平台后台',
          ];
    return needed
      ? {
          assigneeName: null,
          category: waits ? 'BUDGET_APPROVAL' : 'PLAN_ATTENTION',
          categoryLabel: label,
          dueHint: hint,
          id: `plan-${plan.id}`,
          summary: `${plan.platformName} · ${plan.accountName}`,
          targetRecordId: plan.id,
          targetTab: 'plans',
          title: plan.assetTitle,
        }
      : [];
  });
}
