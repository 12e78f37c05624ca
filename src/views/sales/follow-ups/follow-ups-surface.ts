/*
 * Shows the state of the follow-ups page to the assistant and carries out its commands. It keeps
 * no state of its own: `getState` reads the page, and the commands write to the same filters and
 * fields that the user edits. A record is chosen first, then the draft is filled in, then saved;
 * filling and saving refuse without a chosen record that may be written. Steps that could lose
 * typed input go through `dropping`.
 */
import { watch } from 'vue';

import type { FollowUpRecord } from '@/api/sales/follow-up-operations';
import { bumpUiEpoch, chooseCandidate, dropForAgent, useAgentSurface } from '@/records/page-bridge';
import type {
  AgentFieldMeta,
  EntityRefSelection,
  SurfaceCommandResult,
  SurfaceSaveResult,
} from '@/records/page-bridge';
import { ACTIVITY_TYPE_OPTIONS } from '@/records/sales';

import type { FollowUpFields } from './follow-up-form';
import { followUpSubjectKey, followUpSubjectLabel, isSubjectType } from './follow-up-subjects';
import type { FollowUpsPage } from './use-follow-ups-page';

const KEPT = '用户保留当前未保存的跟进输入';
const FIELDS: readonly AgentFieldMeta[] = [
  { key: 'activityType', label: '跟进方式', required: true, type: 'select' },
  { key: 'content', label: '跟进内容', required: true, type: 'textarea' },
  { key: 'occurredAt', label: '发生时间', required: true, type: 'datetime' },
  { key: 'nextContactAt', label: '下次联系时间', required: false, type: 'datetime' },
  { key: 'visibility', label: '可见范围', required: false, type: 'select' },
];

