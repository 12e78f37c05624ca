/*
 * Runs two instructions about opportunities as scripts: changing the expected amount of one, and
 * summing up the opportunities by stage. The amount is read from free text or from a number with
 * its unit, and turned into money text before it is shown or sent. A change looks the record up,
 * checks the right to edit, waits for approval and only then writes, so leaving early at any of
 * these points writes nothing. The summary reads its records after its pauses, then applies the
 * latest usable wish to them.
 */
import type {
  Opportunity,
  OpportunityRecord,
  OpportunityRecordPage,
} from '../../../src/api/sales/opportunity-records';
import { OPPORTUNITY_STAGE_LABELS } from '../../../src/records/sales/opportunity-stages';
import { centsOf, groupedAmount, moneyText, sumOf } from '../../core/money';
import { findOne, linkTo, opportunitiesByName } from './lookups';
import { approve, attempt, call, conclude, pause, plan, useTool } from './script';
import type { Desk, Script } from './script';

/**
 * Pairs of stage and label. Their order is also the order of the lines in the summary.
 */
const stages = Object.entries(OPPORTUNITY_STAGE_LABELS);

/** 1,286,000 or 128.6 with the unit 万 */
const amountOf = (typed: string, unit = ''): string =>
  moneyText(centsOf(typed.replaceAll(',', '')) * (unit ? 10_000n : 1n));

/** The one amount in yuan that a text names; nothing where it leaves a doubt */
export function amountIn(text: string): string | undefined {
  // Digits, letters, a minus or a currency sign before the number rule it out, and so does a
  // second number after it: 改为128.6万 gives 128.6 and 万, while 10万或12万 gives nothing. The lookahead
  // also holds digits, the point and 万, or the pattern could back off and read 12美元 as 1.
  const [, typed, unit] =
    /^[^\d$€£A-Za-z-]*((?:\d{1,3}(?:,\d{3})+|\d+)(?:\.\d{1,2})?)\s*(万?)(?!\s*[\d.万亿千百美欧港日英A-Z])\D*$/i.exec(
      text,
    ) ?? [];
  return typed && amountOf(typed, unit);
}

/** The write holds for the opportunity as it was when the user was asked. */
export function* changeAmount(desk: Desk, name: string, typed: string, unit = ''): Script {
  const record = yield* findOne(desk, name, opportunitiesByName);
  if (!record) return;
  const { opportunity } = record;
  // Taken before the user is asked, so that the write names the state the user decided on, however
  // long the answer takes.
  const { id, updatedAt } = opportunity;
  if (!record.canEdit) {
    return yield* conclude(desk, `您不能修改商机 ${linkOf(opportunity)}，本次没有写入。`);
  }
  const amount = amountOf(typed, unit);
  const allowed = yield* approve(desk, {
    domain: 'sales',
    entityType: 'opportunity',
    fields: { amount, currency: opportunity.currency, customerName: record.customerName },
    operation: 'UPDATE_DRAFT',
    reason: `提出时预计金额为 ${groupedAmount(record.expectedAmountText)} ${opportunity.currency}；此后有人改过则不会写入。`,
    summary: `商机“${opportunity.name}”的预计金额改为 ${groupedAmount(amount)} ${opportunity.currency}`,
    targetId: id,
  });
  // The refusal has already been answered within approve, so nothing more is said here.
  if (!allowed) return;

  // A refusal comes back as a string and a success as an object, which the check below tells
  // apart. The fields that don't change are sent along as they were read.
  const written = yield* attempt(
    call<Opportunity>(desk, 'PUT', `/crm-api/v1/opportunities/${id}`, {
      currency: opportunity.currency,
      expectedAmount: amount,
      expectedCloseDate: opportunity.expectedCloseDate,
      expectedUpdatedAt: updatedAt,
      name: opportunity.name,
      primaryContactId: opportunity.primaryContactId,
    }),
  );
  if (typeof written === 'string') {
    yield* conclude(
      desk,
      `没有写入：${written}请核对 ${linkOf(opportunity)} 的最新内容后重新下达指令。`,
    );
    return;
  }
  yield* useTool(desk, 'crm_execute_draft_mutation', `商机预计金额已改为 ${groupedAmount(amount)}`);
  yield* conclude(
    desk,
    `商机 ${linkOf(opportunity)} 的预计金额已改为 ${groupedAmount(amount)} ${opportunity.currency}。`,
  );
}

