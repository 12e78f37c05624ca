/*
 * Puts a free question to the data-questions endpoint and turns a usable answer into the closing
 * message of the session. The boolean result tells the caller who has the last word: with false
 * nothing has been concluded and the caller goes on with its own reply, with true the session is
 * concluded here.
 */
import type { BiAskAnswer } from '../../../src/api/bi/data-questions';
import { attempt, call, conclude, useTool } from './script';
import type { Desk, Script } from './script';

const PAGE = '/bi/reports';

/** Answers a question about figures as the data questions do; false when it is none. */
export function* answerFigures(desk: Desk, question: string): Script<boolean> {
  if (!(PAGE in desk.user.pages)) return false;
  const path = '/crm-api/v1/bi/assistant-query/ask';
  const found = yield* attempt(call<BiAskAnswer>(desk, 'POST', path, { question }));
  if (typeof found === 'string') return false;
  const { approvalTypes, conditions, disposition, facts, message, reports } = found.answer;
  // Failed calls, other dispositions and answers that name approval types are left to the caller.
  if (disposition !== 'ANSWER' || approvalTypes.length > 0) return false;

  // These lines are shown from two figures on; a single one is left to the message.
  const figures = reports.map(({ definition: { name, unit }, query, value }) => {
    const counted = unit === '金额' ? ` ${query.currency}` : unit;
    return `${name}：${value === null ? '暂无样本' : `${value}${counted}`}`;
  });
  yield* useTool(desk, 'crm_aggregate_stats', conditions);
  yield* conclude(
    desk,
    [
      message,
      ...(figures.length > 1 ? figures : []),
      ...facts.map(({ label, note, value }) => [label, value, note].filter(Boolean).join(' · ')),
      `明细与分组见 [经营驾驶舱](${PAGE})，也可在“问数与帮助”中继续提问。`,
    ].join('\n'),
  );
  return true;
}
