/*
 * Makes the sample follow-ups of customers, leads and opportunities. The records of the three
 * books are first reduced to subject and owner, then talksWith picks texts and times by position,
 * and the announced notes are added at the end. Times count back from the gateway's clock and ids
 * come from fixed texts and positions. The list is returned, not stored.
 */
import type { FollowUpRecord, FollowUpSubjectRef } from '../../src/api/sales/follow-up-operations';
import { staff } from '../core/people';
import { seedId } from '../core/seed';
import type { Gateway } from '../core/types';
import { customerBook } from './customers/customer-book';
import { leadBook } from './leads/lead-book';
import { opportunityBook } from './opportunities/opportunity-book';

interface FollowedUp extends FollowUpSubjectRef {
  /**
   * A subject without an owner gets no follow-ups, since there is nobody to have written them.
   */
  ownerUserId: null | string | undefined;
}

/**
 * Order matters: the first text is the newest and becomes a call, the second a meeting, the third
 * an email.
 */
const talks = {
  CUSTOMER: [
    '电话沟通年度采购计划，对方预计下月确定数量，需要先发一份技术参数。',
    '到访厂区，与技术总监核对安装条件；现场供电需要改造，约定下周给出方案。',
    '已发送报价说明，等待财务复核。',
  ],
  LEAD: [
    '首次电话联系，对方正在比较三家供应商，希望先看同行业的案例。',
    '线上介绍了方案，技术负责人关心交付周期与售后响应。',
    '已寄出样品，约定两周后回访试用结果。',
  ],
  OPPORTUNITY: [
    '确认了预算范围，采购部要求本周五前收到正式报价。',
    '与设备科核对技术协议，补充两项验收指标。',
    '对方法务返回合同意见，付款节点待协商。',
  ],
};
/** Those that the sample notifications speak of */
const announced: readonly { author: string; content: string; hoursAgo: number }[] = [
  {
    author: staff.colleague.id,
    content: '@林若溪 下周一起拜访客户，请先与对方技术总监约好时间。',
    hoursAgo: 3,
  },
  {
    author: staff.manager.id,
    content: '@林若溪 现场勘查记录已看过，请补充现场照片。',
    hoursAgo: 51,
  },
];
const hour = 60 * 60 * 1000;
/** Has talked to everybody lately, and nothing to do today. */
const upToDate: string = staff.stranger.id;

/** Up to three follow-ups for each record, the newest a few hours old. */
export function seedFollowUps(gateway: Gateway): FollowUpRecord[] {
  // A customer without an owner is credited to the previous owner in the first history entry; with
  // no history it stays without follow-ups.
  const customers = [...gateway.part(customerBook).customers.values()].map(
    ({ id, ownerHistory, ownerUserId }): FollowedUp => ({
      ownerUserId: ownerUserId ?? ownerHistory[0]?.previousOwnerUserId,
      subjectId: id,
      subjectType: 'CUSTOMER',
    }),
  );
  const leads = [...gateway.part(leadBook).leads.values()].map(({ lead }): FollowedUp => ({
    ownerUserId: lead.ownerUserId,
    subjectId: lead.id,
    subjectType: 'LEAD',
  }));
  const opportunities = [...gateway.part(opportunityBook).opportunities.values()].map(
    ({ id, ownerUserId }): FollowedUp => ({
      ownerUserId,
      subjectId: id,
      subjectType: 'OPPORTUNITY',
    }),
  );
  const now = gateway.clock.now();
  // The index starts anew for each kind of subject, so the first customer, lead and opportunity
  // share the same position.
  const talked = [customers, leads, opportunities].flatMap((subjects) =>
    subjects.flatMap((subject, index) => talksWith(subject, index, now)),
  );
  return [...talked, ...announced.map((talk, nth) => announcedTalk(talk, nth, now))];
}

/**
 * These notes all belong to the first seeded customer and count their author as owner, whoever
 * owns the customer.
 */
function announcedTalk(
  { author, content, hoursAgo }: (typeof announced)[number],
  nth: number,
  now: number,
): FollowUpRecord {
  const occurredAt = new Date(now - hoursAgo * hour).toISOString();
  return {
    activityType: 'NOTE',
    attachmentKeys: [],
    content,
    createdAt: occurredAt,
    id: seedId('follow-up with a mention', nth),
    nextContactAt: null,
    occurredAt,
    ownerUserId: author,
    subjectId: seedId('customer', 0),
    subjectType: 'CUSTOMER',
    visibility: 'TEAM',
  };
}

function talksWith(
  { ownerUserId, subjectId, subjectType }: FollowedUp,
  index: number,
  now: number,
): FollowUpRecord[] {
  if (!ownerUserId) return [];
  const rested = ownerUserId === upToDate;
  // Positions 0, 1, 2 and 3 get none, one, two and three texts, then the pattern repeats. Subjects
  // of the up-to-date owner get exactly one.
  return talks[subjectType].slice(0, rested ? 1 : index % 4).map((content, nth) => {
    // Each position shifts the talks by 5 hours and each older talk by 40. Position 3 gives 17, 57
    // and 97 hours ago.
    const instant = now - (index * 5 + nth * 40 + 2) * hour;
    const occurredAt = new Date(instant).toISOString();
    // Only the newest talk plans a next contact, 96 hours later. At position 19 that talk is 97
    // hours old, so the contact has been due for an hour; the up-to-date owner gets 960 hours
    // instead. The second talk is visible to its owner alone. Four ids are set aside per position,
    // so up to three talks cannot collide with those of the next.
    return {
      activityType: (['CALL', 'MEETING', 'EMAIL'] as const)[nth] ?? 'NOTE',
      attachmentKeys: [],
      content,
      createdAt: occurredAt,
      id: seedId(`follow-up ${subjectType}`, index * 4 + nth),
      nextContactAt:
        nth === 0 ? new Date(instant + (rested ? 960 : 96) * hour).toISOString() : null,
      occurredAt,
      ownerUserId,
      subjectId,
      subjectType,
      visibility: nth === 1 ? 'OWNER_ONLY' : 'TEAM',
    };
  });
}
