/*
 * Builds sales analyses from records, follow-ups and fixed phrases. Each one registered here
 * fetches its record and follow-ups through the gateway's API in the name of the user who asks,
 * then returns the excerpts it rests on and a draft in titled sections. The helpers below work out
 * next steps, attachments and source notes for several of them. Follow-ups are expected newest
 * first, since the front of the list is taken as the latest.
 */
import type { ManagedAiBasisExcerpt } from '../../../src/api/agent/managed-ai';
import type { CustomerRecord } from '../../../src/api/sales/customer-records';
import type {
  FollowUpRecord,
  FollowUpSubjectType,
} from '../../../src/api/sales/follow-up-operations';
import type { LeadRecord } from '../../../src/api/sales/leads';
import type {
  OpportunityRecord,
  OpportunityStage,
} from '../../../src/api/sales/opportunity-records';
import { shanghaiToday } from '../../../src/shared/date-range';
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { directory } from '../../core/directory';
import { invalid } from '../../core/error';
import { groupedAmount } from '../../core/money';
import { holdsButton } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { isForColleague } from '../documents/requirement-documents';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import { fileBook } from '../record-files/file-book';
import { agreedIn } from '../todos/contact-matters';
import { analysisBook, draftOf } from './analysis-book';
import type { Findings } from './analysis-book';

const api = '/crm-api/v1';
const noAttachment = '未选定附件，附件正文未纳入本次分析。';
/**
 * The largest size of an attachment that is accepted. A bigger file is refused as a whole, not
 * shortened: 12000 passes, 12001 doesn't.
 */
const longestBasis = 12_000;

/** What a stage still asks for before the next one */
const stageNeeds: Readonly<Record<OpportunityStage, readonly string[]>> = {
  LOST: ['复盘失单原因，约定下次联系的时机'],
  NEGOTIATION: ['双方确认付款节点与交货期', '合同文本完成法务审阅'],
  PROPOSAL: ['客户书面确认方案与报价', '确认决策人和采购流程'],
  PROSPECTING: ['确认需求范围与使用场景', '找到决策人并约定技术交流'],
  QUALIFICATION: ['确认预算区间与期望上线时间', '提交方案与正式报价'],
  WON: ['按合同安排交付与回款'],
};

