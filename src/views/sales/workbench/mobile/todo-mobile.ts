/*
 * Works out what the phone's to-do cards show and offer from the to-do, the user's mark on it and
 * the user's rights. Time, reference day and rights come in as arguments, and the lists passed in
 * are not changed. groupTodosByType picks the cards of each kind, while badge, tag and actions are
 * derived card by card. The primary action asks the action list and the follow-up route first, so
 * handling and following up are offered only where they lead somewhere.
 */
import { isTodoMarkActive } from '@/api/sales/todo-mark-rules';
import type { TodoMarkAction, TodoMarkReceipt } from '@/api/sales/todo-mark-rules';
import { SALES_TODO_TYPE_LABELS, todoCount } from '@/api/sales/todo-rules';
import type { SalesTodo, SalesTodoCounts, SalesTodoType } from '@/api/sales/todo-rules';
import type { CardTag } from '@/components/mobile/card';
import type { ActionSheetItem } from '@/components/mobile/sheet';
import type { DataScope } from '@/framework/types';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';
import { daysBetween } from '@/shared/date-range';
import type { EmptyStateKind } from '@/shared/empty-state';
import { asUuid } from '@/shared/random';
import type { PageLocation } from '@/shared/reminder-items';
import { shanghaiDayOf } from '@/shared/shanghai-time';

import { TODO_MARK_LABELS } from '../todo-mark-texts';
import { TODO_SCOPE_LABELS } from '../todo-scopes';
import { TODO_TYPE_KEYS } from './todo-filters';
import type { TodoFilters } from './todo-filters';

/** What the user may do with the to-dos on their cards. */
export interface TodoCapabilities {
  assignCustomer: boolean;
  assignLead: boolean;
  claim: boolean;
  followUp: boolean;
  /**
   * Decided for each to-do, while the other rights hold for all of them alike.
   */
  viewable: (todo: SalesTodo) => boolean;
}

export interface TodoGroup {
  /**
   * Comes from the counts and not from items, so it can be larger than the number of cards.
   */
  count: number;
  items: SalesTodo[];
  label: string;
  /** There are more than the cards shown. */
  more: boolean;
  type: SalesTodoType;
}

export type TodoPrimaryAction = 'assign' | 'follow-up' | 'handle';

export const TODO_PRIMARY_ACTION_LABELS: Readonly<Record<TodoPrimaryAction, string>> =
  Object.freeze({ assign: '分配', 'follow-up': '跟进', handle: '处理' });

/**
 * The Record type demands a text for each kind: a kind added to SalesTodoType does not compile
 * until it has one here.
 */
export const TODO_EMPTY_TEXTS: Readonly<
  Record<SalesTodoType, { description: string; title: string }>
> = Object.freeze({
  CONTACT_LEAD: {
    description: '超过约定时间未联系的线索会出现在这里。',
    title: '没有需要联系的线索',
  },
  CONTACT_CUSTOMER: {
    description: '超过约定时间未联系的客户会出现在这里。',
    title: '没有需要联系的客户',
  },
  CONTACT_OPPORTUNITY: {
    description: '超过约定时间未联系的商机会出现在这里。',
    title: '没有需要联系的商机',
  },
  ASSIGN_LEAD: {
    description: '尚未指定负责人的线索会出现在这里。',
    title: '没有需要分配的线索',
  },
  ASSIGN_CUSTOMER: {
    description: '尚未指定负责人的客户会出现在这里。',
    title: '没有需要分配的客户',
  },
  POOL_RISK: {
    description: '在公海停留超过所选天数、尚无人领取的客户会出现在这里。',
    title: '没有在公海滞留过久的客户',
  },
  CONTRACT_APPROVAL: {
    description: '提交审批的合同会出现在这里。',
    title: '没有等您审批的合同',
  },
  PAYMENT_APPROVAL: {
    description: '提交审批的回款登记会出现在这里。',
    title: '没有等您审批的回款',
  },
  INVOICE_APPROVAL: {
    description: '提交审批的开票登记会出现在这里。',
    title: '没有等您审批的开票登记',
  },
  CONTRACT_EXPIRING: {
    description: '观察期内到期的已通过合同会出现在这里。',
    title: '近期没有到期的合同',
  },
});

const cardsOfGroup = 2;

const entityNouns: Readonly<Record<string, string>> = {
  CONTRACT: '合同',
  CUSTOMER: '客户',
  INVOICE: '开票登记',
  LEAD: '线索',
  OPPORTUNITY: '商机',
  PAYMENT: '回款',
};

