/*
 * Knows the agent's tools by name, with a label for the user and a mark for whether they read or
 * write. An event leads to a tool through the name in its payload. Progress lines use the strict
 * lookup, which may find nothing, while log lines use the one that always gives a label.
 */
import type { CommanderEvent, CommanderToolName } from '@/api/agent/commander';

interface Tool {
  label: string;
  /** It changes nothing. */
  reads?: boolean;
  /** It changes records that a page may show. */
  writes?: boolean;
}

/**
 * A tool may have neither mark, such as update_todos. It is then not worded as a read, and
 * isWriteReceipt does not count it.
 */
const TOOLS: Readonly<Record<CommanderToolName, Tool>> = {
  contract_scan_compliance: { label: '核验合同扫描件合规', reads: true },
  crm_aggregate_stats: { label: '汇总经营统计数据', reads: true },
  crm_data_combinator: { label: '组合分析数据集', reads: true },
  crm_discover_schema: { label: '盘点业务数据模型', reads: true },
  crm_execute_draft_mutation: { label: '生成业务草稿', writes: true },
  crm_get_record_graph: { label: '调阅关联业务档案', reads: true },
  crm_search_records: { label: '检索业务记录', reads: true },
  crm_ui_action: { label: '页面可视操控' },
  load_skill: { label: '加载专业技能指引', reads: true },
  read_spill_slice: { label: '分段读取结果集', reads: true },
  spawn_readonly_subagent: { label: '只读子智能体调研' },
  update_todos: { label: '更新任务推进清单' },
  wps_generate_contract: { label: '生成购买合同草稿', writes: true },
  wps_read_document: { label: '解析办公文档内容', reads: true },
};

export const isToolStep = ({ eventType }: CommanderEvent): boolean =>
  eventType === 'TOOL_RESULT' || eventType === 'TOOL_CALL_COMPLETED';

/** The tool that a step used, as far as this client knows it. */
export function knownToolOf(event: CommanderEvent): Tool | undefined {
  const name = toolNameOf(event);
  // The name comes from a payload, so it is checked against own keys before the cast. A name like
  // toString would otherwise find something inherited.
  return Object.hasOwn(TOOLS, name) ? TOOLS[name as CommanderToolName] : undefined;
}

export const isWriteReceipt = (event: CommanderEvent): boolean =>
  isToolStep(event) && !event.payload?.blocked && knownToolOf(event)?.writes === true;

export function toolOf(event: CommanderEvent): Tool {
  // Unknown tools get their raw name as label and no marks. Without a name the general 业务步骤 is
  // used.
  return knownToolOf(event) ?? { label: toolNameOf(event) || '业务步骤' };
}

function toolNameOf({ payload }: CommanderEvent): string {
  return String(payload?.tool ?? payload?.toolName ?? '').trim();
}
