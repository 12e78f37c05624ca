/*
 * Holds the wording, routes and permission codes for office documents, and the rules that work on
 * them. The tables are typed by the unions of the document API, so a new kind, status or action
 * does not compile until it has its text. Two of them also serve the functions: the period labels
 * decide which report types are valid, and the action labels name audit entries.
 */
import type {
  ContentDraft,
  ContentRecord,
  ContentRecordAction,
  ContentRecordKind,
  ContentRecordStatus,
} from './office-content';

type Texts<Key extends string> = Readonly<Record<Key, string>>;

export const CONTENT_KIND_LABELS: Texts<ContentRecordKind> = Object.freeze({
  ANNOUNCEMENT: '公告与通知',
  LOG: '工作日志',
  REPORT: '员工日报、周报和月报',
});

export const CONTENT_KIND_DESCRIPTIONS: Texts<ContentRecordKind> = Object.freeze({
  ANNOUNCEMENT:
    '向指定员工发布正式公告，查看阅读状态并按需要撤回。个人任务提醒和业务待办保留各自入口。',
  LOG: '记录工作过程、进展与问题，发布给指定同事阅读和交流。系统请求与异常日志由用户中心统一管理。',
  REPORT:
    '按日、周或月汇报成果、问题及下一步计划，提交给收件人批阅。可引用工作日志和有权跟进记录；批阅不替代合同、回款或发票审批。',
});

/** In the order in which they can be asked for */
export const CONTENT_STATUS_LABELS: Texts<ContentRecordStatus> = Object.freeze({
  DRAFT: '草稿',
  PUBLISHED: '已发布',
  SUBMITTED: '待批阅',
  REVIEWED: '已批阅',
  WITHDRAWN: '已撤回',
  DELETED: '已删除',
});

/**
 * `Object.entries` keeps the order in which the keys are written, so reordering the labels
 * reorders the options.
 */
export const CONTENT_STATUS_OPTIONS = Object.entries(CONTENT_STATUS_LABELS).map(
  ([value, label]) => ({ label, value }),
);

export const CONTENT_SCOPE_OPTIONS = [
  { label: '全部有权记录', value: 'ALL' },
  { label: '我编写的', value: 'MINE' },
  { label: '我收到的', value: 'RECEIVED' },
] as const;

export const CONTENT_PERIOD_LABELS: Texts<ContentDraft['periodType']> = Object.freeze({
  DAILY: '日报',
  WEEKLY: '周报',
  MONTHLY: '月报',
});

/**
 * Keys must stay lower-case, because `contentAuditActionLabel` lower-cases a code before looking
 * it up here.
 */
export const CONTENT_ACTION_LABELS: Texts<ContentRecordAction> = Object.freeze({
  comment: '发表评论',
  delete: '删除草稿',
  'delete-comment': '删除评论',
  like: '点赞',
  publish: '发布',
  read: '确认已读',
  reopen: '重新编辑',
  restore: '恢复',
  review: '批阅',
  submit: '提交报告',
  unlike: '取消点赞',
  withdraw: '撤回',
});

export const CONTENT_ROUTE_PATHS: Texts<ContentRecordKind> = Object.freeze({
  ANNOUNCEMENT: '/office/announcements',
  LOG: '/office/logs',
  REPORT: '/office/reports',
});

/** The buttons that allow writing, each on the page of its kind */
export const CONTENT_WRITE_CODES: Texts<ContentRecordKind> = Object.freeze({
  ANNOUNCEMENT: 'CRM_ANNOUNCEMENT_PUBLISH',
  LOG: 'CRM_WORKLOG_WRITE',
  REPORT: 'CRM_REPORT_WRITE',
});

export const MOST_REFERENCES = 50;

/**
 * Statuses in which a recipient who has not read the document is offered `read`.
 */
const openStatuses: readonly ContentRecordStatus[] = ['PUBLISHED', 'REVIEWED', 'SUBMITTED'];

/** What keeps a draft from being saved; empty when nothing does. */
export function validateContentDraft(kind: ContentRecordKind, draft: ContentDraft): string {
  const { businessDate, content, nextPlan, periodType, recipients, title } = draft;
  const name = title.trim();
  // The checks run in a fixed order and the first fault wins: with title and content both blank,
  // only the title is reported.
  if (!name || name.length > 200) return '标题必填且不超过200字。';
  if (!content.trim() || content.length > 10_000) return '正文必填且不超过10000字。';
  if (nextPlan.length > 4000) return '下一步计划不超过4000字。';
  if (!/^\d{4}-\d{2}-\d{2}$/.test(businessDate)) return '业务日期必填。';
  // A missing type becomes an empty string, which is no key of the table; other kinds skip this
  // check.
  if (kind === 'REPORT' && !Object.hasOwn(CONTENT_PERIOD_LABELS, periodType ?? '')) {
    return '请选择报告类型。';
  }
  // A set drops repeats: `1, 2, 1` leaves two of three, so the list is refused.
  return new Set(recipients).size < recipients.length ? '接收人不能重复。' : '';
}

/** What the user is offered to do with a document, the usual first. */
export function allowedContentActions(
  record: ContentRecord,
  userId: string,
  { canReview, canWrite }: { canReview: boolean; canWrite: boolean },
): ContentRecordAction[] {
  const { kind, ownerUserId, recipients, status } = record;
  const unread = recipients.some((recipient) => recipient.userId === userId && !recipient.readAt);
  // The order here is the order of the result. `read` depends on neither right, so a recipient
  // without any can still confirm.
  const offers: [ContentRecordAction, boolean][] = [
    [kind === 'REPORT' ? 'submit' : 'publish', canWrite && record.canEdit],
    ['delete', canWrite && record.canEdit],
    ['withdraw', canWrite && record.canWithdraw],
    ['restore', canWrite && status === 'DELETED' && record.canRestore],
    ['reopen', canWrite && status === 'WITHDRAWN' && ownerUserId === userId],
    ['read', unread && openStatuses.includes(status)],
    ['review', canReview && record.canReview],
  ];
  return offers.flatMap(([action, offered]) => (offered ? action : []));
}

/** What was done, in words; a code that is not known is never shown. */
export function contentAuditActionLabel(action: string): string {
  const code = action.trim().toLowerCase();
  const labels: Readonly<Record<string, string>> = {
    ...CONTENT_ACTION_LABELS,
    create: '创建草稿',
    edit: '编辑草稿',
  };
  // Own keys only, so a code such as `constructor` does not find an inherited member.
  if (Object.hasOwn(labels, code)) return labels[code] ?? '';
  const rest = action.replaceAll(/\p{Script=Han}/gu, '');
  // Text that is unchanged has no Chinese characters, the empty one included, and gets the general
  // label. So does a mixture: `归档v2` leaves `v2`. Purely Chinese text, with or without
  // punctuation, is shown as it came.
  return rest === action || /[\p{L}\p{N}]/u.test(rest) ? '其他操作' : action;
}
