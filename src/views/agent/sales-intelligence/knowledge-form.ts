/*
 * Describes the knowledge form as data: its fields in order, its titles and its fixed texts. The
 * entries are typed against `KnowledgeForm`, so a renamed property has to be renamed here as well.
 * The option values are the codes that are stored; only their labels are meant for readers. The
 * limits given here guide the input, while `useSalesKnowledge` checks the form before saving.
 */
import type { FormField } from '@/records/desktop/form-fields';

import type { KnowledgeForm } from './use-sales-knowledge';

export const KNOWLEDGE_FIELDS: readonly FormField<KnowledgeForm>[] = [
  { key: 'title', label: '标题', required: true, wide: true },
  {
    key: 'kind',
    label: '类型',
    options: [
      { label: '销售方法', value: 'METHOD' },
      { label: '实战经验', value: 'EXPERIENCE' },
    ],
  },
  {
    key: 'scope',
    label: '范围',
    options: [
      { label: '本人私有草稿', value: 'PRIVATE' },
      { label: '企业（审核后可检索）', value: 'TEAM' },
    ],
  },
  {
    hint: '正文只作为知识资料，不可包含强制改价、授权或执行命令。',
    key: 'content',
    label: '正文',
    max: 4000,
    required: true,
    rows: 10,
    type: 'lines',
  },
  { key: 'expiresOn', label: '有效期（最长180天）', required: true, type: 'date' },
  { key: 'deidentified', label: '已移除个人联系方式和无权共享的客户信息', type: 'tick' },
];

export const KNOWLEDGE_TITLES = {
  create: '知识草稿',
  edit: '知识草稿',
  view: '知识正文与审核',
};

export const KNOWLEDGE_TEXTS = Object.freeze({
  notInForce: '该记录当前不作为有效的企业知识供分析检索。',
  reviewHint: '请说明来源、适用范围和脱敏核对结果，或撤销原因',
  submission: '提交后由审核人核对来源、脱敏和有效期，发布前不能再修改。',
});