/** Lets the assistant choose a record, and fill in and save a follow-up on it; nothing else. */
export function useFollowUpsSurface(page: FollowUpsPage) {
  const { communications, files, form, list, timeline, work, writable } = page;
  const { chosen, chosenKey, type } = list;
  const { fields } = form;
  const { filters } = timeline;

  const surface = useAgentSurface({
    applyQueryFilter,
    fillFormDraft,
    // Built anew at each call. Fields, filters and field descriptions are copied, so changing the
    // answer does not change the page.
    getState: () => ({
      availableToolbarActions: ['REFRESH', ...(chosen.value ? ['REFRESH_TIMELINE'] : [])],
      dirtyDraft: form.dirty.value || communications.holdsInput(),
      drawerOpen: writable.value || filesOfFollowUp() !== undefined,
      fieldMeta: FIELDS.map((field) => ({ ...field })),
      filterFields: { ...filters, subjectType: type.value },
      formFields: {
        ...fields,
        subjectName: chosen.value?.name ?? '',
        subjectType: chosen.value?.subjectType ?? '',
      },
      formMode: formMode(),
      validationErrors: errors(),
    }),
    isBusy: () => work.busy.value || list.loading.value,
    module: 'sales',
    routePath: '/sales/follow-ups',
    saveNewDraftRecord,
    selectEntityRef,
    surfaceId: 'sales.follow_ups',
    triggerToolbar,
  });
  // What the assistant filled in concerned the former record, so its marks go with a new choice.
  watch(chosenKey, surface.clearAgentTouched);

  return surface;

  // Undefined for 'subject' as well, so CLOSE_DRAWER does not apply to that value.
  function filesOfFollowUp(): FollowUpRecord | undefined {
    return files.value === 'subject' ? undefined : files.value;
  }

  function formMode() {
    if (!chosen.value) return 'none';
    return writable.value ? 'create' : 'view';
  }

  // The form returns one text without naming a field, so it is filed under `content` whatever it
  // concerns.
  function errors(): Record<string, string> {
    const fault = form.fault();
    return fault ? { content: fault } : {};
  }

  // Filters that are not named keep their value, and '' clears one. Anything that is not a text is
  // passed over without a fault.
  function applyQueryFilter(wanted: Record<string, unknown>): SurfaceCommandResult {
    const { subjectType } = wanted;
    for (const key of ['keyword', 'activity', 'from', 'to'] as const) {
      const value = wanted[key];
      if (typeof value === 'string') Object.assign(filters, { [key]: value.slice(0, 160) });
    }
    // '' means all kinds and is asked for separately, because `isSubjectType` refuses it.
    if (subjectType === '' || isSubjectType(subjectType)) type.value = subjectType;
    return { message: '已应用跟进动态筛选条件', ok: true };
  }

  function fillFormDraft(values: Record<string, unknown>): SurfaceCommandResult {
    if (!chosen.value || !writable.value) {
      return {
        message: '请先选定一个有权记录跟进的线索、客户或商机对象',
        ok: false,
        validationErrors: { subject: '当前尚未选中可写跟进对象' },
      };
    }
    const taken = takenFields(values);
    if (form.source.value) {
      // What becomes of a call or a message stays that, and its author's own.
      delete taken.activityType;
      delete taken.visibility;
    }
    // The values go in before the check because `fault` reads the live form. On a fault they stay
    // there, and the answer names both the filled keys and what is wrong. A value that changes
    // also takes back the form's `confirmed`.
    Object.assign(fields, taken);
    const highlightedKeys = Object.keys(taken);
    const message = form.fault();
    return message
      ? { highlightedKeys, message, ok: false, validationErrors: errors() }
      : { highlightedKeys, message: `已填入跟进草稿（对象：${chosen.value.name}）`, ok: true };
  }

  /** The plan had the user confirm it already. */
  async function saveNewDraftRecord(): Promise<SurfaceSaveResult> {
    // Held from before the save, so the summary names the record that was written on even if the
    // choice changes meanwhile.
    const subject = chosen.value;
    if (!subject || !writable.value || work.busy.value) {
      return { error: '当前未选中可记录跟进的对象或正在提交中', ok: false };
    }
    const fault = form.fault();
    if (fault) return { error: fault, ok: false, validationErrors: errors() };
    const saved = await page.save();
    // Without a saved record the reason is in the shared failure text.
    if (!saved) return { error: work.failure.value, ok: false };
    return {
      domain: 'sales',
      entityType: 'follow_up',
      ok: true,
      recordId: saved.id,
      summary: `已新建跟进动态：${subject.name}`,
      targetRoute: '/sales/follow-ups',
      withdrawable: false,
    };
  }

  async function selectEntityRef(
    _selector: string,
    keyword: string,
    targetId = '',
  ): Promise<EntityRefSelection> {
    // Awaited first, because the candidates below are read from the list just once.
    await list.known();
    const candidates = list.subjects.value.map(({ name, subjectId, subjectType }) => ({
      id: subjectId,
      label: name,
      subtitle: followUpSubjectLabel(subjectType),
    }));
    // The record may be named with its kind, as the page itself does.
    const id = targetId.split(':').at(-1);
    // 'LEAD:42' has become '42' by now, and a plain '42' is unchanged. Without a keyword the
    // target as given, kind included, serves as the search text.
    const selection = chooseCandidate(candidates, keyword || targetId, {
      missingText: '未找到匹配的跟进对象：',
      targetId: id,
    });
    const subject = list.subjects.value.find(
      ({ subjectId }) => subjectId === selection.selected?.id,
    );
    if (!subject) return selection;
    const key = followUpSubjectKey(subject);
    // The record already chosen needs no switch, so no leave is asked. If the user refuses, the
    // answer is NOT_FOUND with the reason, though the record exists.
    if (key !== chosenKey.value && !(await dropping('切换对象', () => void page.select(key)))) {
      return { message: KEPT, status: 'NOT_FOUND' };
    }
    // Set only after the switch went through, so a refusal leaves the segment as it was.
    type.value = subject.subjectType;
    return selection;
  }

  // Only REFRESH asks for leave. The other two actions need a chosen record or open files of a
  // follow-up; lacking that, they end in the same refusal as an unknown action.
  async function triggerToolbar(action: string): Promise<SurfaceCommandResult> {
    if (action === 'REFRESH') {
      return (await dropping('刷新对象范围', page.refresh))
        ? { message: '已刷新跟进对象范围', ok: true }
        : { message: KEPT, ok: false };
    }
    if (action === 'REFRESH_TIMELINE' && chosen.value) {
      await timeline.load();
      return { message: '已刷新当前对象跟进动态', ok: true };
    }
    if (action === 'CLOSE_DRAWER' && filesOfFollowUp()) {
      page.closeFiles();
      bumpUiEpoch('manual_drawer_close');
      return { message: '已关闭附件面板', ok: true };
    }
    return { message: `不支持的工具栏动作 ${action}`, ok: false };
  }

  /** What the user typed goes only with their leave. */
  function dropping(what: string, step: () => unknown): Promise<boolean> {
    // Puts the question about `what` into `guarded`, so `dropForAgent` gets a version that takes
    // the step alone. The rest of `work` is passed on unchanged.
    const guarded = (next: () => unknown) => work.guarded(next, page.question(what));
    return dropForAgent(surface.surfaceId, { ...work, guarded }, step);
  }
}

/**
 * Takes only values that fit from untyped input. A key that does not fit is left out, not emptied,
 * so `Object.assign` keeps what the form holds. An empty `nextContactAt` passes and clears that
 * optional field, while a blank `occurredAt` is ignored because the time is required. Content is
 * cut to 4000 characters.
 */
function takenFields(values: Record<string, unknown>): Partial<FollowUpFields> {
  const { activityType, content, nextContactAt, occurredAt, visibility } = values;
  // Looking the value up in the options proves that it is a known kind and gives it the right type
  // without a cast.
  const activity = ACTIVITY_TYPE_OPTIONS.find(({ value }) => value === activityType)?.value;
  return {
    ...(typeof content === 'string' && { content: content.slice(0, 4000) }),
    ...(activity && { activityType: activity }),
    ...(typeof occurredAt === 'string' && occurredAt.trim() && { occurredAt: occurredAt.trim() }),
    ...(typeof nextContactAt === 'string' && { nextContactAt: nextContactAt.trim() }),
    ...((visibility === 'OWNER_ONLY' || visibility === 'TEAM') && { visibility }),
  };
}
