/*
 * Walks through a plan's steps in order and reports an outcome for each step taken. Before each
 * step it checks that neither the epoch nor the path has changed through the user, then `takeStep`
 * refuses it, stops for confirmation, navigates or hands it to the function in `workOnPage`. A
 * stop returns the open form and the outcomes so far, and a later call with them resumes at the
 * very step that waited. Any end other than `EXECUTED` closes the run with that status.
 */
import type {
  CreatedDraftReceipt,
  UiActionPlan,
  UiActionStatus,
  UiActionStep,
  UiActionStepOutcome,
  UiActionType,
  WriteApprovalMode,
} from '@/api/agent/ui-actions';

import type { AgentSurface } from '../agent-surface';
import { isRestrictedWritePath } from '../agent-values';
import { pickAgentSurface, readSurfaceState } from '../surface-registry';
import { currentUiEpoch } from '../ui-epoch';
import { MANUAL_CHANGE, navigateMenu } from './navigate';
import { holdOpenForm } from './open-form';
import type { OpenForm } from './open-form';
import type { PlanRoutes } from './navigate';
import { applyQueryFilter, fillFormDraft, selectEntityRef, triggerToolbar } from './page-steps';
import { saveNewDraftRecord, submitConfirmed } from './save-steps';
import { failed } from './step';
import type { StepEnd, StepOnPage } from './step';
import { toolbarCode } from './toolbar-code';
import { waitWhileSurfaceBusy } from './waits';

export interface UiActionResult {
  createdDraftReceipt: CreatedDraftReceipt | null;
  overallStatus: 'WAITING_CONFIRM' | UiActionStatus;
  /** The step that the user is to confirm. */
  pendingConfirmStep?: UiActionStep;
  state: 'AWAITING_USER_CONFIRM' | 'READY_FOR_RECEIPT';
  stepOutcomes: UiActionStepOutcome[];
  /** One sentence for the agent and the user. */
  summary: string;
}

export interface PlanOrder extends PlanRoutes {
  approvalMode: WriteApprovalMode;
  /** The user has just confirmed the step that the plan waits for. */
  confirmedByUser: boolean;
  /** Asked before a record is saved: another browser may have carried out the plan meanwhile. */
  isStillWanted?: () => Promise<boolean>;
  plan: UiActionPlan;
}

/** Where a plan stopped for the user. */
export interface StoppedPlan {
  /**
   * Also the index of the waiting step: a plan stopped at its third step holds 2, and the next run
   * skips steps 0 and 1.
   */
  completedStepCount: number;
  createdDraftReceipt: CreatedDraftReceipt | null;
  epoch: number;
  form: OpenForm;
  stepOutcomes: UiActionStepOutcome[];
}

const workOnPage: Record<
  Exclude<UiActionType, 'NAVIGATE_MENU'>,
  (page: StepOnPage) => Promise<StepEnd>
> = {
  APPLY_QUERY_FILTER: applyQueryFilter,
  FILL_FORM_DRAFT: fillFormDraft,
  REQUEST_SUBMIT_CONFIRM: submitConfirmed,
  SAVE_NEW_DRAFT_RECORD: saveNewDraftRecord,
  SELECT_ENTITY_REF: selectEntityRef,
  TRIGGER_TOOLBAR: triggerToolbar,
};

/**
 * Used when `isStillWanted` answers false; it shares its status with a change by the user, and
 * only the texts tell them apart.
 */
const DONE_ELSEWHERE: StepEnd = {
  message: '该页面操控已在别处处理，本页没有保存。',
  status: 'CANCELLED_EPOCH_CHANGED',
  summary: '该页面操控已在别处处理，本页没有保存。',
};

/** Runs the steps until one fails or has to wait for the user, from where an earlier run stopped. */
export async function carryOut(
  order: PlanOrder,
  stopped: StoppedPlan | undefined,
  beginSave: () => void,
): Promise<{ result: UiActionResult; stopped?: StoppedPlan }> {
  const { plan } = order;
  const epoch = currentUiEpoch();
  // A copy, so that this run does not add to the list inside the stopped plan.
  const stepOutcomes = [...(stopped?.stepOutcomes ?? [])];
  let createdDraftReceipt = stopped?.createdDraftReceipt ?? null;
  /** While the assistant changes the address, the epoch does not tell where the user went. */
  let place = order.currentRoutePath();

  for (const [index, step] of plan.steps.entries()) {
    if (!step || index < (stopped?.completedStepCount ?? 0)) continue;
    // Asked for saving steps alone, and before the path and epoch are read, so that a change by
    // the user during the wait is still noticed. Without the callback the step counts as wanted.
    const isWanted = !isSave(step) || ((await order.isStillWanted?.()) ?? true);
    const routePath = order.currentRoutePath();
    const isUnchanged = currentUiEpoch() === epoch && routePath === place;
    const end = !isWanted
      ? DONE_ELSEWHERE
      : isUnchanged
        ? await takeStep(step, { beginSave, order, routePath })
        : MANUAL_CHANGE;
    // Only a stop for the user carries a form. The waiting step gets no outcome yet; it is
    // recorded once a later run has taken it.
    if ('form' in end) {
      return {
        result: {
          createdDraftReceipt,
          overallStatus: 'WAITING_CONFIRM',
          pendingConfirmStep: step,
          state: 'AWAITING_USER_CONFIRM',
          stepOutcomes: [...stepOutcomes],
          summary: step.summary || plan.summary || '草稿已在当前页面就绪，请核对后确认提交。',
        },
        stopped: {
          completedStepCount: index,
          createdDraftReceipt,
          epoch: currentUiEpoch(),
          form: end.form,
          stepOutcomes,
        },
      };
    }
    // Receipt and summary belong to the whole result, not to the single outcome.
    const { receipt, summary = '', ...outcome } = end;
    // The end is spread last, so a navigation reports the path it reached instead of the one it
    // started from.
    stepOutcomes.push({
      actionType: step.actionType,
      routePath,
      stepId: step.stepId,
      ...outcome,
    });
    createdDraftReceipt = receipt ?? createdDraftReceipt;
    // After a navigation from `/sales/leads` to `/sales/customers` the next step is expected on
    // the latter; without this it would pass for a change by the user.
    place = end.routePath ?? place;
    if (end.status !== 'EXECUTED') {
      return { result: ready(end.status, summary) };
    }
  }
  return { result: ready('EXECUTED', plan.summary || '已完成页面可视操控序列。') };

  function ready(overallStatus: UiActionStatus, summary: string): UiActionResult {
    return {
      createdDraftReceipt,
      overallStatus,
      state: 'READY_FOR_RECEIPT',
      stepOutcomes,
      summary,
    };
  }
}

