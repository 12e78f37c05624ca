/*
 * Turns a to-do snapshot, approvals and the day's schedule into at most four rows, the most urgent
 * first. Each to-do type is first reduced to a view of what is overdue, what comes next and
 * whether that is certain. The row builders then return a row or nothing, and `buildFirstRows`
 * filters, sorts and cuts the result. A snapshot may hold only part of the to-dos, so
 * `sampledTodoTypes` names the types worth reading separately, and `samples` takes those answers.
 * Where certainty is still missing, the titles say so.
 */
import { todoCount } from '@/api/sales/todo-rules';
import type { SalesTodo, SalesTodoSnapshot, SalesTodoType } from '@/api/sales/todo-rules';
import type { ApprovalTask } from '@/api/workflow/approvals';
import type { DataScope } from '@/framework/types';
import { daysBetween } from '@/shared/date-range';
import type { PageLocation } from '@/shared/reminder-items';
import { formatShanghaiTime, shanghaiDayOf } from '@/shared/shanghai-time';

/** One thing to do first, with the way to it. */
export interface OverviewRow {
  /**
   * A row with 0 is dropped, and among rows of equal priority the larger count goes first.
   */
  count: number;
  description: string;
  key: string;
  /** 1 comes first. */
  priority: number;
  /**
   * The empty type means to-dos of more than one type.
   */
  target: { kind: 'approvals' | 'schedule' } | { kind: 'todo'; type: '' | SalesTodoType };
  title: string;
  tone: 'danger' | 'info' | 'neutral' | 'warning';
}

/** The earliest to-dos of one type, read by themselves. */
export interface TodoSample {
  items: readonly SalesTodo[];
  total: number;
}

/** The user's calendar today. */
export interface ScheduleSummary {
  next?: { inProgress: boolean; startAt: string; title: string };
  total: number;
}

export interface FirstRowsInput {
  /** None while they are unknown, or not the user's to see. */
  approvals?: readonly ApprovalTask[];
  canAssign: { customer: boolean; lead: boolean };
  samples?: ReadonlyMap<SalesTodoType, TodoSample>;
  /**
   * Milliseconds, measured against the times of approvals, whereas `today` is a day compared as
   * text with due days. Both have to describe the same moment.
   */
  now: number;
  schedule?: ScheduleSummary;
  snapshot: SalesTodoSnapshot;
  today: string;
  userId: string;
}

interface TodoView {
  count: number;
  /** Whether `overdue` holds all of them. */
  known: boolean;
  /**
   * The earliest one read that is due today or later.
   */
  next?: SalesTodo;
  overdue: SalesTodo[];
  type: SalesTodoType;
}

const DAY_MS = 24 * 60 * 60 * 1000;
const MOST_ROWS = 4;
const CONTACT_TODO_TYPES = ['CONTACT_LEAD', 'CONTACT_CUSTOMER', 'CONTACT_OPPORTUNITY'] as const;
const SAMPLED_TODO_TYPES = [...CONTACT_TODO_TYPES, 'CONTRACT_EXPIRING'] as const;

const DUE_TODAY_TITLES = {
  CONTACT_LEAD: (count: number) => `${count} 条线索今天需跟进`,
  CONTACT_CUSTOMER: (count: number) => `${count} 个客户今天需联系`,
  CONTACT_OPPORTUNITY: (count: number) => `${count} 个商机今天需跟进`,
};

/** The types of which a snapshot that was cut off may not tell how many are overdue. */
export function sampledTodoTypes({ data }: SalesTodoSnapshot): SalesTodoType[] {
  // With every item at hand, the snapshot itself tells what is overdue.
  if (data.items.length >= data.total) return [];
  return SAMPLED_TODO_TYPES.filter((type) => todoCount(data.counts, type) > 0);
}

/**
 * An empty type and the scope SELF are left out of the query.
 */
export function workbenchTodoLocation(type: '' | SalesTodoType, scope: DataScope): PageLocation {
  return {
    path: '/sales/workbench',
    query: { horizonDays: '0', ...(type && { type }), ...(scope !== 'SELF' && { scope }) },
  };
}

