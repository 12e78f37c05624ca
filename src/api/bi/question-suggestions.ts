import type { BiAskExample } from './data-questions';

/** Each topic with the words for it */
export const BI_TOPIC_PATTERNS: readonly RegExp[] = [
  /业绩|概览/,
  /待我审批|等我审批|需要我审批/,
  /回款|实收/,
  /合同|签约/,
  /线索/,
  /客户/,
  /商机|漏斗/,
  /跟进|电话|拨号|外呼/,
  /联系/,
  /目标|完成率/,
];

export const BI_PERIOD_PATTERNS: readonly RegExp[] = [
  /今天|今日/,
  /本周|这周/,
  /上周/,
  /本月|这个月/,
  /上月|上个月/,
  /本季度/,
  /本年|今年/,
];

export const BI_SCOPE_PATTERNS: readonly RegExp[] = [/本部门/, /本企业|本单位/];

/** Whoever writes these wants something that no example offers. */
const BLOCKING_WORDS = /姓名|\d{4}-\d{2}-\d{2}|美元|USD|人民币|CNY|按日|按周|按月/i;

/** What is suggested on a page before anything is typed */
const ROUTE_QUESTION_TOPICS: Readonly<Record<string, string>> = {
  '/office/approvals': '等我审批',
  '/sales/commercial': '合同',
  '/sales/customers': '新增客户',
  '/sales/follow-ups': '跟进',
  '/sales/leads': '新增线索',
  '/sales/opportunities': '商机',
};

export function normalizeQuestionText(text: string): string {
  return text.replace(/[\s！!？?。]/g, '');
}

export function isApprovalQuestion(question: string): boolean {
  return /等我审批|待我审批|需要我审批/.test(question);
}

/** The example that goes best with what is typed, or with the page while nothing is. */
export function suggestExampleQuestion(
  examples: readonly BiAskExample[],
  text: string,
  routePath: string,
  lastQuestion: string,
): string | undefined {
  const typed = normalizeQuestionText(text);
  if (BLOCKING_WORDS.test(typed)) return undefined;
  const topic = typed || (ROUTE_QUESTION_TOPICS[routePath] ?? '业绩');
  const last = normalizeQuestionText(lastQuestion);
  let best: string | undefined;
  let bestScore = typed ? 0 : -1;
  for (const { question } of examples) {
    const example = normalizeQuestionText(question);
    if (example === typed || example === last || !fits(example, typed)) continue;
    const begun = typed !== '' && example.startsWith(typed) ? 10 : 0;
    const shared = BI_TOPIC_PATTERNS.filter((words) => words.test(topic) && words.test(example));
    const score = begun + shared.length;
    if (score <= bestScore) continue;
    best = question;
    bestScore = score;
  }
  return best;
}

/** It names the same scope, and the period that was typed. */
function fits(example: string, typed: string): boolean {
  return (
    BI_SCOPE_PATTERNS.every((words) => words.test(typed) === words.test(example)) &&
    BI_PERIOD_PATTERNS.every((words) => !words.test(typed) || words.test(example))
  );
}
