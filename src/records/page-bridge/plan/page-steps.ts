/*
 * Carries out the steps that filter a list, press a toolbar button, choose a linked record or fill
 * in a form. Each one calls the matching optional method of the surface, fails when the page does
 * not offer it, and turns the page's answer into a `StepEnd`. The steps share
 * `agentTouchedSurfaces`: a surface marked there holds the assistant's own draft, and unsaved
 * input without the mark counts as typed by the user. That mark decides whether `fillFormDraft`
 * has to ask before it overwrites.
 */
import { nextTick } from 'vue';

import { ask } from '@/components/desktop/confirm';

import type { AgentSurface, EntityCandidate } from '../agent-surface';
import { keepTextErrors, sanitizeWriteValues } from '../agent-values';
import { highlightAgentFields } from '../field-highlight';
import { agentTouchedSurfaces, readSurfaceState } from '../surface-registry';
import { argsOf, executed, failed, firstText, mapOf } from './step';
import type { StepEnd, StepOnPage } from './step';
import { HIGH_RISK_TOOLBAR_ACTIONS, OPEN_CREATE_DRAWER, toolbarCode } from './toolbar-code';
import { waitWhileSurfaceBusy } from './waits';

const MOST_CANDIDATES = 8;

export async function applyQueryFilter({ step, surface }: StepOnPage): Promise<StepEnd> {
  const filters = valuesToWrite(step, 'filters');
  if (!surface.applyQueryFilter) {
    return failed('当前页面不支持筛选条件自动填入', '当前页面不支持列表筛选操控。');
  }
  const { message, ok } = await surface.applyQueryFilter(filters);
  highlightAgentFields(surface.surfaceId, Object.keys(filters));
  const told = message || '已应用查询筛选条件并刷新列表';
  return ok ? executed(told) : failed(told, message || '查询筛选参数未通过页面校验。');
}

export async function triggerToolbar({ pick, step, ...page }: StepOnPage): Promise<StepEnd> {
  const code = toolbarCode(step);
  // Refused before a surface is looked at, so a page cannot allow such an action by offering it.
  if (!code || HIGH_RISK_TOOLBAR_ACTIONS.has(code)) {
    const named = code || '(空)';
    return {
      message: `禁止通过智能体触发高风险或外发工具栏动作：${named}`,
      status: 'REDLINE_BLOCKED',
      summary: `高风险工具栏动作 ${named} 已被拦截。`,
    };
  }
  const creates = code === OPEN_CREATE_DRAWER;
  // The button for a new record may belong to another surface than the one in front, so one fit
  // for creating is preferred.
  const surface = creates ? pick(true) : page.surface;
  if (!surface.triggerToolbar) {
    return failed(`当前页面未开放工具栏动作 ${code}`, `当前页面不支持工具栏动作 ${code}。`);
  }
  // The wait before the step was for the surface first picked, which may not be this one.
  await waitWhileSurfaceBusy(surface);
  const { message, ok } = await surface.triggerToolbar(code);
  // Lets Vue apply the changes before the form is looked at.
  await nextTick();
  const unable = `工具栏动作 ${code} 未能执行。`;
  if (!ok) return failed(message || `已执行工具栏动作 ${code}`, message || unable);
  if (creates && !(await showsNewForm(surface))) return failed(unable, unable);
  return executed(message || `已执行工具栏动作 ${code}`);
}

export async function selectEntityRef({ step, surface }: StepOnPage): Promise<StepEnd> {
  const args = argsOf(step);
  // The first text given wins; the selector later also serves as the key for the error and the
  // highlight.
  const selector = firstText(args.selector, args.field, step.targetRef, 'entity');
  const keyword = firstText(args.keyword, args.query);
  if (!surface.selectEntityRef) {
    return failed(`当前面板无关联实体选择器 ${selector}`, `当前页面无选择器 ${selector}。`);
  }
  // Read before the selection, which may itself leave the form unsaved and would then look like
  // input of the user.
  const typedByUser = isTypedByUser(surface);
  const answer = await surface.selectEntityRef(
    selector,
    keyword,
    firstText(args.targetId) || undefined,
  );
  const { message, selected, status } = answer;
  // Nothing is chosen here: the candidates go back in the summary so that the agent can ask the
  // user.
  if (status === 'AMBIGUOUS') {
    const list = describeCandidates(answer.candidates);
    return {
      message: message || `发现多个同名或相似候选对象：${list}`,
      status: 'AMBIGUOUS_ENTITY_CANDIDATES',
      summary: `关联对象“${keyword}”存在多条匹配候选（${list}），请调用 ask_user_question 由用户确认。`,
      validationErrors: { [selector]: `存在多个候选对象：${list}，请先向用户消歧确认` },
    };
  }
  if (status === 'NOT_FOUND') {
    return failed(
      message || `未找到可访问的关联对象：${keyword}`,
      message || `未找到匹配“${keyword}”的有权关联对象。`,
      { validationErrors: { [selector]: message || `未找到匹配“${keyword}”的有权对象` } },
    );
  }
  // A form that already held the user's input stays unmarked, so a later fill still asks before
  // overwriting it.
  if (!typedByUser) agentTouchedSurfaces.add(surface.surfaceId);
  highlightAgentFields(surface.surfaceId, [selector]);
  return executed(message || `已选定关联对象 ${selected?.label || keyword}`);
}

