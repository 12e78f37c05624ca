/*
 * Turns a typed question into an inquiry that can be answered, a request for pending approvals, or
 * a message with better questions to choose from. The wording is first taken apart by
 * understanding, then inquiryOf fills what is left open from the previous question if this one
 * goes on from it. After that the checks run in a fixed order, and the first that fails decides
 * the message. Proposed questions are written by questionOf and variationsOf, so that they can be
 * sent back and understood again.
 */
import type { BiApprovalType, BiAskRequest } from '../../../src/api/bi/data-questions';
import type { Member } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { approvalQuestions, firstQuestions } from './examples';
import { splits } from './groupings';
import { codesOf, questionOf, scopeNames, scopesOf, variationsOf } from './inquiry';
import type { Inquiry } from './inquiry';
import { settledSubjects } from './subjects';
import { understanding } from './understanding';
import type { Asked } from './understanding';

/** The question has to be put differently. */
interface Unclear {
  choices: string[];
  message: string;
  people?: Member[];
}

type Understood = { approvals: BiApprovalType[] } | { inquiry: Inquiry } | Unclear;

/** What a question comes to, together with the one that it goes on from. */
export function inquiries(gateway: Gateway) {
  const understand = gateway.part(understanding);

  return (ask: BiAskRequest, user: GatewayUser): Understood => {
    const asked = understand(ask.question, user);
    const { approvals, people, periods, unknown } = asked;
    const before = inquiryBefore(ask.previous, user);
    // A question that names no subject continues the previous one; one with its own subject does
    // so only if its wording says so. Approvals stand apart and take nothing over.
    const goesOn = !approvals && before && (asked.subjects.length === 0 || asked.goesOn);
    // The chosen id counts only among the people found for this question, so an id from outside
    // that list has no effect.
    const owner = people.found.find(({ userId }) => userId === ask.personId);
    const inquiry = inquiryOf(asked, owner ?? onlyOne(people.found), goesOn ? before : undefined);

    const now = gateway.clock.now();
    /** Of what was understood, each subject by itself */
    const plain = inquiry.subjects.map((subject): Inquiry => {
      return { ...inquiry, grouping: undefined, subjects: [subject], who: false };
    });
    // Each subject is offered by itself, followed by variations of the first one. Without a
    // subject the list is empty, which a later check relies on.
    const known = [
      ...plain.map(questionOf),
      ...plain.slice(0, 1).flatMap((one) => variationsOf(one, user, now)),
    ];
    // An empty list of choices is replaced by the general first questions, so the user is not left
    // without a suggestion.
    const unclear = (message: string, choices: readonly string[] = known): Unclear => ({
      choices: [...(choices.length > 0 ? choices : firstQuestions)],
      message,
    });

    if (approvals) {
      // 今天 is the one period that does not narrow a question about approvals.
      const dated = periods.some(({ label }) => label !== '今天');
      const narrowed = people.names.length > 0 || dated || asked.scope || asked.grouping;
      if (unknown.length === 0 && !narrowed) return { approvals };
      const message = '待审批的申请只能按合同、发票、回款查询。';
      return unclear(message, approvalQuestions);
    }
    if (unknown.length > 0) {
      const nearest = unknown.some((word) => word.includes('审批')) ? approvalQuestions : known;
      return unclear(`没有理解“${unknown.join('”“')}”，请换一种问法。`, nearest);
    }
    if (people.names.length > 0 && people.found.length === 0) {
      return unclear(`您的数据范围内没有“${people.names.join('”“')}”的数据。`);
    }
    // Two causes lead here: several names in one question, or one name borne by several
    // colleagues. A valid personId settles either, which is why people are returned instead of
    // choices.
    if (people.found.length > 1 && !owner) {
      const several = people.names.length > 1;
      const message = several
        ? '一次只能看一位同事的数据，请选择。'
        : `有${people.found.length}位同事叫“${people.names[0] ?? ''}”，请选择。`;
      return { choices: [], message, people: people.found };
    }
    // inquiryOf has taken the first period, so this check keeps the others from being dropped
    // silently. Each choice repeats the question with one of them.
    if (periods.length > 1) {
      const each = periods.map((period) => questionOf({ ...inquiry, period }));
      return unclear('一次只能问一个时间段，请选择。', known.length > 0 ? each : []);
    }
    if (known.length === 0) return unclear('想了解哪项数据？可以这样问：');
    return refusalOf(inquiry) ?? { inquiry };

    function refusalOf({ goal, grouping, scope }: Inquiry): Unclear | undefined {
      if (scope && !scopesOf(user).includes(scope)) {
        const own = questionOf({ ...inquiry, scope: undefined });
        return unclear(`当前账号没有${scopeNames[scope]}的数据范围。`, [own]);
      }
      const codes = codesOf(inquiry);
      if (goal && !codes.every((code) => ['CONTRACT_AMOUNT', 'PAYMENT_AMOUNT'].includes(code))) {
        return unclear('目标只按合同金额和回款设置。', [
          '本月合同金额目标完成率',
          '本月回款目标完成率',
        ]);
      }
      // Refused only when none of the codes can be split this way. In a mixed inquiry queryOf asks
      // for the remaining codes without a dimension.
      if (grouping && !codes.some((code) => splits(grouping, code))) {
        const others = variationsOf({ ...inquiry, grouping: undefined }, user, now);
        return unclear(`这项数据不能按${grouping.name}分组。`, others);
      }
      return undefined;
    }
  };

  /** An answer's context is its question in full. */
  function inquiryBefore(context: unknown, user: GatewayUser): Inquiry | undefined {
    // The context comes from outside as unknown data: without a question in text form there is
    // nothing to go on from. The question is understood afresh for the current user, so the people
    // in it are limited to those visible now.
    const { personId, question } = (context ?? {}) as Record<string, unknown>;
    if (typeof question !== 'string') return undefined;
    const asked = understand(question, user);
    return inquiryOf(
      asked,
      asked.people.found.find(({ userId }) => userId === personId),
    );
  }
}

