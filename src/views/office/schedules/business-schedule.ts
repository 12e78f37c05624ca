/*
 * Supplies what the schedule form needs for a follow-up, payment plan or contract: reading the
 * source and its event, drafting, comparing and wording. Methods that need the source's identity
 * get it from `asked`, which throws when there is none. `checked` tests a source against user, id
 * and type, and isOfSource ties links and reviews to this source and event. Failures of the calls
 * and errors thrown here get their text from `describe`.
 */
import {
  createOfficeEventFromBusinessApi,
  getBusinessSourceApi,
  getBusinessSourceReviewApi,
  getOfficeEventBusinessLinkApi,
  getOfficeEventByBusinessApi,
  syncOfficeEventFromBusinessApi,
} from '@/api/office/business-events';
import type {
  BusinessEventDraft,
  BusinessSource,
  SchedulableSourceType,
  SourceReview,
} from '@/api/office/business-events';
import {
  buildBusinessEventDraft,
  deviceTimeZone,
  eventTitleFor,
  isOverdueSource,
  isValidBusinessSource,
} from '@/api/office/business-schedule-rules';
import { getOfficeEventApi } from '@/api/office/events';
import type { OfficeEvent } from '@/api/office/events';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { composeFailureText, salesFailureReason } from '@/api/failures/failure-text';
import { normalizeRequestError } from '@/api/failures/request-error';
import {
  definiteFailureStatus,
  describeWriteFailure,
  localErrorMessage,
} from '@/api/failures/write-outcome';
import { faceDateTime } from '@/records/face-date-time';

import type { ScheduleKind, ScheduleTexts } from './schedule-kind';

const INVALID_SOURCE = '来源身份或时间无效，请重新读取。';
/**
 * A review with a state outside this list is refused.
 */
const STATES = ['AVAILABLE_CHANGED', 'AVAILABLE_UNCHANGED', 'UNAVAILABLE'];

const titles: Readonly<Record<SchedulableSourceType, string>> = {
  CONTRACT_EXPIRING: '合同到期安排',
  FOLLOW_UP_DUE: '业务跟进',
  PAYMENT_PLAN_DUE: '回款安排',
};

const texts: ScheduleTexts<BusinessSource> = {
  checkedAt: '原来源核对：',
  description: '核对本人业务来源，确认创建或同步日程。',
  descriptionLabel: '说明',
  intro: '来源变更不会自动修改或取消已有日程；日期型来源需要明确选择当天预约时刻。',
  loading: '正在核对来源和日程…',
  review: '复核业务来源',
  reviewing: '正在核对来源和日程…',
  source(source, zone) {
    const { dueAt, dueDate } = source;
    // A day goes before an instant: where dueDate is set, dueAt is not shown.
    const due = dueDate ? `业务日期：${dueDate}` : `来源时间：${faceDateTime(dueAt)}`;
    if (isOverdueSource(source)) return [`${due}，已过期；请选择现在以后的时间（${zone}）。`];
    return [dueDate ? `${due}；请在 ${zone} 选择当天时刻。` : due];
  },
  sync: '确认同步日程',
  title: '业务日程关联',
};