/** Analyses of customers, leads and opportunities: they quote the records as their user reads them. */
export function offerSalesAnalyses(gateway: Gateway): void {
  const { offer } = gateway.part(analysisBook);
  const people = gateway.part(directory);
  const opportunities = gateway.part(opportunityBook);

  offer('CUSTOMER_SUMMARY', {
    read: async (id, user) => {
      const { customer } = await customerOf(id, user);
      const { customerNumber, name, ownerUserId, status } = customer;
      const talks = await talksAbout('CUSTOMER', id, user);
      const deals = dealsOf(id, user);
      // A customer without an owner is described as being in the public pool.
      const owner = ownerUserId ? `由${people.nameOf(ownerUserId)}负责` : '目前在公海';
      return {
        basis: basisOf(talks),
        draft: draftOf({
          客户画像: [
            `${name}（${customerNumber || '未编号'}），客户状态：${status}，${owner}。`,
            ...deals.map(({ name: deal }) => `在途商机：${deal}。`),
            ...latestOf(talks),
          ],
          下一步: stepsOf(talks, ownerUserId, deals),
        }),
      };
    },
    title: '客户摘要',
  });

  offer('CUSTOMER_FOLLOWUP_ANALYSIS', {
    read: async (reference, user) => {
      // The reference is a customer's ID alone or, with an attachment, three parts: “c1:f7:a2” is
      // file a2 of follow-up f7 of customer c1.
      const [id = ''] = reference.split(':');
      const { customer } = await customerOf(id, user);
      const talks = await talksAbout('CUSTOMER', id, user);
      const attachment = attachmentOf(reference, talks, user);
      // The talking points take the first three follow-ups, the same three that basisOf marks as
      // cited. Change both numbers together.
      const findings = analysed(talks, attachment, {
        客户画像: [`${customer.name}，客户状态：${customer.status}。`],
        沟通重点: talks.slice(0, 3).map(({ content }) => content),
        下一步: stepsOf(talks, customer.ownerUserId, dealsOf(id, user)),
        销冠话术: ['“上次说到的事项我已经整理好，您看这周哪天方便，我们当面过一遍？”'],
      });
      const waitsFor = '还没有跟进记录，请先记录一次跟进再分析。';
      // With no follow-up there would be just the customer's name, status and stock phrases to
      // show, so the draft is emptied and the user is told what is needed first.
      return findings.basis.length > 0 ? findings : { ...findings, draft: '', waitsFor };
    },
    title: '客户跟进分析',
  });

  offer('LEAD_FOLLOWUP_ANALYSIS', {
    read: async (reference, user) => {
      const [id = ''] = reference.split(':');
      const ask = gateway.actFor(user);
      const { lead } = await ask<LeadRecord>('GET', `${api}/lead-records/${id}`);
      const talks = await talksAbout('LEAD', id, user);
      const attachment = attachmentOf(reference, talks, user);
      // A converted lead counts as confirmed, too; with any other status the draft asks for the
      // check.
      const valid = lead.status === 'QUALIFIED' || lead.status === 'CONVERTED';
      return analysed(talks, attachment, {
        有效性核实: [valid ? '线索已确认有效。' : '尚未确认有效，请核对需求、预算与联系人。'],
        下一步: stepsOf(talks, lead.ownerUserId),
        客户画像: [lead.name, ...talks.slice(0, 2).map(({ content }) => content)],
        销冠话术: ['“您提到的情况我们有同行业案例，十分钟就能讲清楚，明天上午方便吗？”'],
      });
    },
    title: '线索跟进分析',
  });

  offer('OPPORTUNITY_REVIEW', {
    read: async (reference, user) => {
      const [id = ''] = reference.split(':');
      const ask = gateway.actFor(user);
      const { customerName, expectedAmountText, opportunity } = await ask<OpportunityRecord>(
        'GET',
        `${api}/opportunity-records/${id}`,
      );
      const talks = await talksAbout('OPPORTUNITY', id, user);
      const attachment = attachmentOf(reference, talks, user);
      const { currency, expectedCloseDate, name, stage } = opportunity;
      // There may be no follow-up at all: the review is written all the same, just without its
      // latest content.
      const [latest] = talks;
      return {
        basis: [...attachment, ...basisOf(talks)],
        draft: draftOf({
          阶段判断: [
            `当前为${stage}，预计金额${groupedAmount(expectedAmountText)} ${currency}，预计${expectedCloseDate}成交。`,
          ],
          推进条件: stageNeeds[stage],
          下一步: stepsOf(talks, opportunity.ownerUserId),
          客户画像: [`${customerName}，关注${name}。`, ...(latest ? [latest.content] : [])],
          销冠话术: ['“方案里您最看重的一项已经单独标出，确认后我们就能锁定交期。”'],
        }),
        missing: attachment.length > 0 ? [] : [noAttachment],
      };
    },
    title: '商机推进分析',
  });

  offer('REQUIREMENTS_CONFIRMATION', {
    read: async (id, user) => {
      const { customer } = await customerOf(id, user);
      // The checklist is meant for the customer, so follow-ups on other subjects and those
      // addressed to colleagues are left out, of the basis as well as of the draft.
      const talks = (await talksAbout('CUSTOMER', id, user)).filter(
        (talk) => talk.subjectType === 'CUSTOMER' && !isForColleague(talk),
      );
      // Gives the full text of each follow-up that contains one of the words, or the fallback
      // sentence if none does. A follow-up can land in several sections: one with both 报价 and 上线
      // stands under budget and under launch. The patterns must stay without the g flag, or test()
      // would carry its position from one follow-up to the next.
      const about = (words: RegExp, otherwise: string) => {
        const told = talks.filter(({ content }) => words.test(content));
        return told.length > 0 ? told.map(({ content }) => content) : [otherwise];
      };
      // Without usable follow-ups the draft is empty, and waitsFor says why.
      return {
        basis: basisOf(talks),
        draft:
          talks.length === 0
            ? ''
            : draftOf({
                需求确认清单: [`客户：${customer.name}`, ...talks.map(({ content }) => content)],
                预算与范围: about(/预算|报价|财务|金额/, '预算区间待客户确认'),
                规模与上线: about(/数量|安装|供电|交付|上线/, '数量与期望上线时间待客户确认'),
                决策与采购: about(/总监|采购|负责人|法务/, '决策人与采购流程待客户确认'),
                待确认与风险: ['交付周期与售后响应要求尚无书面确认'],
              }),
        missing: ['仅使用已保存的跟进；口头约定请当面核实。'],
        waitsFor: '还没有可用的客户跟进，请先记录一次跟进。',
      };
    },
    title: '需求确认清单',
  });

  function customerOf(id: string, user: GatewayUser): Promise<CustomerRecord> {
    // Asks the API as the user instead of reading the book, so the analysis quotes what this
    // user's own request would return.
    return gateway.actFor(user)('GET', `${api}/customer-records/${id}`);
  }

  function talksAbout(
    subjectType: FollowUpSubjectType,
    subjectId: string,
    user: GatewayUser,
  ): Promise<FollowUpRecord[]> {
    const query = new URLSearchParams({ subjectId, subjectType });
    return gateway.actFor(user)('GET', `${api}/follow-ups?${query}`);
  }

  // Only open opportunities which the user may read, so that a draft doesn't name others.
  const dealsOf = (customerId: string, user: GatewayUser) =>
    opportunities
      .readableBy(user)
      .filter((opportunity) => opportunity.customerId === customerId && isOpen(opportunity));

  // Puts the agreed contact first, followed by at most two opportunities. A date and three
  // opportunities make three steps; with neither, two general steps are given, so the section is
  // never empty.
  function stepsOf(
    talks: readonly FollowUpRecord[],
    ownerUserId?: null | string,
    deals: readonly { name: string }[] = [],
  ): readonly string[] {
    const { nextContactAt } = agreedIn(talks, ownerUserId) ?? {};
    // Today is the day in Shanghai by the gateway's clock, to be compared with a day worked out
    // for the same zone.
    const today = shanghaiToday(gateway.clock.now());
    const steps = [
      ...(nextContactAt ? [contactOf(nextContactAt, today)] : []),
      ...deals.slice(0, 2).map(({ name }) => `推进商机“${name}”的下一阶段`),
    ];
    return steps.length > 0 ? steps : ['补齐需求、预算与决策人信息', '约定下一次沟通时间'];
  }

  /** The reference may name a text file of one of the follow-ups: its beginning counts, too. */
  function attachmentOf(
    reference: string,
    talks: readonly FollowUpRecord[],
    user: GatewayUser,
  ): ManagedAiBasisExcerpt[] {
    const [, followUpId, fileId] = reference.split(':');
    // A reference without a second part names no attachment, which is no error; the caller then
    // notes that none was included.
    if (!followUpId) return [];
    // The follow-up is looked for among those fetched for this record, so a reference can't name
    // one that belongs elsewhere.
    const owner = talks.find(({ id }) => id === followUpId);
    const file = gateway
      .part(fileBook)
      .shelf('FOLLOWUP', owner?.id ?? '')
      .files.find(({ id, state }) => id === fileId && state === 'ACTIVE');
    // A sensitive file takes a right of its own, beyond being able to read the follow-up.
    const readable = file && (!file.sensitive || holdsButton(user, 'CRM_SENSITIVE_READ'));
    // One answer for every cause, be it a file that is missing, inactive, sensitive, too large or
    // not held as bytes, so the user doesn't learn which it was.
    if (!readable || file.size > longestBasis || !(file.content instanceof Uint8Array)) {
      throw invalid({ referenceId: '该附件不能作为分析依据。' });
    }
    // Decoded first and cut afterwards: cutting the bytes could split a Chinese character, which
    // usually takes three of them in UTF-8.
    const beginning = new TextDecoder().decode(file.content).slice(0, 200).trim();
    return [{ cited: true, text: `附件“${file.filename}”：${beginning}` }];
  }
}

