/*
 * Keeps the wording and the request code of each lead command in one table and builds the
 * confirmation dialog from it. `isLeadCommand` narrows an arbitrary key to a command, after which
 * `leadConfirmation` can look it up without a missing case.
 */
import type { LeadJudgement, LeadManagementAction, LeadRecord } from '@/api/sales/leads';
import {
  actionConfirmFacts,
  DELETE_RETENTION_TEXT,
  NOT_RECOVERABLE_TEXT,
} from '@/components/mobile/command';
import { retentionPolicyText } from '@/records/deleted-record';

/** What the lead's own page does itself. */
export type LeadCommand = 'delete' | 'disable' | 'disqualify' | 'enable' | 'qualify' | 'restore';

interface CommandWords {
  confirm: string;
  consequence: string;
  danger?: boolean;
  done: string;
  /**
   * Left out where the confirmation has nothing to say about recovery; only deleting and
   * disqualifying set it.
   */
  recoverable?: string;
  request: LeadJudgement['action'] | LeadManagementAction;
  title: string;
}

/**
 * The `Record` type demands an entry for each command, so extending `LeadCommand` fails to compile
 * until its words are added. The freeze is shallow and covers the table, not the entries.
 */
export const LEAD_COMMANDS: Readonly<Record<LeadCommand, CommandWords>> = Object.freeze({
  delete: {
    confirm: '删除',
    consequence: '线索不再出现在列表中；客户、消息与历史不删除',
    danger: true,
    done: '已删除 1 条线索',
    recoverable: DELETE_RETENTION_TEXT,
    request: 'DELETE',
    title: '删除这条线索？',
  },
  disable: {
    confirm: '停用',
    consequence: '停用后不能维护或写跟进，可以再次启用',
    done: '已停用线索',
    request: 'DISABLE',
    title: '停用这条线索？',
  },
  disqualify: {
    confirm: '淘汰',
    consequence: '线索状态变为“已淘汰”，之后不能重开或修改',
    danger: true,
    done: '已淘汰线索',
    recoverable: NOT_RECOVERABLE_TEXT,
    request: 'DISQUALIFY',
    title: '淘汰这条线索？',
  },
  enable: {
    confirm: '启用',
    consequence: '启用后可以继续维护与写跟进',
    done: '已启用线索',
    request: 'ENABLE',
    title: '启用这条线索？',
  },
  /** Done at once, without a question. */
  qualify: {
    confirm: '确认有效线索',
    consequence: '',
    done: '已确认有效',
    request: 'QUALIFY',
    title: '确认有效线索？',
  },
  restore: {
    confirm: '恢复',
    consequence: '线索重新出现在列表与统计中，负责人与历史保持不变',
    done: '已恢复 1 条线索',
    request: 'RESTORE',
    title: '恢复这条线索？',
  },
});

/**
 * Own keys only, so an inherited name such as `toString` is not taken for a command.
 */
export const isLeadCommand = (key: string): key is LeadCommand => Object.hasOwn(LEAD_COMMANDS, key);

/** What is asked before a command is done. */
export function leadConfirmation(command: LeadCommand, record: LeadRecord | undefined) {
  // The parts used by the dialog itself are taken out; the rest goes on to `actionConfirmFacts`
  // together with the subject.
  const { confirm, danger, title, ...words } = LEAD_COMMANDS[command];
  const subject = record?.lead.name ?? '';
  // Worked out for each command but shown only for a restore, where the remaining period matters.
  const retention = { label: '保留期', value: retentionPolicyText(record?.control.retainUntil) };
  return {
    confirmLabel: confirm,
    facts: [
      ...actionConfirmFacts({ ...words, subject }),
      ...(command === 'restore' ? [retention] : []),
    ],
    title,
    tone: danger ? ('danger' as const) : ('normal' as const),
  };
}