const onlyOne = <T>(found: readonly T[]): T | undefined =>
  found.length === 1 ? found[0] : undefined;

/** What the question leaves open is as it was before. */
function inquiryOf(asked: Asked, owner: Member | undefined, before?: Inquiry): Inquiry {
  const { currency, goal, periods, scope, who } = asked;
  const period = periods[0] ?? before?.period;
  // The period counts as given even if it comes from the previous question.
  const named = settledSubjects(asked.subjects, { dated: period !== undefined, goal });
  const rest = { currency, goal, owner, period, scope, who };
  if (!before) {
    // A subject may bring its own grouping, which applies when the question names none.
    const usual = named.find(({ grouping }) => grouping)?.grouping;
    return {
      ...rest,
      filters: asked.filters,
      grouping: asked.grouping ?? usual,
      subjects: named,
    };
  }
  // Without a new subject the filters, goal, grouping and 谁 of the previous question stay in force
  // unless replaced; a new subject drops them. Currency and period carry over in both cases.
  // Person and scope displace each other: naming a colleague ends an earlier 本部门, and naming a
  // scope ends an earlier person. After 本月 with one subject, a bare 上月 changes the period and
  // keeps that subject.
  const same = named.length === 0;
  return {
    currency: currency ?? before.currency,
    filters: same && asked.filters.length === 0 ? before.filters : asked.filters,
    goal: goal || (same && before.goal),
    grouping: asked.grouping ?? (same ? before.grouping : undefined),
    owner: owner ?? (scope ? undefined : before.owner),
    period,
    scope: scope ?? (owner ? undefined : before.scope),
    subjects: same ? before.subjects : named,
    who: who || (same && !asked.grouping && before.who),
  };
}