export function buildFirstRows(input: FirstRowsInput): OverviewRow[] {
  // Built once for two uses: together for the overdue row, and by index for the rows of today, so
  // both must follow the order of CONTACT_TODO_TYPES.
  const contacts = CONTACT_TODO_TYPES.map((type) => viewOf(type, input));
  const rows = [
    overdueContacts(contacts, input.today),
    expiredContracts(viewOf('CONTRACT_EXPIRING', input)),
    approvalsRow(input),
    ...CONTACT_TODO_TYPES.map((type, index) => dueToday(type, contacts[index])),
    ...waitingRows(input),
    scheduleRow(input.schedule),
  ];
  // Empty rows have to go before the cut, or they would take up places among the four.
  return rows
    .filter((row) => row !== undefined)
    .filter(({ count }) => count > 0)
    .sort((one, other) => one.priority - other.priority || other.count - one.count)
    .slice(0, MOST_ROWS);
}

/**
 * Items come from the sample if there is one, otherwise from the snapshot. The count is the
 * snapshot's in either case.
 */
function viewOf(type: SalesTodoType, { samples, snapshot, today }: FirstRowsInput): TodoView {
  const source = samples?.get(type) ?? snapshot.data;
  const count = todoCount(snapshot.data.counts, type);
  const sorted = byDay(source.items);
  const own = sorted.filter((todo) => todo.type === type);
  const complete = source.items.length >= source.total;
  // With the earliest items read first, a page whose last item is due today or later has passed
  // everything overdue, even if it was cut off. For today 12-18, one lead of three due 12-16
  // leaves `known` false; had the page gone on to an item due 12-18, it would be true. An
  // incomplete page without items is not known either.
  return {
    count,
    known: count === 0 || complete || (sorted.at(-1)?.dueDay ?? '') >= today,
    next: own.find(({ dueDay }) => dueDay >= today),
    overdue: own.filter(({ dueDay }) => dueDay < today),
    type,
  };
}

function overdueContacts(views: readonly TodoView[], today: string): OverviewRow | undefined {
  const overdue = byDay(views.flatMap((view) => view.overdue));
  const [earliest] = overdue;
  // No overdue contact was read, which may only mean that the page ended too early.
  if (!earliest) return unknownContacts(views);
  const all = views.every(({ known }) => known);
  const days = daysBetween(earliest.dueDay, today) ?? 0;
  // The target is narrowed to a type only if all overdue contacts share it; otherwise it stays
  // open to every type.
  const same = overdue.every(({ type }) => type === earliest.type);
  return {
    count: overdue.length,
    description: `最早逾期 ${days} 天 · ${earliest.label}`,
    key: 'overdue-follow-ups',
    priority: 1,
    target: { kind: 'todo', type: same ? earliest.type : '' },
    title: `${all ? '' : '至少 '}${overdue.length} 条跟进已逾期`,
    tone: 'danger',
  };
}

/** The page of to-dos ended before it reached any of these. */
function unknownContacts(views: readonly TodoView[]): OverviewRow | undefined {
  const unread = views.filter(({ count, known, next }) => !known && !next && count > 0);
  const [first] = unread;
  if (!first) return undefined;
  // How many of these are overdue cannot be told, so the full counts are added up and the title
  // covers both today and overdue.
  const count = unread.reduce((sum, view) => sum + view.count, 0);
  return {
    count,
    description: '待办较多，点开查看最早的事项',
    key: 'follow-ups-unknown',
    priority: 1,
    target: { kind: 'todo', type: unread.length === 1 ? first.type : '' },
    title: `${count} 条跟进今天或已逾期`,
    tone: 'danger',
  };
}

/**
 * Works from the contracts actually read: if none of them is overdue there is no row, even when
 * the count is above 0. Cutting five characters turns 2026-12-01 into 12-01.
 */
function expiredContracts({ known, overdue }: TodoView): OverviewRow | undefined {
  const [first] = overdue;
  if (!first) return undefined;
  return {
    count: overdue.length,
    description: `最早 ${first.dueDay.slice(5)} 到期 · ${first.label}`,
    key: 'expired-contracts',
    priority: 1,
    target: { kind: 'todo', type: 'CONTRACT_EXPIRING' },
    title: `${known ? '' : '至少 '}${overdue.length} 份合同已到期`,
    tone: 'danger',
  };
}

