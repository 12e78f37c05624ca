/*
 * Supplies the schedule form with what it needs for a customer visit: finding its event, reading
 * and comparing the visit, drafting and wording. A visit has an instant, and its event starts then
 * unless that time has passed. Both the first read and the review go through `planned`, which
 * refuses a missing or unreadable time or version. That version travels in the draft, so a write
 * says which state of the visit it was based on.
 */
import {
  catchUpStart,
  eventTitleFor,
  isEventSpan,
  isEventText,
  isOverdueSource,
  isSourceVersion,
} from '@/api/office/business-schedule-rules';
import { getOfficeEventApi } from '@/api/office/events';
import {
  createOfficeEventFromVisitApi,
  getOfficeEventByVisitApi,
  getOfficeEventVisitLinkApi,
  getVisitSourceReviewApi,
  syncOfficeEventFromVisitApi,
} from '@/api/office/visit-events';
import type { VisitEventDraft, VisitSourceReview } from '@/api/office/visit-events';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { getVisitCalendarSourceApi } from '@/api/sales/calendar-nodes';
import { composeFailureText, salesFailureReason } from '@/api/failures/failure-text';
import {
  definiteFailureStatus,
  describeWriteFailure,
  localErrorMessage,
} from '@/api/failures/write-outcome';
import { faceDateTime } from '@/records/face-date-time';
import { readLocalDateTime } from '@/shared/date-time-input';

import type { DueSource, ScheduleKind, ScheduleTexts } from './schedule-kind';

interface PlannedVisit extends DueSource {
  /**
   * Never null here, unlike in DueSource, so a draft can take it as its start.
   */
  dueAt: string;
  version: string;
}

const UNFINISHED = '操作未完成，可保留内容重试或重新读取已创建日程。';
const CHANGED = '拜访已变化、已有日程关联或时间冲突，请重新读取后复核。';
const STATES = ['AVAILABLE_CHANGED', 'AVAILABLE_UNCHANGED', 'UNAVAILABLE'];

const texts: ScheduleTexts<PlannedVisit> = {
  checkedAt: '来源核对时间：',
  description: '核对当前拜访时间后，确认创建自己的日程。',
  descriptionLabel: '日程说明',
  intro:
    '关联保留创建时的拜访信息。拜访后续变更不会自动调整此日程，请复核并在我的日程中修改或取消。',
  loading: '正在核对日程和拜访来源…',
  review: '复核拜访来源',
  reviewing: '正在复核当前拜访来源…',
  // Unless the visit is overdue, its start is fixed and the user chooses the end alone; the second
  // line gives the zone for that.
  source: (visit, zone) =>
    isOverdueSource(visit)
      ? [`计划时间：${faceDateTime(visit.dueAt)}，已过期；请选择现在以后的时间（${zone}）。`]
      : [`开始：${faceDateTime(visit.dueAt)}`, `结束时间使用 ${zone}`],
  sync: '确认同步时间',
  title: '拜访日程关联',
};

