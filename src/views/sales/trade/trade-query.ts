import type { BusinessRecordKind, TradeRecordFilters } from '@/api/sales/trade-records';
import { PRODUCT_AVAILABILITY_LABELS, tradeStatusOptions } from '@/api/sales/trade-rules';
import type { TradeOption } from '@/api/sales/trade-rules';
import { plainRecordId } from '@/api/path-segment';

/** The inputs of the query, and the order in which their conditions are told. */
export const emptyTradeQuery = () => ({
  availability: '',
  customerId: '',
  issueStatus: '',
  keyword: '',
  status: '',
});

export type TradeQuery = ReturnType<typeof emptyTradeQuery>;
export type TradeCondition = keyof TradeQuery;

export const ISSUE_STATUS_OPTIONS: readonly TradeOption[] = [
  { label: '未开票', value: 'NOT_ISSUED' },
  { label: '已开票', value: 'ISSUED' },
];

export const AVAILABILITY_OPTIONS: readonly TradeOption[] = Object.entries(
  PRODUCT_AVAILABILITY_LABELS,
).map(([value, label]) => ({ label, value }));

const CONDITION_LABELS: Readonly<Record<TradeCondition, string>> = {
  availability: '可用性',
  customerId: '客户',
  issueStatus: '开票状态',
  keyword: '关键词',
  status: '状态',
};

/** The inputs are shared by all kinds: one that this kind does not offer counts for nothing. */
export function offeredQuery(kind: BusinessRecordKind, query: TradeQuery): TradeQuery {
  const among = (options: readonly TradeOption[], wanted: string) =>
    options.some(({ value }) => value === wanted) ? wanted : '';
  return {
    availability: kind === 'products' ? among(AVAILABILITY_OPTIONS, query.availability) : '',
    customerId: kind === 'products' ? '' : query.customerId,
    issueStatus: kind === 'invoices' ? among(ISSUE_STATUS_OPTIONS, query.issueStatus) : '',
    keyword: query.keyword.trim(),
    status: among(tradeStatusOptions(kind), query.status),
  };
}

/** "状态：草稿" and so on, for every condition that is applied. */
export function conditionTexts(
  kind: BusinessRecordKind,
  query: TradeQuery,
  customers: readonly { id: string; name: string }[],
): { key: TradeCondition; text: string }[] {
  const labelled = (options: readonly TradeOption[], wanted: string) =>
    options.find(({ value }) => value === wanted)?.label ?? wanted;
  const values: TradeQuery = {
    ...query,
    availability: labelled(AVAILABILITY_OPTIONS, query.availability),
    customerId: customers.find(({ id }) => id === query.customerId)?.name ?? '名称暂不可用',
    issueStatus: labelled(ISSUE_STATUS_OPTIONS, query.issueStatus),
    status: labelled(tradeStatusOptions(kind), query.status),
  };
  return (Object.keys(CONDITION_LABELS) as TradeCondition[])
    .filter((key) => query[key])
    .map((key) => ({ key, text: `${CONDITION_LABELS[key]}：${values[key]}` }));
}

/** Keys of an address that narrow the list to the records of a link. */
export const TRADE_LINK_KEYS = ['entityId', 'customerId', 'contractId', 'paymentPlanId'] as const;

type TradeLink = Partial<Record<(typeof TRADE_LINK_KEYS)[number], string>>;

export function tradeLinkOf(query: Readonly<Record<string, unknown>>): TradeLink {
  return Object.fromEntries(
    TRADE_LINK_KEYS.flatMap((key) => {
      const value = query[key];
      const id = typeof value === 'string' ? plainRecordId(value) : undefined;
      return id ? [[key, id]] : [];
    }),
  );
}

/** Tells apart what a page shows: among contracts, both links to one narrow the list alike. */
export function shownRecords(kind: BusinessRecordKind, link: TradeLink): string {
  const { contractId, customerId, entityId, paymentPlanId } = link;
  const ids = kind === 'contracts' ? [entityId ?? contractId] : [entityId, contractId];
  return JSON.stringify([kind, customerId, paymentPlanId, ...ids]);
}

/** What the list asks for: the applied conditions within what a link has narrowed it to. */
export function askedFilters(
  kind: BusinessRecordKind,
  query: TradeQuery,
  { contractId, customerId, entityId }: TradeLink,
): TradeRecordFilters {
  const contracts = kind === 'contracts';
  return {
    ...query,
    contractId: contracts ? undefined : contractId,
    customerId: query.customerId || customerId,
    id: entityId ?? (contracts ? contractId : undefined),
  };
}