/** Whole days since they were handed in, as their own list counts them. */
function approvalsRow({
  approvals = [],
  now,
  today,
  userId,
}: FirstRowsInput): OverviewRow | undefined {
  // An empty user id matches nothing, not even a task whose approver is empty too.
  const own = approvals.filter(
    ({ approverUserId, status }) => userId && status === 'PENDING' && approverUserId === userId,
  );
  if (own.length === 0) return undefined;
  // The time of submission goes before that of creation, and times without a Shanghai day are left
  // out before sorting.
  const [earliest = ''] = own
    .map(({ createdAt, submittedAt }) => submittedAt ?? createdAt)
    .filter((at) => shanghaiDayOf(at))
    .sort();
  // Whole 24-hour spans, not calendar days: 41 hours give 1, and 17 hours give 0.
  const waited = Math.floor((now - Date.parse(earliest)) / DAY_MS);
  // Used only below one whole day, when an earlier calendar day can only be yesterday.
  const latest = shanghaiDayOf(earliest) < today ? '最早一笔昨天提交' : '最早一笔今天提交';
  return {
    count: own.length,
    description: waited > 0 ? `最早一笔已等待 ${waited} 天` : latest,
    key: 'approvals',
    priority: 2,
    target: { kind: 'approvals' },
    title: `${own.length} 个审批等您处理`,
    tone: 'warning',
  };
}

/**
 * What is not overdue counts as due today, so 3 with 2 overdue leaves 1. Unless every overdue one
 * is known, that remainder would be too high, and no row is built.
 */
function dueToday(
  type: (typeof CONTACT_TODO_TYPES)[number],
  view: TodoView | undefined,
): OverviewRow | undefined {
  if (!view?.known) return undefined;
  const count = view.count - view.overdue.length;
  return {
    count,
    description: view.next ? `下一条：${view.next.label}` : '今天需要联系',
    key: `today-${type}`,
    priority: 3,
    target: { kind: 'todo', type },
    title: DUE_TODAY_TITLES[type](count),
    tone: 'info',
  };
}

/** What waits for an owner. */
function waitingRows({ canAssign, snapshot }: FirstRowsInput): OverviewRow[] {
  const { data, poolRiskDays } = snapshot;
  // Someone who may not assign gets a count of 0, and `buildFirstRows` then drops the row. The
  // pool row below asks for no such right.
  const leads = canAssign.lead ? todoCount(data.counts, 'ASSIGN_LEAD') : 0;
  const customers = canAssign.customer ? todoCount(data.counts, 'ASSIGN_CUSTOMER') : 0;
  const pooled = todoCount(data.counts, 'POOL_RISK');
  // `as const` keeps the tone a literal, which the row type requires after spreading.
  const unassigned = { description: '尚未指定负责人', priority: 4, tone: 'neutral' } as const;
  return [
    {
      ...unassigned,
      count: leads,
      key: 'assign-leads',
      target: { kind: 'todo', type: 'ASSIGN_LEAD' },
      title: `${leads} 条线索待分配`,
    },
    {
      ...unassigned,
      count: customers,
      key: 'assign-customers',
      target: { kind: 'todo', type: 'ASSIGN_CUSTOMER' },
      title: `${customers} 个客户待分配`,
    },
    {
      count: pooled,
      description: '领取或分配后不再提示',
      key: 'pool-risk',
      priority: 5,
      target: { kind: 'todo', type: 'POOL_RISK' },
      title: `${pooled} 个客户在公海超过 ${poolRiskDays} 天`,
      tone: 'neutral',
    },
  ];
}

/**
 * No schedule means it is unknown and gives no row. A known one with a total of 0 is dropped later
 * by its count.
 */
function scheduleRow(schedule: ScheduleSummary | undefined): OverviewRow | undefined {
  if (!schedule) return undefined;
  return {
    count: schedule.total,
    description: scheduleLine(schedule.next),
    key: 'schedule-today',
    priority: 7,
    target: { kind: 'schedule' },
    title: `今天有 ${schedule.total} 个日程`,
    tone: 'neutral',
  };
}

function scheduleLine(next: ScheduleSummary['next']): string {
  if (!next) return '今天的日程都已开始';
  const title = next.title.trim() || '未命名日程';
  if (next.inProgress) return `进行中：${title}`;
  // An empty time is filtered out so that no double space remains.
  return ['下一个', formatShanghaiTime(next.startAt), title].filter(Boolean).join(' ');
}

/**
 * Sorts a copy, as sort() works in place and the lists belong to the caller. Days compare as text,
 * and to-dos of the same day keep their order.
 */
function byDay(todos: readonly SalesTodo[]): SalesTodo[] {
  return [...todos].sort((one, other) =>
    one.dueDay < other.dueDay ? -1 : Number(one.dueDay > other.dueDay),
  );
}