/**
 * Only a text that begins with 只看 is a wish for stages. A label is looked for without its first 已,
 * so 已赢单 would also be found in 只看赢单.
 */
const stagesIn = (text: string) =>
  /^只看/.test(text) ? stages.filter(([, label]) => text.includes(label.replace('已', ''))) : [];

/** Takes some two minutes, in which the user may still narrow it; the last word counts. */
export function* sumUp(desk: Desk, only = ''): Script {
  const show = plan(desk, ['汇总各阶段商机', '核对金额与币种', '整理结论']);
  yield* useTool(desk, 'crm_discover_schema', '商机、阶段、预计金额');
  yield* pause(60_000);
  show(1);
  desk.log('PROGRESS_FEEDBACK', { elapsedMinutes: 1, message: '已取得各阶段商机，正在核对金额' });
  yield* pause(60_000);
  show(2);
  desk.log('PROGRESS_FEEDBACK', { elapsedMinutes: 2, message: '金额已核对，正在整理结论' });
  yield* pause(8000);

  const path = '/crm-api/v1/opportunity-records/page?size=10000';
  const { items } = yield* call<OpportunityRecordPage>(desk, 'GET', path);
  // Read after the pauses and the request, so whatever was added until then counts. The wish from
  // the instruction comes first, which lets any later correction that names a stage replace it.
  const wishes = [only, ...desk.corrections].filter(Boolean);
  // The last wish that names a stage wins outright; wishes aren't joined. 只看 with one stage, then
  // 只看 with another, gives the second alone, and without a usable wish every stage is shown.
  const wanted =
    wishes
      .map(stagesIn)
      .filter((found) => found.length > 0)
      .at(-1) ?? stages;
  const unheeded = wishes
    .filter((text) => stagesIn(text).length === 0)
    .map((text) => `\n未按“${text}”调整：汇总只能按商机阶段筛选，例如“只看方案报价”。`);
  // A stage without records gets no line, so no lines at all means that nothing matched.
  const lines = wanted.flatMap(([stage, label]) => {
    const found = items.filter(({ opportunity }) => opportunity.stage === stage);
    return found.length > 0 ? [`${label}：${found.length}个，${totalsOf(found)}`] : [];
  });
  const count = items.filter(({ opportunity }) =>
    wanted.some(([stage]) => stage === opportunity.stage),
  ).length;
  yield* useTool(desk, 'crm_aggregate_stats', `商机${count}个`);
  desk.log('COMBINATOR_RUN', { rowCount: lines.length });
  show(3);
  yield* conclude(
    desk,
    (lines.length > 0
      ? `您可见的商机，按阶段汇总：\n${lines.join('\n')}`
      : '您的权限范围内没有符合条件的商机。') + unheeded.join(''),
  );
}

/** Each currency by itself. */
function totalsOf(records: readonly OpportunityRecord[]): string {
  // Sorted, so that the order doesn't depend on which record comes first.
  const currencies = [...new Set(records.map(({ opportunity }) => opportunity.currency))].sort();
  return currencies
    .map((currency) => {
      const own = records.filter(({ opportunity }) => opportunity.currency === currency);
      const sum = sumOf(own.map(({ expectedAmountText }) => expectedAmountText));
      return `${groupedAmount(moneyText(sum))} ${currency}`;
    })
    .join('，');
}

/**
 * A const has no value until the module has loaded this far; the scripts above may use it because
 * their bodies run later.
 */
const linkOf = (opportunity: Opportunity) => linkTo('/sales/opportunities', opportunity);