/**
 * Shared by the follow-up analyses of customers and leads. The attachment comes first in the
 * basis; without one, a note about it joins what is missing.
 */
function analysed(
  talks: readonly FollowUpRecord[],
  attachment: readonly ManagedAiBasisExcerpt[],
  sections: Readonly<Record<string, readonly string[]>>,
): Findings {
  return {
    basis: [...attachment, ...basisOf(talks)],
    draft: draftOf(sections),
    missing: [
      '预算、决策人与时间安排以客户书面确认为准。',
      ...(attachment.length > 0 ? [] : [noAttachment]),
    ],
    reviewed: true,
  };
}

/** The newest follow-ups stand in the draft. */
const basisOf = (talks: readonly FollowUpRecord[]): ManagedAiBasisExcerpt[] =>
  talks.map((talk, index) => ({
    cited: index < 3,
    text: `${sourceOf(talk)}${talk.activityType} ${talk.occurredAt} ${talk.content}`,
  }));

/**
 * Only the text for a customer's follow-up carries its ID; the other two name just the kind of
 * source.
 */
function sourceOf({ id, subjectType }: FollowUpRecord): string {
  if (subjectType === 'CUSTOMER') return `来源客户跟进 ${id} `;
  return subjectType === 'LEAD' ? '来源线索跟进：' : '来源商机跟进：';
}

const latestOf = ([latest]: readonly FollowUpRecord[]): string[] =>
  latest ? [`最近一次沟通在${latest.occurredAt}（${latest.activityType}）：${latest.content}`] : [];

function contactOf(nextContactAt: string, today: string): string {
  // The day counts in Shanghai, eight hours ahead of UTC: 2026-12-10T20:00Z is already 11 December
  // there. A contact due today isn't overdue yet, only one from an earlier day is.
  const day = shanghaiDayOf(nextContactAt);
  return day < today
    ? `原定${day}联系客户，已经逾期，请尽快联系并落实上次沟通的约定`
    : `在${day}前联系客户，落实上次沟通的约定`;
}
