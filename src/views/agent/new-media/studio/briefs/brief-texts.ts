/*
 * Wording for a topic brief in lists: its actions, its status and its origin, where any other
 * status or origin gets the second text.
 */
import type { TopicBrief } from '@/api/agent/new-media/content';
import { toneEntry } from '@/shared/crm-enum';

export const BRIEF_ACTIONS = [
  { key: 'edit', label: '编辑' },
  { key: 'generate', label: '生成成品包' },
];

export const briefStatus = ({ status }: TopicBrief) =>
  status === 'PRODUCED' ? toneEntry('success', '已转成品包') : toneEntry('info', '待制作');

export const briefOrigin = ({ createdVia }: TopicBrief) =>
  createdVia === 'COMMANDER' ? '智能体指挥台沉淀' : '工作台录入';
