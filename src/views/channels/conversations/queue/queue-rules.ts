import type {
  ChannelOperationRow,
  ChannelOperationsPage,
  ChannelOperationsQuery,
  OperationsView,
} from '@/api/channels/channel-operations';
import { toneEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry } from '@/shared/crm-enum';

export const QUEUE_VIEWS: readonly {
  counter: keyof ChannelOperationsPage['summary'];
  label: string;
  value: OperationsView;
}[] = [
  { counter: 'total', label: '全部', value: 'ALL' },
  { counter: 'waiting', label: '待CRM回复', value: 'WAITING' },
  { counter: 'unassigned', label: '未分配', value: 'UNASSIGNED' },
  { counter: 'failed', label: '发送失败', value: 'FAILED' },
  { counter: 'unknown', label: '结果未知', value: 'UNKNOWN' },
];

const isCount = (value: unknown): boolean => Number.isSafeInteger(value) && Number(value) >= 0;

/** Whether an answer is about what was asked, and holds nothing of other accounts. */
export function matchesOperationsQuery(
  { items, query: echoed, summary, tenantId, total }: ChannelOperationsPage,
  query: ChannelOperationsQuery,
  tenant: string,
): boolean {
  const keys = Object.keys(query) as (keyof ChannelOperationsQuery)[];
  return (
    tenantId === tenant &&
    keys.every((key) => echoed[key] === query[key]) &&
    [total, ...Object.values(summary)].every(isCount) &&
    items.length <= query.limit &&
    new Set(items.map(({ id }) => id)).size === items.length &&
    items.every(
      (row) =>
        row.tenantId === tenant &&
        row.platform === query.platform &&
        row.accountId === query.accountId,
    )
  );
}

export function agentText({ agentId, agentName }: ChannelOperationRow): string {
  return agentName || (agentId ? '客服资料待核对' : '未分配');
}

/** What a conversation waits for; without any of it, "暂无待办提示" stands beside its state. */
export function marksOf(row: ChannelOperationRow): CrmEnumEntry[] {
  const { failedCount, unassigned, unknownCount, waiting } = row;
  return [
    ...(waiting ? [toneEntry('info', '待CRM回复', '客户最近一条消息尚无已确认的回复。')] : []),
    ...(unassigned ? [toneEntry('neutral', '未分配', '尚未分配CRM客服。')] : []),
    ...(failedCount ? [toneEntry('danger', `失败 ${failedCount}`, '发送失败的回复条数。')] : []),
    ...(unknownCount
      ? [toneEntry('warning', `未知 ${unknownCount}`, '结果未知、待核对的条数。')]
      : []),
  ];
}

export const STOPPED_MARK = toneEntry('warning', '账号停用', '渠道账号已停用，不再接收消息。');