/** How long it waits already, or how far its deadline is. */
export function todoDueBadge(todo: SalesTodo, referenceDay: string): CrmEnumEntry | undefined {
  // Positive when the due day is still to come: seen from 18 December, the 21st gives 3 and the
  // 16th gives -2. null means that there is no day to count, and then no badge is shown.
  const ahead = daysBetween(referenceDay, todo.dueDay);
  if (ahead === null) return undefined;
  // The days gone by, at least 0: -2 becomes 2, while a day ahead becomes 0 and reads as today in
  // the cases below.
  const waited = Math.max(0, -ahead);
  switch (todo.type) {
    case 'CONTRACT_APPROVAL':
    case 'INVOICE_APPROVAL':
    case 'PAYMENT_APPROVAL': {
      return badge(waited ? `等待 ${waited} 天` : '今天提交', 'warning');
    }
    case 'POOL_RISK': {
      return badge(`在公海 ${waited} 天`, 'neutral');
    }
    case 'ASSIGN_CUSTOMER':
    case 'ASSIGN_LEAD': {
      return badge(waited ? `待分配 ${waited} 天` : '今天新增', 'neutral');
    }
    // The contact kinds and expiring contracts, where days ahead matter as much as days gone by.
    default: {
      if (ahead === 0) return badge('今天', 'warning');
      if (ahead > 0) return badge(`${ahead} 天后`, 'neutral');
      // ahead is negative from here on, so waited is at least 1.
      const late = todo.type === 'CONTRACT_EXPIRING' ? '已到期' : '逾期';
      return badge(`${late} ${waited} 天`, 'danger');
    }
  }
}

export function todoMarkTag(
  todo: SalesTodo,
  mark: null | TodoMarkReceipt | undefined,
  now: number,
): CardTag | undefined {
  // A reset mark gives no tag, like no mark at all. It has to be ruled out before the check for
  // activity, or it could be shown as lapsed.
  if (!mark || mark.action === 'RESET') return undefined;
  // Expired, or set on facts that have changed since: the user still sees that there was a mark.
  if (!isTodoMarkActive(todo, mark, now)) return { label: '原标记已失效', tone: 'neutral' };
  // Drops the year from the Shanghai day: 2026-12-24T16:30Z is 2026-12-25 there and becomes 12-25.
  const until = shanghaiDayOf(mark.expiresAt).slice(5);
  const what = mark.action === 'SNOOZE' ? '本人暂缓' : '本人标记误报';
  return { label: `${what}至 ${until}`, tone: 'info' };
}

export function todoEntityNoun({ entityType }: SalesTodo): string {
  // hasOwn keeps inherited names such as "constructor" from being taken for an entry; an unlisted
  // type becomes "记录".
  return (Object.hasOwn(entityNouns, entityType) && entityNouns[entityType]) || '记录';
}

/**
 * The type is part of the key, so to-dos of different kinds on the same record stay apart.
 */
export function todoItemKey({ entityId, entityType, type }: SalesTodo): string {
  return `${type}:${entityType}:${entityId}`;
}

export function todoMarkActionItems(
  todo: SalesTodo,
  mark: null | TodoMarkReceipt | undefined,
  now: number,
  labels = { falsePositive: TODO_MARK_LABELS.FALSE_POSITIVE, snooze: TODO_MARK_LABELS.SNOOZE },
): ActionSheetItem[] {
  // A mark holds for one version of the facts. Without a version there is nothing to tie it to, so
  // not even resetting is offered.
  if (!todo.factVersion) return [];
  const items = [
    { key: 'mark-snooze', label: labels.snooze },
    { key: 'mark-false-positive', label: labels.falsePositive },
    ...(isTodoMarkActive(todo, mark, now)
      ? [{ key: 'mark-reset', label: TODO_MARK_LABELS.RESET }]
      : []),
  ];
  return items.map((item) => ({ ...item, group: 'personal' }));
}

/** What "处理" offers. */
export function todoActionItems(
  todo: SalesTodo,
  capabilities: TodoCapabilities,
  mark: null | TodoMarkReceipt | undefined,
  now: number,
): ActionSheetItem[] {
  const items: ActionSheetItem[] = [];
  // Pushed first, so claiming heads the list; viewing follows and the personal marks come last.
  if (todo.type === 'POOL_RISK' && capabilities.claim) {
    items.push({ group: 'business', hint: '成为负责人', key: 'claim', label: '领取' });
  }
  // Kinds other than these two give undefined and get no entry for viewing. The cast allows the
  // lookup with any kind.
  const view = { CONTRACT_EXPIRING: '查看合同', POOL_RISK: '查看客户' }[todo.type as string];
  if (view && capabilities.viewable(todo))
    items.push({ group: 'related', key: 'view', label: view });
  const labels = { falsePositive: TODO_MARK_LABELS.FALSE_POSITIVE, snooze: '暂缓提醒' };
  return [...items, ...todoMarkActionItems(todo, mark, now, labels)];
}

/**
 * The one button on a card, or undefined for none. The approval kinds fall through to the default
 * and have none, whatever the rights.
 */
export function todoPrimaryActionKind(
  todo: SalesTodo,
  capabilities: TodoCapabilities,
): TodoPrimaryAction | undefined {
  switch (todo.type) {
    case 'ASSIGN_CUSTOMER': {
      return capabilities.assignCustomer ? 'assign' : undefined;
    }
    case 'ASSIGN_LEAD': {
      return capabilities.assignLead ? 'assign' : undefined;
    }
    case 'CONTACT_CUSTOMER':
    case 'CONTACT_LEAD':
    case 'CONTACT_OPPORTUNITY': {
      // The right alone is not enough: without a route the button would lead nowhere.
      return capabilities.followUp && todoFollowUpRoute(todo) ? 'follow-up' : undefined;
    }
    case 'CONTRACT_EXPIRING':
    case 'POOL_RISK': {
      // Only whether the list is empty matters. The mark and the time decide just on the reset
      // entry, which comes with two others, so null and 0 are enough here. Any to-do with a fact
      // version can thus be handled, even without rights.
      return todoActionItems(todo, capabilities, null, 0).length > 0 ? 'handle' : undefined;
    }
    default: {
      return undefined;
    }
  }
}