/** What the step came to, or the open form that the user is asked about first. */
async function takeStep(
  step: UiActionStep,
  run: { beginSave: () => void; order: PlanOrder; routePath: string },
): Promise<StepEnd | { form: OpenForm }> {
  const { order, routePath } = run;
  const { actionType } = step;
  const navigates = actionType === 'NAVIGATE_MENU';
  // Looked up at run time because the plan comes from the service and may name a type that the map
  // lacks.
  const work = isWorkOnPage(actionType) ? workOnPage[actionType] : undefined;
  if (!navigates && !work) {
    return {
      message: `不支持的页面动作类型：${actionType}`,
      status: 'REDLINE_BLOCKED',
      summary: `已拦截未授权动作类型 ${actionType}`,
    };
  }
  // Checked before the user is asked, so that no confirmation can open these pages to other steps.
  // Navigation is exempt and can also lead away from them.
  if (!navigates && isRestrictedWritePath(routePath)) {
    return {
      message: '人事管理与系统安全设置页仅允许菜单导航查看，禁止智能体代填表单或触发操作。',
      status: 'REDLINE_BLOCKED',
      summary: '已阻断人事/安全设置页的非导航操控请求。',
    };
  }

  // A reference that starts with a slash is an address, not the id of a surface.
  const wanted =
    step.targetSurface || (step.targetRef?.startsWith('/') ? undefined : step.targetRef);
  const surface = pickAgentSurface(routePath, wanted, prefersCreate(step));
  // Comes before the wait and the check for a surface: a submit step asks the user even when no
  // surface is there, and fails only after the confirmation.
  if (!order.confirmedByUser && needsUserConfirm(step, order.approvalMode, surface)) {
    return { form: holdOpenForm(surface) };
  }
  // A page that reads or saves also refuses to be left.
  if (surface) await waitWhileSurfaceBusy(surface);
  if (!work) return navigateMenu(step, order);
  if (!surface) {
    return failed(
      `当前路由 ${routePath} 未挂载可操控业务面板`,
      `当前页面 ${routePath} 暂无可用表单或筛选面板，请先导航至对应业务菜单。`,
    );
  }
  return work({
    beginSave: run.beginSave,
    // Lets a step choose again among the surfaces as they are now, since the one in front may have
    // changed during the wait; the earlier choice is the fallback.
    pick: (preferCreate) => pickAgentSurface(routePath, wanted, preferCreate) ?? surface,
    plan: order.plan,
    routePath,
    step,
    surface,
  });
}

function isWorkOnPage(actionType: string): actionType is keyof typeof workOnPage {
  // Own keys only, so that a type called `toString` does not find an inherited function.
  return Object.hasOwn(workOnPage, actionType);
}

function isSave({ actionType }: UiActionStep): boolean {
  return actionType === 'SAVE_NEW_DRAFT_RECORD' || actionType === 'REQUEST_SUBMIT_CONFIRM';
}

function prefersCreate(step: UiActionStep): boolean {
  return (
    step.actionType === 'SAVE_NEW_DRAFT_RECORD' ||
    (step.actionType === 'TRIGGER_TOOLBAR' && toolbarCode(step).includes('CREATE'))
  );
}

/**
 * A submit always needs the user, and steps that do not save never do. A draft is saved without
 * asking only in `AUTO_SAVE_DRAFTS`, when the step is not excluded and the form creates a record;
 * a form in `edit` mode is asked about. Without a surface no question is put, as the step then
 * fails for want of one.
 */
function needsUserConfirm(
  step: UiActionStep,
  approvalMode: WriteApprovalMode,
  surface: AgentSurface | undefined,
): boolean {
  if (step.actionType === 'REQUEST_SUBMIT_CONFIRM') return true;
  if (step.actionType !== 'SAVE_NEW_DRAFT_RECORD') return false;
  const savesOnItsOwn =
    approvalMode === 'AUTO_SAVE_DRAFTS' &&
    step.draftModeEligible !== false &&
    (!surface || readSurfaceState(surface).formMode === 'create');
  return !savesOnItsOwn;
}
