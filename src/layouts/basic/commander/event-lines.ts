/*
 * Words each entry of a session's log as one line for the user. A table maps the event kind to a
 * function that gets the payload and, for tool steps, the event itself to look up the tool. The
 * same table decides which kinds are shown at all, so adding a kind to it both words it and makes
 * it visible. Payload values are untyped and may be missing, so the functions carry their own
 * default wording.
 */
import type { CommanderEvent, CommanderEventType } from '@/api/agent/commander';

import { toolOf } from './tools';

/** Null counts as missing, an empty text does not. */
type Payload = Readonly<Record<string, unknown>>;

type Line = (payload: Payload, event: CommanderEvent) => string;

/**
 * Typed over the full union of kinds, so a kind added to CommanderEventType does not compile until
 * it has a line here.
 */
const LINES: Readonly<Record<CommanderEventType, Line>> = {
  // Compares with true exactly: a missing or merely truthy value must not be told as a confirmed
  // write.
  APPROVAL_DECIDED: ({ approved }) =>
    approved === true ? '确认记录：已确认执行本次写入' : '确认记录：已拒绝本次写入',
  APPROVAL_REQUESTED: ({ summary }) =>
    `待您确认写入：${text(summary ?? '已生成业务草稿写入方案')}（已自动弹出确认框，确认后正式落库）`,
  ASSISTANT_REPLY: ({ reply }) => String(reply ?? ''),
  COMBINATOR_RUN: ({ rowCount }) => `数据组合分析已完成${count(rowCount, '条')}`,
  DRAFT_AUTO_SAVED: ({ entityType, summary }) =>
    `已自动保存业务草稿：${text(summary) || text(entityType) || '草稿'}`,
  DRAFT_WITHDRAWN: () => '已撤回新建草稿（回执已同步）',
  FINAL_ANSWER: ({ reply }) => String(reply ?? ''),
  MODEL_UNAVAILABLE: ({ message }) => String(message ?? '模型通道暂不可用'),
  PROGRESS_FEEDBACK: ({ message }) =>
    `进度反馈：${message ?? '智能体正在持续分析处理中，请稍候。'}`,
  QUESTION_ANSWERED: ({ answerText, selectedOptionId }) =>
    `已提交确认：${text(answerText) || text(selectedOptionId) || '已补充说明'}`,
  QUESTION_ASKED: ({ question }) => `待您补充确认：${question ?? '请确认业务候选项'}`,
  SKILL_LOADED: ({ skillId, skillName }) => `已按需加载技能：${skillId ?? skillName ?? ''}`,
  STEER_INJECTED: ({ message }) => `运行中纠偏：${message ?? ''}`,
  SUBAGENT_COMPLETED: describeResearch,
  SUBAGENT_RUN: describeResearch,
  TOOL_CALL_COMPLETED: describeToolStep,
  TOOL_RESULT: describeToolStep,
  TURN_FAILED: ({ message, reason }) =>
    `执行中止：${message ?? reason ?? '请核对当前会话状态后重试'}`,
  UI_ACTION_COMPLETED: ({ overallStatus, summary }) =>
    `页面操控回执：${summary ?? overallStatus ?? '已完成'}`,
  UI_ACTION_REQUESTED: ({ summary }) => `页面可视操控：${summary ?? '正在导航与填入页面草稿'}`,
  USER_TURN: ({ message }) => `指令：${message ?? ''}`,
};

/** Other kinds stay in the log unseen. */
export const isShownEvent = ({ eventType }: CommanderEvent): boolean =>
  Object.hasOwn(LINES, eventType);

export const isAnswer = ({ eventType }: CommanderEvent): boolean =>
  eventType === 'ASSISTANT_REPLY' || eventType === 'FINAL_ANSWER';

export function describeCommanderEvent(event: CommanderEvent): string {
  const line = isShownEvent(event) ? LINES[event.eventType as CommanderEventType] : undefined;
  // A missing payload becomes an empty object, because the line functions destructure it and would
  // throw on undefined. Kinds without a line give an empty text.
  return line?.(event.payload ?? {}, event) ?? '';
}

function describeResearch({ childSteps, summary }: Payload): string {
  const told = text(summary);
  return told ? `只读调研完成：${told}` : `只读子智能体调研已完成${count(childSteps, '步')}`;
}

function describeToolStep({ blocked, reason, summary }: Payload, event: CommanderEvent): string {
  const { label, reads } = toolOf(event);
  const told = text(summary);
  // Tested before reads, so that a blocked read is not told as completed. The reason's brackets
  // appear only if there is a reason.
  if (blocked) {
    const why = text(reason);
    return `安全与校验提示：${label}未完成${why && `（${why}）`}`;
  }
  if (reads) return `步骤进展：已完成「${label}」数据读取${told && ` · ${told}`}`;
  // Tools not marked as reading end here, including unknown ones: own_tool without a summary gives
  // 写入回执：own_tool已落库.
  return `写入回执：${told || `${label}已落库`}`;
}

function text(value: unknown): string {
  return String(value ?? '').trim();
}

function count(value: unknown, unit: string): string {
  // Only a real number is told, zero included. A missing count, or one sent as text, leaves the
  // line without brackets.
  return typeof value === 'number' ? `（共 ${value} ${unit}）` : '';
}