/** Follow-ups, instalments and contracts that fall due. */
export function businessSchedule(
  source: undefined | { id: string; type: SchedulableSourceType },
  user: { tenantId: string; userId: string },
): ScheduleKind<BusinessSource, BusinessEventDraft> {
  // Can be made without a source; the methods that need one then fail when called.
  return {
    create: createOfficeEventFromBusinessApi,
    describe,
    draft: (known, form) => buildBusinessEventDraft(known, form, deviceTimeZone()),
    findEvent() {
      const { id, type } = asked();
      return getOfficeEventByBusinessApi(type, id, CRM_TAKEOVER_CONFIG);
    },
    firstTitle() {
      const { id, type } = asked();
      return eventTitleFor(titles[type], type, id);
    },
    async readLink(event, mismatch) {
      const link = await getOfficeEventBusinessLinkApi(event.id);
      // Owner, event, source id and source type must all agree before the time of the last
      // comparison is given out.
      if (event.ownerUserId !== user.userId || !isOfSource(link, event)) throw new Error(mismatch);
      return link.sourceCheckedAt;
    },
    async readSource() {
      const { id, type } = asked();
      return checked(await getBusinessSourceApi(type, id));
    },
    async review(before) {
      const review = await getBusinessSourceReviewApi(before.id);
      const event = await getOfficeEventApi(before.id);
      // These were two reads, and the event may have changed in between: a review for revision 4
      // beside an event at revision 5 is refused, so a sync starts from data that belongs
      // together.
      const { expectedRevision, policy, sourceState: state } = review;
      const consistent =
        isOfSource(review, event) &&
        expectedRevision === event.revision &&
        event.ownerUserId === user.userId &&
        policy === 'MANUAL_SNAPSHOT_WITH_EXPLICIT_SYNC' &&
        STATES.includes(state);
      if (!consistent) throw new Error('日程或来源版本已变化，请重新读取。');
      // An unavailable source, or an event that is no longer scheduled, gives a review without
      // `source`, and so nothing to sync from.
      const follows = state !== 'UNAVAILABLE' && event.status === 'SCHEDULED';
      return {
        event,
        notice: noticeOf(review),
        ...(follows && { source: currentSource(review, event) }),
        state,
      };
    },
    showsStart: true,
    sync: syncOfficeEventFromBusinessApi,
    texts,
  };

  function asked() {
    if (!source) throw new Error('业务来源编号无效。');
    return source;
  }

  function isOfSource(
    { eventId, sourceId, sourceType }: Pick<SourceReview, 'eventId' | 'sourceId' | 'sourceType'>,
    event: OfficeEvent,
  ): boolean {
    // The first two comparisons come before `source.type`: with no source, an id compared with
    // undefined fails and the type is not reached.
    return eventId === event.id && sourceId === source?.id && sourceType === source.type;
  }

  function checked(known: BusinessSource): BusinessSource {
    // The expected identity is put together from the user's two ids and the id and type asked for.
    if (!isValidBusinessSource(known, { ...user, ...asked() })) throw new Error(INVALID_SOURCE);
    return known;
  }

  function currentSource({ currentSource: current }: SourceReview, event: OfficeEvent) {
    // The nested source names its event and source itself, so it is compared again, apart from the
    // review around it.
    if (!current || !isOfSource(current, event)) throw new Error('来源复核无效。');
    const { dueAt, dueDate, entityId, entityType, sourceCheckedAt, timeBasis } = current;
    // Takes the shape that readSource returns, so both go through `checked`. Owner and tenant are
    // filled in from the user; `review` has compared the event's owner before this.
    return checked({
      dueAt,
      dueDate,
      entityId,
      entityType,
      id: current.sourceId,
      observedAt: sourceCheckedAt,
      ownerUserId: user.userId,
      tenantId: user.tenantId,
      timeBasis,
      type: current.sourceType,
      version: current.sourceVersion,
    });
  }
}

function noticeOf({ sourceState }: SourceReview): string {
  if (sourceState === 'UNAVAILABLE') {
    return '来源已失效或无权限，不能同步；已有日程保留，可前往我的日程修改或取消。';
  }
  // Only the two available states get here, as `review` refuses any state outside STATES.
  const change = sourceState === 'AVAILABLE_CHANGED' ? '已变化' : '未变化';
  return `来源${change}，请确认起止时刻后同步；改时后受邀人需要重新确认。`;
}

function describe(error: unknown): string {
  // Order matters: definite conflicts and missing sources have their own texts, and only what is
  // left falls to the local message or the general one.
  const status = definiteFailureStatus(error);
  const failure = normalizeRequestError(error);
  if (status === 409) {
    // Handed over as the text to use when the service gives no reason of its own.
    const otherwise = '来源或日程已变化、已有预约或时间冲突，请重新读取后确认。';
    return composeFailureText('', salesFailureReason(error), otherwise);
  }
  if (status === 404) return '来源不可用或无权限，不能创建或同步。';
  // Needs a code as well; a 503 without one goes on to the general texts.
  if (failure.status === 503 && failure.code) {
    return '来源服务暂不可用，请稍后重试；现有预约保持。';
  }
  return (
    localErrorMessage(error) ??
    describeWriteFailure(error, '操作未完成，请保留输入重试或重新读取。')
  );
}