/** Planned return visits: their events start when they do. */
export function visitSchedule(
  visitId: null | string,
  user: { tenantId: string; userId: string },
): ScheduleKind<PlannedVisit, VisitEventDraft> {
  return {
    create: createOfficeEventFromVisitApi,
    describe,
    draft(visit, { description, endAt, location, startAt: chosen, title: typed }) {
      const title = typed.trim();
      // Only an overdue visit takes its start from the form. Otherwise the chosen start is ignored
      // and the planned time goes through unchanged.
      const startAt = isOverdueSource(visit)
        ? new Date(catchUpStart(chosen)).toISOString()
        : visit.dueAt;
      const end = readLocalDateTime(endAt);
      const fits = isEventText({ description, location, title });
      // Has to come before the `toISOString` of the end below, which throws a RangeError of its
      // own for an invalid time.
      if (!fits || !isEventSpan(Date.parse(startAt), end)) {
        throw new Error('请填写有效标题和结束时间，日程最长31天。');
      }
      return {
        description,
        endAt: new Date(end).toISOString(),
        location,
        sourceVersion: visit.version,
        startAt,
        title,
        visitId: asked(),
      };
    },
    // Async, so that a throw from `asked` arrives as a rejection.
    findEvent: async () => getOfficeEventByVisitApi(asked(), CRM_TAKEOVER_CONFIG),
    firstTitle: () => eventTitleFor('客户拜访', 'CUSTOMER_VISIT_DUE', asked()),
    async readLink(event) {
      const link = await getOfficeEventVisitLinkApi(event.id);
      // Both ends of the link must fit: this event and this visit.
      if (link.eventId !== event.id || link.visitId !== visitId) throw new Error(UNFINISHED);
      return link.sourceCheckedAt;
    },
    async readSource() {
      const source = await getVisitCalendarSourceApi(asked());
      // Id, owner and tenant are compared before the time is used, so a visit of somebody else is
      // never offered for scheduling.
      const own =
        source.id === visitId &&
        source.ownerUserId === user.userId &&
        source.tenantId === user.tenantId;
      if (!own) throw new Error(UNFINISHED);
      return planned(source.plannedAt, source.version);
    },
    async review(before) {
      const review = await getVisitSourceReviewApi(before.id);
      const event = await getOfficeEventApi(before.id);
      const { sourceState: state } = review;
      // The review names the revision it was made for. If it says 3 and the event read after it is
      // at 4, the two do not belong together and everything must be read again.
      const consistent =
        review.eventId === event.id &&
        review.visitId === visitId &&
        review.policy === 'MANUAL_SNAPSHOT' &&
        review.expectedRevision === event.revision &&
        STATES.includes(state);
      if (!consistent) throw new Error(CHANGED);
      // Without `source` there is nothing to sync: so it is for an unavailable visit and for an
      // event that is no longer scheduled.
      const follows = state !== 'UNAVAILABLE' && event.status === 'SCHEDULED';
      return {
        event,
        notice: noticeOf(review),
        ...(follows && { source: planned(review.currentPlannedAt, review.currentSourceVersion) }),
        state,
      };
    },
    showsStart: false,
    // Creating needs the visitId in the draft; a sync is addressed by the event's id, so it is
    // taken out here.
    sync: (eventId, { visitId: _, ...draft }) => syncOfficeEventFromVisitApi(eventId, draft),
    texts,
  };

  function asked(): string {
    if (!visitId) throw new Error(UNFINISHED);
    return visitId;
  }
}

function planned(dueAt: string | undefined, version: string | undefined): PlannedVisit {
  // Time and version may be missing in a review, so both are tested before use. Date.parse gives
  // NaN for text it cannot read, which would otherwise travel on as a date.
  if (!dueAt || Number.isNaN(Date.parse(dueAt)) || !version || !isSourceVersion(version)) {
    throw new Error(UNFINISHED);
  }
  return { dueAt, dueDate: null, version };
}

function noticeOf({ calendarChanged, sourceState }: VisitSourceReview): string {
  if (sourceState === 'UNAVAILABLE') {
    return '拜访已失效或无访问权限，禁止同步；可在我的日程中修改或取消预约。';
  }
  const change = sourceState === 'AVAILABLE_CHANGED' ? '已变化' : '未变化';
  // Says something apart from `change`: the visit may be unchanged while the event was moved, and
  // then both sentences appear.
  const moved = calendarChanged ? '日程开始时间已被单独调整。' : '';
  return `拜访来源${change}。${moved}请确认下方时间后同步；改时后受邀人需要重新确认。`;
}

function describe(error: unknown): string {
  // A conflict and a missing visit have their own texts; errors without such a status give their
  // local message first, then the general one.
  const status = definiteFailureStatus(error);
  if (status === 409) return composeFailureText('', salesFailureReason(error), CHANGED);
  if (status === 404) return '拜访不可用或已无访问权限，无法创建日程。';
  return localErrorMessage(error) ?? describeWriteFailure(error, UNFINISHED);
}