export async function fillFormDraft({ pick, step }: StepOnPage): Promise<StepEnd> {
  const fields = valuesToWrite(step, 'fields');
  const surface = pick(false);
  const { surfaceId } = surface;
  if (!surface.fillFormDraft) {
    return failed(
      '当前页面没有可填入草稿的打开表单',
      '当前页面尚未打开可编辑草稿表单，请先触发 OPEN_CREATE_DRAWER。',
    );
  }
  // Only unsaved input without the mark leads to the question; a second fill of the assistant's
  // own draft goes through at once.
  if (isTypedByUser(surface) && !(await confirmDraftOverwrite(surfaceId))) {
    return {
      message: '用户选择保留当前手工草稿，未覆盖字段。',
      status: 'BLOCKED_DIRTY_DRAFT',
      summary: '用户保留当前页面未保存的手工输入，已放弃覆盖草稿。',
    };
  }
  const { highlightedKeys, message, ok, validationErrors } = await surface.fillFormDraft(fields);
  // Marked even when the page reports errors, so that a corrected second fill does not ask about
  // the assistant's own values.
  agentTouchedSurfaces.add(surfaceId);
  const keys = highlightedKeys ?? Object.keys(fields);
  highlightAgentFields(surfaceId, keys);
  await nextTick();

  // Blank messages are dropped and do not count as errors; `{ phone: '必填' }` becomes `phone(必填)`
  // in the summary.
  const errors = keepTextErrors(validationErrors);
  const texts = Object.entries(errors).map(([key, text]) => `${key}(${text})`);
  // One remaining error makes the step fail even if the page answered `ok`.
  return ok && texts.length === 0
    ? executed(message || `已填入并高亮字段：${keys.join('、') || '表单草稿'}`)
    : failed(
        message || '表单字段未通过前端校验规则',
        message || `表单校验未通过：${texts.join('；')}`,
        { validationErrors: errors },
      );
}

function isTypedByUser(surface: AgentSurface): boolean {
  return readSurfaceState(surface).dirtyDraft && !agentTouchedSurfaces.has(surface.surfaceId);
}

/** A form that could not open would leave the next step with nothing to act on. */
async function showsNewForm(surface: AgentSurface): Promise<boolean> {
  // The form may still be loading its data, and its mode is read only after that.
  await waitWhileSurfaceBusy(surface);
  return readSurfaceState(surface).formMode === 'create';
}

function confirmDraftOverwrite(surfaceId: string): Promise<boolean> {
  return ask(
    '发现未保存的手工草稿',
    `当前表单（${surfaceId}）存在尚未保存的手工输入，是否允许智能体覆盖对应草稿字段？`,
    {
      // The question may come while the user types.
      autoFocusButton: 'cancel',
      cancelText: '保留当前输入',
      centered: true,
      okText: '允许覆盖草稿',
    },
  );
}

/** Given as a map of their own, or as the arguments themselves. */
function valuesToWrite(step: StepOnPage['step'], name: string): Record<string, unknown> {
  const args = argsOf(step);
  // `{ fields: { name: 'A' } }` and `{ name: 'A' }` both give `{ name: 'A' }`. The entry called
  // `name` here is taken out, so that an unusable `fields` is not written as a field itself.
  // Hidden keys are gone by then.
  const { [name]: _map, ...values } = sanitizeWriteValues(mapOf(args[name]) ?? args);
  return values;
}

/**
 * Subtitle, label and id run together, as in `上海王伟(7)`, so that equal names can be told apart;
 * without candidates the text is empty.
 */
function describeCandidates(candidates: readonly EntityCandidate[] = []): string {
  return candidates
    .slice(0, MOST_CANDIDATES)
    .map(({ id, label, subtitle = '' }) => `${subtitle}${label}(${id})`)
    .join('、');
}
