/*
 * Carries out the two steps that write a record, the save of a new draft and the confirmed
 * submission, through the methods of the page's surface. Both derive a request id, announce the
 * write with beginSave and turn the surface's answer into a step end. The announcement has to come
 * before the write: from then on the runner does not start the plan over, even if the write
 * throws.
 */
import { uuidFor } from '@/shared/random';

import type { SurfaceSaveResult } from '../agent-surface';
import { keepTextErrors } from '../agent-values';
import { agentTouchedSurfaces, readSurfaceState } from '../surface-registry';
import { executed, failed } from './step';
import type { StepEnd, StepOnPage } from './step';

export async function saveNewDraftRecord(page: StepOnPage): Promise<StepEnd> {
  const requestId = await requestIdOf(page);
  // Picked after the await, with no further wait before the write, so the form checked here is the
  // form that is saved.
  const surface = page.pick(true);
  const { formMode, validationErrors } = readSurfaceState(surface);
  if (!surface.saveNewDraftRecord || formMode !== 'create') {
    return failed(
      '当前表单并非新建草稿模式，不能自动执行新建草稿保存',
      '当前页面未处于新建记录草稿状态，请核对表单状态。',
      { validationErrors: keepTextErrors(validationErrors) },
    );
  }
  page.beginSave();
  const saved = await surface.saveNewDraftRecord(requestId);
  if (!saved.ok) {
    return refused(saved, '保存新建草稿未通过校验', '保存新建记录草稿未通过页面校验。');
  }
  // The assistant's draft is done with; whatever is typed here later counts as the user's.
  agentTouchedSurfaces.delete(surface.surfaceId);
  return kept(saved, page.routePath, {
    done: '已保存新建业务草稿记录',
    receipt: `已在页面新建${saved.entityType}草稿`,
    withdrawable: saved.withdrawable !== false,
  });
}

/** Saves or submits whatever form is open, as the user confirmed. */
export async function submitConfirmed(page: StepOnPage): Promise<StepEnd> {
  const { surface } = page;
  if (!surface.submitConfirmedAction && !surface.saveNewDraftRecord) {
    return failed(
      '当前表单无可提交动作或需由人工在抽屉内完成操作',
      '当前页面没有可执行确认提交的开放草稿。',
    );
  }
  const requestId = await requestIdOf(page);
  page.beginSave();
  // A surface that returns nothing is treated as having refused.
  const saved = (await (surface.submitConfirmedAction
    ? surface.submitConfirmedAction(requestId)
    : surface.saveNewDraftRecord?.(requestId))) ?? { ok: false };
  if (!saved.ok) return refused(saved, '提交确认未通过表单校验', '确认提交时发现校验未通过项。');
  agentTouchedSurfaces.delete(surface.surfaceId);
  return kept(saved, page.routePath, {
    done: '已按您的单次确认完成提交',
    receipt: '已在当前页面完成草稿保存',
    withdrawable: saved.withdrawable === true,
  });
}

/**
 * Holds nothing of the time or the attempt, only plan and step.
 */
function requestIdOf({ plan, step }: StepOnPage): Promise<string> {
  return uuidFor([plan.gateId, plan.actionToken, step.stepId].join('\n'));
}

function refused({ error, validationErrors }: SurfaceSaveResult, message: string, summary: string) {
  return failed(error || message, error || summary, {
    validationErrors: keepTextErrors(validationErrors),
  });
}

function kept(
  { domain, entityType, recordId, summary, targetRoute }: SurfaceSaveResult,
  routePath: string,
  told: { done: string; receipt: string; withdrawable: boolean },
): StepEnd {
  const end = executed(summary || told.done, { createdRecordId: recordId });
  // Without all three the step still counts as executed, but there is no receipt.
  if (!recordId || !domain || !entityType) return end;
  return {
    ...end,
    receipt: {
      domain,
      entityType,
      summary: summary || told.receipt,
      targetId: recordId,
      targetRoute: targetRoute || routePath,
      withdrawable: told.withdrawable,
    },
  };
}
