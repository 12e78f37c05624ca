import { computed, nextTick, reactive, ref, shallowRef } from 'vue';

import {
  buildOfficeEventPayload,
  describeCalendarFailure,
  emptyEventForm,
  EVENT_CANCELLED_TEXT,
} from '@/api/office/calendar-ui';
import type { EventFormModel } from '@/api/office/calendar-ui';
import {
  cancelOfficeEventApi,
  createOfficeEventApi,
  getOfficeEventApi,
  getSharedEventParticipationApi,
  updateOfficeEventApi,
} from '@/api/office/events';
import type { OfficeEvent, OfficeEventFields } from '@/api/office/events';
import { definiteFailureStatus } from '@/api/write-outcome';
import { createFocusReturn } from '@/components/desktop/focus-return';
import { forgetRequestKey, sendOnce } from '@/framework/request-keys';
import { keepTyped } from '@/records/keep-typed';
import type { PageWork } from '@/records/use-page-work';
import { toLocalDateTimeInput } from '@/shared/date-time-input';

import { findWritten } from './find-written';

export type EventPanel = ReturnType<typeof useEventPanel>;

interface EventWrite {
  operation: string;
  payload: object;
  send: (key: { requestId: string }) => Promise<OfficeEvent>;
}

/** The open event below the calendar: a new one, one's own, or one that a colleague shares. */
export function useEventPanel(options: {
  canWrite: () => boolean;
  /** The day of a new event. */
  newDay: () => string;
  selfId: () => string;
  work: PageWork;
}) {
  const { canWrite, newDay, selfId, work } = options;
  const open = ref(false);
  const event = shallowRef<OfficeEvent>();
  const form = reactive(emptyEventForm());
  /** The form as it was before anybody typed. */
  const base = shallowRef(emptyEventForm());
  const cancelReason = ref('');
  /** What a newer version of the event has brought into the form. */
  const notice = ref('');
  const opener = createFocusReturn();
  /** What was sent last, if its answer got lost */
  let unanswered: OfficeEventFields | undefined;

  const own = computed(() => event.value?.ownerUserId === selfId());
  const editable = computed(
    () => canWrite() && (!event.value || (event.value.status === 'SCHEDULED' && own.value)),
  );
  const changed = computed(() =>
    (Object.keys(form) as (keyof EventFormModel)[]).some((key) => form[key] !== base.value[key]),
  );
  const dirty = computed(
    () => open.value && editable.value && (changed.value || cancelReason.value.trim() !== ''),
  );
  const fault = computed(() => {
    try {
      if (open.value && editable.value) buildOfficeEventPayload(form, event.value);
      return '';
    } catch (error) {
      return describeCalendarFailure(error);
    }
  });

  return {
    cancel,
    cancelReason,
    canEdit,
    clear,
    close,
    create,
    dirty,
    editable,
    event,
    fault,
    form,
    leave,
    notice,
    open,
    own,
    save,
    show,
    startNew,
  };

  function canEdit({ ownerUserId, status }: OfficeEvent): boolean {
    return canWrite() && status === 'SCHEDULED' && ownerUserId === selfId();
  }

  function clear() {
    open.value = false;
    event.value = undefined;
    cancelReason.value = '';
    notice.value = '';
    unanswered = undefined;
    fill(emptyEventForm());
  }

  function fill(next: EventFormModel) {
    base.value = next;
    Object.assign(form, next);
  }

  function close(): Promise<void> {
    return work.guarded(() => {
      work.report('');
      return leave();
    });
  }

  /** The focus goes back to where the event was opened. */
  async function leave(): Promise<void> {
    work.reset();
    await nextTick();
    opener.restore();
  }

  function create(): Promise<void> {
    return work.guarded(startNew);
  }

  /** Nothing that was typed is in the way any more. */
  async function startNew(): Promise<void> {
    opener.remember();
    work.reset();
    work.report('');
    if (!(await work.panelsReady())) return;
    const day = newDay();
    fill({ ...emptyEventForm(), endAt: `${day}T10:00`, startAt: `${day}T09:00` });
    open.value = true;
  }

  /** Also reads the open one again. */
  function show({ id, ownerUserId }: OfficeEvent): Promise<void> {
    return work.guarded(async () => {
      if (!open.value) opener.remember();
      work.reset();
      await work.read(async (isCurrent) => {
        const [found, panelsReady] = await Promise.all([read(id, ownerUserId), work.panelsReady()]);
        if (!isCurrent() || !panelsReady) return;
        event.value = found;
        fill(formOf(found));
        open.value = true;
      });
    });
  }

  async function read(id: string, ownerUserId: string): Promise<OfficeEvent> {
    if (ownerUserId === selfId()) return getOfficeEventApi(id);
    return (await getSharedEventParticipationApi(id)).event;
  }

  /** The saved event, when it was saved. */
  function save(): Promise<OfficeEvent | undefined> {
    return write(async (isCurrent) => {
      await takeUpUnanswered(buildOfficeEventPayload(form, event.value), isCurrent);
      const before = event.value;
      const fields = buildOfficeEventPayload(form, before);
      unanswered = fields;
      if (!before) {
        return {
          operation: 'create',
          payload: fields,
          send: (key) => createOfficeEventApi({ ...fields, ...key }),
        };
      }
      const payload = { ...fields, expectedRevision: before.revision };
      return {
        operation: `edit:${before.id}`,
        payload,
        send: (key) => updateOfficeEventApi(before.id, { ...payload, ...key }),
      };
    });
  }

  /** The event, when it was cancelled. */
  async function cancel(): Promise<OfficeEvent | undefined> {
    const before = event.value;
    if (!before) return undefined;
    return write(() => {
      const reason = cancelReason.value.trim();
      if (!reason || reason.length > 1000) throw new Error('请填写 1–1000 字取消原因');
      const payload = { expectedRevision: before.revision, reason };
      return {
        operation: `cancel:${before.id}`,
        payload,
        send: async (key) => {
          await cancelOfficeEventApi(before.id, { ...payload, ...key });
          return before;
        },
      };
    });
  }

  /** The same content goes out under the same request id until it has succeeded. */
  async function write(
    prepare: (isCurrent: () => boolean) => EventWrite | Promise<EventWrite>,
  ): Promise<OfficeEvent | undefined> {
    if (!editable.value) return undefined;
    notice.value = '';
    let refused: number | undefined;
    const saved = await work.write(async (isCurrent) => {
      const scope = keyScope();
      const { operation, payload, send } = await prepare(isCurrent);
      try {
        return await sendOnce({ isCurrent, operation, payload, scope }, (requestId) =>
          send({ requestId }),
        );
      } catch (error) {
        refused = definiteFailureStatus(error);
        if (refused) unanswered = undefined;
        throw error;
      }
    });
    if (saved?.answer) return saved.answer;
    if (refused === 409) await takeUpChanges();
    return undefined;
  }

  function keyScope(): string {
    const [tenantId, userId] = work.identity.value.split(':');
    if (!tenantId || !userId) throw new Error('登录身份不完整，请重新登录');
    return `corvane-crm.calendar:${tenantId}:${userId}`;
  }

  /** Other content than that of a save without an answer changes the event which that one left. */
  async function takeUpUnanswered(
    fields: OfficeEventFields,
    isCurrent: () => boolean,
  ): Promise<void> {
    if (!unanswered || JSON.stringify(fields) === JSON.stringify(unanswered)) return;
    const written = await findWritten(unanswered, event.value);
    if (!written || !isCurrent()) return;
    if (!event.value) forgetRequestKey(keyScope(), 'create');
    base.value = formOf(written);
    event.value = written;
  }

  /** After a conflict: the newer event lies below what was typed, which can be saved again. */
  async function takeUpChanges(): Promise<void> {
    const before = event.value;
    const fresh = before && (await getOfficeEventApi(before.id).catch(() => undefined));
    if (!fresh || event.value !== before || fresh.revision === before.revision) return;
    const latest = formOf(fresh);
    const contested = keepTyped({
      base: base.value,
      form,
      labels: {
        description: '说明',
        endAt: '结束',
        location: '地点',
        startAt: '开始',
        title: '标题',
      },
      latest,
    });
    base.value = latest;
    event.value = fresh;
    notice.value = editable.value
      ? `已载入最新日程，您填写的内容仍在，请核对后再保存。${contested}`
      : EVENT_CANCELLED_TEXT;
  }
}

function formOf(event: OfficeEvent): EventFormModel {
  return {
    description: event.description ?? '',
    endAt: toLocalDateTimeInput(event.endAt),
    location: event.location ?? '',
    startAt: toLocalDateTimeInput(event.startAt),
    title: event.title,
  };
}