export function todoFollowUpRoute({ entityId, entityType }: SalesTodo): PageLocation | undefined {
  if (!['CUSTOMER', 'LEAD', 'OPPORTUNITY'].includes(entityType) || !asUuid(entityId)) {
    return undefined;
  }
  return { path: '/sales/follow-ups', query: { subjectId: entityId, subjectType: entityType } };
}

export function todoClaimRoute({ entityId }: SalesTodo): PageLocation {
  return { path: '/sales/customer-operations', query: { customerId: entityId } };
}

/** Each kind with its earliest to-dos, and the names of those that have none. */
export function groupTodosByType(
  items: readonly SalesTodo[],
  counts: Readonly<Partial<SalesTodoCounts>>,
): { empty: string[]; groups: TodoGroup[] } {
  const empty: string[] = [];
  const groups: TodoGroup[] = [];
  for (const type of TODO_TYPE_KEYS) {
    const label = SALES_TODO_TYPE_LABELS[type];
    // The count decides whether a kind is empty, not the items at hand. With a count of 5 and no
    // items, the group has no cards but says that there are more.
    const count = todoCount(counts, type);
    if (count <= 0) {
      empty.push(label);
      continue;
    }
    // filter returns a new array, so sorting leaves the caller's items as they were. Days written
    // as YYYY-MM-DD sort correctly as text, equal days keep their order, and an empty day comes
    // first.
    const first = items
      .filter((todo) => todo.type === type)
      .sort((one, other) => (one.dueDay < other.dueDay ? -1 : Number(one.dueDay > other.dueDay)))
      .slice(0, cardsOfGroup);
    // With three leads counted and two shown, more is true; with two counted and both shown, it is
    // false.
    groups.push({ count, items: first, label, more: count > first.length, type });
  }
  return { empty, groups };
}

export function todoSummaryLine(summary: {
  asOf: string;
  loaded?: number;
  scope: DataScope;
  total: number;
  type?: TodoFilters['type'];
}): string {
  const { asOf, loaded, scope, total, type } = summary;
  // Parts that do not apply come out as undefined, false or an empty string and are filtered out
  // before joining, so no separator is left over. The number shown needs both a type and loaded.
  return [
    type && SALES_TODO_TYPE_LABELS[type],
    `共 ${total} 项`,
    type && loaded !== undefined && `已显示 ${loaded} 项`,
    TODO_SCOPE_LABELS[scope],
    asOf && `截至 ${asOf}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Others may have to-dos where the user has none. */
export function todoEmptyKind(
  { scope }: Pick<TodoFilters, 'scope'>,
  tiers: readonly DataScope[],
): Extract<EmptyStateKind, 'no-data' | 'out-of-scope'> {
  // Only the SELF scope is told to look wider. A user already looking at DEPT gets no-data, even
  // if TENANT is open to them.
  const wider = tiers.includes('DEPT') || tiers.includes('TENANT');
  return scope === 'SELF' && wider ? 'out-of-scope' : 'no-data';
}

export function todoEmptyDescription(
  filters: Pick<TodoFilters, 'scope'>,
  tiers: readonly DataScope[],
  administrator: boolean,
): string {
  if (todoEmptyKind(filters, tiers) === 'no-data') {
    return '逾期跟进、待分配、待审批与合同到期等事项会出现在这里。';
  }
  // From here on the scope is SELF and a wider tier exists, so without TENANT it must be DEPT.
  // Each text below names only scopes that the user can switch to.
  if (!tiers.includes('TENANT')) {
    return '本人负责的记录较少。切换到“本部门”可查看本部门（含下级部门）成员负责的销售待办。';
  }
  if (administrator) {
    return '您是租户管理员，本人负责的记录较少。切换到“本租户”可查看全部销售待办。';
  }
  return tiers.includes('DEPT')
    ? '本人负责的记录较少。切换到“本部门”或“本租户”可查看更多销售待办。'
    : '本人负责的记录较少。切换到“本租户”可查看本租户的销售待办。';
}

/**
 * days plays no part in a reset; the other two actions name it in their text.
 */
export function todoMarkSavedText(action: TodoMarkAction, days: number): string {
  if (action === 'RESET') return '已恢复提醒';
  return action === 'SNOOZE' ? `已暂缓，${days} 天后恢复提醒` : `已标记误报，${days} 天内不再提醒`;
}

/**
 * The label serves as the description too, since the badge has nothing more to say.
 */
function badge(label: string, semantic: SemanticTone): CrmEnumEntry {
  return { description: label, known: true, label, semantic };
}
