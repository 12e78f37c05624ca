/*
 * Decides what the list says about an attachment, which buttons its row gets and whether a chosen
 * file may be uploaded. The functions keep no state and read no clock: the caller passes in the
 * file, the user's rights and the present time. The texts for a deleted file build on its
 * retention, while the buttons compare the purge date themselves.
 */
import type { RecordFile, RecordFileState } from '@/api/record-files';
import type { RowAction } from '@/components/desktop/table/row-menu';
import { RECORD_FILE_MAX_BYTES } from '@/shared/attachment-rules';

import { retainedUntilText } from '../deleted-record';

export type RecordFileAction = 'DELETE' | 'DOWNLOAD' | 'PURGE' | 'RESTORE' | 'UPLOAD';

export const RECORD_FILE_ACTION_TITLES: Readonly<Record<RecordFileAction, string>> = {
  DELETE: '删除附件',
  DOWNLOAD: '下载附件',
  PURGE: '到期物理清理',
  RESTORE: '恢复附件',
  UPLOAD: '上传附件',
};

const STATE_LABELS: Readonly<Record<RecordFileState, string>> = {
  ACTIVE: '可用',
  DELETED: '已删除/保留中',
  PURGED: '已物理清理',
  PURGING: '清理待核对',
};

/** Texts longer than this are no basis for an analysis. */
const ANALYSIS_MAX_BYTES = 12_000;

export function retentionTextOf({ purgeAfter, restorable, state }: RecordFile): string {
  return state === 'DELETED' ? retainedUntilText(purgeAfter, !restorable) : '';
}

export function recordFileStateText(file: RecordFile): string {
  const retention = retentionTextOf(file);
  // A deleted file without a purge date has no retention text and falls back to the plain label.
  const state = retention ? `已删除 · ${retention}` : STATE_LABELS[file.state];
  return file.sensitive ? `${state}（敏感）` : state;
}

/** What can be done with a file, in the order of its buttons. */
export function recordFileActions(
  file: RecordFile,
  section: {
    /** Nothing can be begun now. */
    locked: boolean;
    mayWrite: boolean;
    /**
     * Milliseconds, as `Date.parse` gives them.
     */
    now: number;
    readsSensitive: boolean;
    selectsForAnalysis: boolean;
  },
): (RowAction & { key: 'ANALYSIS' | Exclude<RecordFileAction, 'UPLOAD'> })[] {
  const { locked, mayWrite } = section;
  const active = file.state === 'ACTIVE';
  // A file whose purge has begun keeps the purge button.
  const deleted = file.state === 'DELETED' || file.state === 'PURGING';
  const unreadable = file.sensitive && !section.readsSensitive;
  const isText = /\.(?:txt|csv)$/i.test(file.filename);
  // The comparison is negated on purpose of the missing date: `Date.parse('')` is NaN, `NaN <=
  // now` is false, and the file counts as retained, so it cannot be purged. Written as `> now`,
  // the same file would be open to purging. A date equal to `now` has expired.
  const retained = !(Date.parse(file.purgeAfter ?? '') <= section.now);
  const unreadableHint = unreadable ? '敏感附件需要敏感查看权限' : undefined;
  // What the state, the kind or a right rules out is left out of the row; what a lock, the size,
  // sensitivity or the retention forbids stays visible but disabled.
  return [
    ...(active
      ? [
          {
            disabled: locked || unreadable,
            hint: unreadableHint,
            key: 'DOWNLOAD' as const,
            label: '下载',
          },
        ]
      : []),
    ...(active && isText && section.selectsForAnalysis
      ? [
          {
            disabled: locked || unreadable || file.size > ANALYSIS_MAX_BYTES,
            hint: unreadableHint,
            key: 'ANALYSIS' as const,
            label: '选作分析依据',
          },
        ]
      : []),
    ...(active && mayWrite
      ? [{ danger: true, disabled: locked, key: 'DELETE' as const, label: '删除' }]
      : []),
    ...(file.restorable && mayWrite
      ? [{ disabled: locked, key: 'RESTORE' as const, label: '恢复' }]
      : []),
    ...(deleted && mayWrite
      ? [{ danger: true, disabled: locked || retained, key: 'PURGE' as const, label: '清理' }]
      : []),
  ];
}

/** Why a file cannot be uploaded, or an empty text. */
export function uploadRefusal({ name, size }: Pick<File, 'name' | 'size'>): string {
  // Only the end of the name counts, in either case, so '资料.pdf.zip' is refused.
  if (!/\.(?:pdf|txt|csv|png|jpe?g|docx|xlsx)$/i.test(name)) {
    return '附件支持 PDF、TXT、CSV、PNG/JPEG、DOCX/XLSX；JSON 字段资料请在自定义业务资料区载入。';
  }
  return size === 0 || size > RECORD_FILE_MAX_BYTES ? '附件必须为 1 字节至 10 MiB。' : '';
}
