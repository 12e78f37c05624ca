/*
 * Carries one action on a document from its choice to the stored result. A row or the open
 * document supplies the record, the user may add words, and submit sends both with the version
 * that was seen. The answer then goes back into the drawer if that is open, and the page settles.
 * What is offered and how success is recognised is handed to the shared record action, which holds
 * the record, the wanted action and the typed reason used here.
 */
import { computed, ref } from 'vue';

import {
  getContentRecordApi,
  restoreContentRecordApi,
  runContentRecordActionApi,
} from '@/api/office/office-content';
import type {
  ContentRecord,
  ContentRecordAction,
  ContentRecordStatus,
} from '@/api/office/office-content';
import { askToDrop } from '@/components/desktop/confirm';
import { isRetentionExpired, RETENTION_EXPIRED_TITLE } from '@/records/deleted-record';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';

import { stateOf } from './content-form';
import type { ContentDrawer } from './use-content-drawer';

/** What is asked for with the actions that need words */
export const COMMENT_LABELS: Readonly<Partial<Record<ContentRecordAction, string>>> = {
  comment: '评论内容',
  review: '批阅意见',
  withdraw: '撤回原因',
};

/**
 * The statuses that prove an action took effect. A submitted report may have been reviewed by the
 * time it is read again, so both statuses count for submit.
 */
const REACHED: Readonly<Partial<Record<ContentRecordAction, readonly ContentRecordStatus[]>>> = {
  delete: ['DELETED'],
  publish: ['PUBLISHED'],
  reopen: ['DRAFT'],
  restore: ['DRAFT'],
  submit: ['REVIEWED', 'SUBMITTED'],
  withdraw: ['WITHDRAWN'],
};

const DROP_TEXT = '放弃尚未保存的内容？';

/** One action on one document, from its row or from the open document, which stays below. */
export function useContentAction(options: {
  drawer: ContentDrawer;
  offered: (record: ContentRecord) => ContentRecordAction[];
  /** Reads the list again; true once it stands. */
  reload: () => Promise<boolean>;
  selfId: () => string;
  work: PageWork;
}) {
  const { drawer, offered, reload, selfId, work } = options;
  const commentId = ref('');
  const action = useRecordAction<ContentRecord, ContentRecordAction>({
    drawer,
    idOf: ({ id }) => id,
    isDone,
    offered: (record) => talkedAbout(record).map((key) => ({ key })),
    read: getContentRecordApi,
    versionOf: stateOf,
    work,
  });
  const { action: wanted, reason, record } = action;
  // Blanks alone are not worth a question before closing.
  const dirty = computed(() => reason.value.trim() !== '');

  return { ...action, clear, close, dirty, startHere, submit };

  function clear() {
    action.clear();
    commentId.value = '';
  }

  // The question waits for the user, and the record may change meanwhile; the action is closed
  // only if it is still about the record it was asked for.
  async function close(): Promise<void> {
    const open = record.value;
    if (work.saving.value || (dirty.value && !(await askToDrop(DROP_TEXT)))) return;
    if (record.value === open) action.close();
  }

  /** On the open document */
  function startHere(next: ContentRecordAction, comment = ''): void {
    // Needs an open document and a page that is neither busy nor blocked; otherwise the call does
    // nothing.
    if (!drawer.record.value || work.busy.value || work.blocked.value) return;
    action.hold(drawer.record.value, next);
    commentId.value = comment;
  }

  // Takes the record and action once at the start, so that the whole run speaks of the same pair
  // even if the refs change during the waiting.
  async function submit(): Promise<void> {
    const [document, key] = [record.value, wanted.value];
    if (!document || !key) return;
    const { id, version: expectedVersion } = document;
    // The comment's id goes along only when a comment is to be deleted; spreading false adds no
    // property.
    const given = {
      comment: reason.value.trim(),
      ...(key === 'delete-comment' && { commentId: commentId.value }),
      expectedVersion,
    };
    // Restoring has a call of its own without words. Its expired retention becomes an empty answer
    // instead of an error, which the check after the write tells apart from a write that gave no
    // result.
    const saved = await work.write(() =>
      key === 'restore'
        ? restoreContentRecordApi(id, expectedVersion).catch(unlessExpired)
        : runContentRecordActionApi(id, key, given),
    );
    if (!saved) return;
    if (!saved.answer) return tellExpired();
    // With the drawer open, the stored record replaces the one shown there, and the typed words go
    // first. Without it, the page's work is reset before it settles.
    if (drawer.open.value) {
      clear();
      drawer.hold(saved.answer, false);
    } else work.reset();
    await work.settle(key === 'restore' ? '已恢复，记录回到草稿，可继续编辑。' : '操作已保存。');
  }

  /** The list shows by itself that the draft is lost. */
  async function tellExpired(): Promise<void> {
    work.reset();
    if (await reload()) work.report(RETENTION_EXPIRED_TITLE);
  }

  function talkedAbout(record: ContentRecord): ContentRecordAction[] {
    // Liking is a switch: a liked document offers unlike, another one like. These come after the
    // other actions, and only where the record allows talk.
    const talk = ['comment', 'delete-comment', record.liked ? 'unlike' : 'like'] as const;
    return record.canInteract ? [...offered(record), ...talk] : offered(record);
  }

  // Compares the document as it is now with the one before the action. A document that can't be
  // found proves nothing, so the answer is false, even for delete.
  function isDone(
    key: ContentRecordAction,
    now: ContentRecord | undefined,
    before: ContentRecord,
  ): boolean {
    if (!now) return false;
    const own = now.recipients.find(({ userId }) => userId === selfId());
    // The same words may have been said earlier; only a comment whose id is new counts as the one
    // just sent.
    const saidBefore = (id: string) => before.comments.some((comment) => comment.id === id);
    switch (key) {
      case 'comment': {
        const said = reason.value.trim();
        return now.comments.some(({ content, id }) => content === said && !saidBefore(id));
      }
      case 'delete-comment': {
        // Also true when no comments are left at all.
        return now.comments.every(({ id }) => id !== commentId.value);
      }
      case 'like':
      case 'unlike': {
        return now.liked === (key === 'like');
      }
      case 'read': {
        return Boolean(own?.readAt);
      }
      case 'review': {
        return own?.reviewComment === reason.value.trim();
      }
      default: {
        return REACHED[key]?.includes(now.status) ?? false;
      }
    }
  }
}

/** Told in words of its own */
function unlessExpired(error: unknown): undefined {
  // Falls through to undefined for an expired retention; every other error goes on to the caller.
  if (!isRetentionExpired(error)) throw error;
}
