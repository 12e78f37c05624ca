/*
 * Supplies the wording for office content: status entries, notices about deletion, notes shown
 * ahead of an action, and messages for failed reads and writes. Both failure texts first ask
 * whether the error has a definite status. If so, refusalOf may name the reason and a general
 * sentence stands in otherwise; if not, a read gets the common read failure and a write is called
 * unconfirmed.
 */
import { failingWith } from '@/api/failures/failure-text';
import type {
  ContentRecord,
  ContentRecordAction,
  ContentRecordKind,
} from '@/api/office/office-content';
import { CONTENT_STATUS_LABELS } from '@/api/office/office-content-rules';
import { describeRecordReadFailure } from '@/api/failures/record-failure';
import { definiteFailureStatus, describeWriteFailure } from '@/api/failures/write-outcome';
import {
  deletedRecordNotice,
  retainedUntilText,
  retentionPolicyText,
} from '@/records/deleted-record';
import { codeEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { formatUserName } from '@/shared/display-format';

const CONTENT_STATUS_TONES: Readonly<Record<string, SemanticTone>> = {
  DELETED: 'neutral',
  DRAFT: 'neutral',
  PUBLISHED: 'success',
  REVIEWED: 'success',
  SUBMITTED: 'warning',
  WITHDRAWN: 'neutral',
};

const DELETED_SUBJECTS: Readonly<Record<ContentRecordKind, string>> = {
  ANNOUNCEMENT: '公告',
  LOG: '工作日志',
  REPORT: '报告',
};

const PUBLISHING_TEXT = '提交后冻结正文和接收范围，接收员工可读取。请核对日期、内容及接收人。';

/**
 * Anything but a string counts as an empty code, and blanks around a code are dropped: ' DRAFT '
 * is looked up as DRAFT.
 */
export function contentStatusEntry(status: unknown): CrmEnumEntry {
  const code = typeof status === 'string' ? status.trim() : '';
  return codeEntry(code, CONTENT_STATUS_LABELS, CONTENT_STATUS_TONES);
}

/** Until when a deleted draft can be brought back */
export function contentRetentionLine(record: ContentRecord): string {
  if (record.status !== 'DELETED') return '';
  return retainedUntilText(record.retainUntil, record.restoreExpired);
}

export function contentDeletedNotice(record: ContentRecord): string {
  const { deletedAt, deletedBy, kind, ownerName, ownerUserId, restoreExpired } = record;
  // Of others only the id is known, and an id names nobody.
  const names = { [ownerUserId]: ownerName };
  return deletedRecordNotice({
    actorName: formatUserName(deletedBy, names, { emptyText: '', unavailableText: '' }),
    deletedAt,
    expired: restoreExpired,
    retainUntil: record.retainUntil,
    subject: DELETED_SUBJECTS[kind],
  });
}

/** What an action will do, told before it is confirmed */
export function contentActionNote(action: ContentRecordAction, record: ContentRecord): string {
  // Publishing and submitting share one note; an action without a case gets an empty text.
  switch (action) {
    case 'delete': {
      return '删除仅作用于本人的草稿，保留审计。删除后可在保留期内恢复（保留期由系统管理员设置）。';
    }
    case 'publish':
    case 'submit': {
      return PUBLISHING_TEXT;
    }
    case 'restore': {
      // A report is said to be submitted again, a log or an announcement to be published again.
      const next = record.kind === 'REPORT' ? '继续编辑后重新提交' : '继续编辑或重新发布';
      return `恢复后回到草稿，仅作者可见，可${next}。${retentionPolicyText(record.retainUntil)}`;
    }
    default: {
      return '';
    }
  }
}

export function describeContentRead(error: unknown): string {
  return definiteFailureStatus(error) === undefined
    ? describeRecordReadFailure(error)
    : describeWriteFailure(error, refusalOf(error) ?? '读取未完成，请稍后重试。');
}

/**
 * Without a definite status the write may have taken effect, so the text asks to refresh and
 * compare instead of trying again.
 */
export function describeContentWrite(error: unknown): string {
  return definiteFailureStatus(error) === undefined
    ? failingWith('操作结果未确认，请刷新核对服务、权限与最新状态；不会自动重发。')(error)
    : describeWriteFailure(error, refusalOf(error) ?? '操作未完成，请核对内容后重试。');
}

/**
 * 403 and 404 share one text, which does not tell a forbidden record from a missing one. For any
 * other status undefined lets the caller's own sentence through.
 */
function refusalOf(error: unknown): string | undefined {
  const status = definiteFailureStatus(error);
  if (status === 409) return '记录或报告期间已变化，请刷新后重新核对。';
  return status === 403 || status === 404 ? '当前菜单、人员或记录范围不允许此操作。' : undefined;
}
