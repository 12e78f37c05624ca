/*
 * Creates follow-ups and moves them to the recycle area or back. The caller's work object runs
 * each write and yields undefined when it did not succeed; what happens then depends on whether
 * the service definitely refused or the outcome stays open. After an open outcome of a creation,
 * an attempt with a communication as its source is kept in the form for an identical resend, while
 * one without a source sets work.blocked, since a second try could create a duplicate.
 */
import { createCommunicationFollowUpApi } from '@/api/channels/communications';
import {
  createFollowUpApi,
  listFollowUpsApi,
  pageFollowUpSubjectsApi,
  setFollowUpDeletedApi,
} from '@/api/sales/follow-up-operations';
import type {
  FollowUpLifecycleEntry,
  FollowUpRecord,
  FollowUpSubject,
} from '@/api/sales/follow-up-operations';
import { takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { ask } from '@/components/desktop/confirm';
import { KnownReason, TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';

import type { FollowUpAttempt, useFollowUpForm } from './follow-up-form';
import type { useFollowUpTimeline } from './use-follow-up-timeline';

/** Follow-ups are written once, and go to the recycle area and back. */
export function useFollowUpWrites(options: {
  author: () => string;
  form: ReturnType<typeof useFollowUpForm>;
  onSaved: () => void;
  /** The communication that it is written from was changed elsewhere. */
  onSourceChanged: (communicationId: string) => void;
  /** Nobody can read that any more. */
  onSourceGone: () => void;
  /** The user agreed to delete or restore one. */
  onToggle: () => void;
  subject: () => FollowUpSubject | undefined;
  timeline: ReturnType<typeof useFollowUpTimeline>;
  work: PageWork;
  writable: () => boolean;
}) {
  const { form, timeline, work } = options;

  return { findWritten, save, toggleDeleted };

  /**
   * After an open outcome nothing more is written until somebody has looked. A follow-up from a
   * communication is known by it, and can be sent again.
   */
  async function save(): Promise<FollowUpRecord | undefined> {
    const subject = options.subject();
    const author = options.author();
    if (!subject || !options.writable() || !author) return undefined;
    // A kept attempt goes out again as it was, instead of being drafted anew from the form.
    const attempt = form.attempt.value ?? {
      followUp: form.draft(subject, author),
      source: form.source.value,
    };
    // The status of a definite refusal; if it is still undefined after a failure, the outcome is
    // taken as open.
    let refused: number | undefined;
    const saved = await work.write(
      () =>
        send(attempt).catch(async (error: unknown) => {
          takeOver(error);
          refused = definiteFailureStatus(error);
          // A 403 alone does not say whether the user lacks a right or the record was closed, so
          // one more query looks whether it can still be written to.
          if (refused === 403 && (await isClosed(subject)))
            throw new KnownReason(REQUEST_FAILURE_TEXTS.noLongerEditable);
          throw error;
        }),
      async () => {
        form.reset();
        options.onSaved();
        await timeline.load();
        // Also beside a failure to read it again.
        work.success.value = '跟进记录已建立。';
      },
    );
    if (saved) return saved.answer;
    const open = refused === undefined;
    // A definite refusal clears an older attempt too, so the next save drafts a fresh one.
    form.attempt.value = open && attempt.source ? attempt : undefined;
    if (form.attempt.value) advise('提交未获确认，请核对并重试原提交，不会重复建立。');
    else if (open) {
      work.blocked.value = true;
      advise('提交未获确认，请先刷新动态核对，再决定重新建立。');
    } else if (attempt.source && refused === 404) {
      options.onSourceGone();
      advise('沟通资料已不可用；您填写的内容可单独保存。');
    } else if (attempt.source && refused === 409) {
      options.onSourceChanged(attempt.source.id);
      advise('已重新读取沟通资料，请核对后再保存。');
    }
    return undefined;
  }

  /** Ended, or somebody else's, since it was chosen: no administrator could grant anything. */
  async function isClosed({ subjectId, subjectType }: FollowUpSubject): Promise<boolean> {
    const query = { canWrite: true, subjectId, subjectType };
    // A failed query gives undefined, which counts as not closed, and the first error then stands.
    const open = await pageFollowUpSubjectsApi(query).catch(() => undefined);
    return open?.total === 0;
  }

  /** Whether the follow-up that is being written is among those of its record. */
  async function findWritten(): ReturnType<Reread> {
    const subject = options.subject();
    const author = options.author();
    if (!subject || !author || !form.dirty.value) return undefined;
    const { content, occurredAt } = form.draft(subject, author);
    // Times are compared as instants, so 10:00+08:00 equals 02:00Z; the content has to match
    // exactly.
    const written = (await listFollowUpsApi(subject)).some(
      (record) =>
        record.content === content &&
        record.ownerUserId === author &&
        Date.parse(record.occurredAt) === Date.parse(occurredAt),
    );
    return written ? TOOK_EFFECT : undefined;
  }

  function send({ followUp, source }: FollowUpAttempt): Promise<FollowUpRecord> {
    return source
      ? createCommunicationFollowUpApi(source.id, source.revision, followUp)
      : createFollowUpApi(followUp);
  }

  /** True when it was done. */
  async function toggleDeleted(entry: FollowUpLifecycleEntry | undefined): Promise<boolean> {
    if (!entry) return false;
    const { canDelete, canRestore, deleted, record } = entry;
    const revision = record.lifecycleRevision;
    const held = work.busy.value || work.blocked.value;
    // The revision is sent along with the write, so an entry without one cannot be toggled. The
    // right that counts depends on the present state: canRestore for a deleted follow-up,
    // canDelete otherwise.
    if (held || revision === undefined || !(deleted ? canRestore : canDelete)) return false;
    // Taken before the question is asked: while the dialog is open the user may move to another
    // record or other work may start, so both are checked again afterwards.
    const isCurrent = work.isCurrent();
    const agreed = deleted
      ? await ask('恢复这条跟进记录？', '将保留原发生时间，恢复后可重新核对分析。', {
          centered: true,
        })
      : await ask(
          '将这条跟进记录移入回收区？',
          '普通动态和附件入口将隐藏此记录；在仍有读取权限时，可由本次删除人恢复。',
          { centered: true, danger: true },
        );
    if (!agreed || !isCurrent() || work.busy.value) return false;
    options.onToggle();
    const saved = await work.write(
      () => setFollowUpDeletedApi(record.id, revision, !deleted),
      () => work.settle(deleted ? '跟进记录已恢复。' : '跟进记录已移入回收区。'),
    );
    // This failure is treated as not sent, so the known states remain usable. After others the
    // entries are dropped, since their revision may be out of date.
    const unsent = work.failure.value === REQUEST_FAILURE_TEXTS.networkUnreachable;
    if (!saved && work.failure.value && !unsent) {
      timeline.forgetLifecycle();
      advise('请先刷新动态核对当前状态，不要重复提交。');
    }
    return saved !== undefined;
  }

  function advise(advice: string) {
    // Adds to the failure text that work already holds, so it has to be called after the write has
    // ended.
    work.report(`${work.failure.value} ${advice}`);
  }
}
