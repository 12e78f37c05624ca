/*
 * Checks and tidies the fields of a task before the book stores them, both for a new task and for
 * a change; the first field that fails throws.
 */
import type { OfficeTaskPayload, OfficeTaskPriority } from '../../../src/api/office/office-tasks';
import { invalid } from '../../core/error';

const priorities: readonly unknown[] = ['HIGH', 'LOW', 'NORMAL'] satisfies OfficeTaskPriority[];

/** What a task may hold; its due time stays as it was written. */
export function checkedTask(sent: Partial<OfficeTaskPayload>): OfficeTaskPayload {
  const title = typeof sent.title === 'string' ? sent.title.trim() : '';
  const description = typeof sent.description === 'string' ? sent.description : '';
  // The default stands in for a missing priority only; null is refused below.
  const { dueAt, priority = 'NORMAL' } = sent;
  if (!title || title.length > 200) throw invalid({ title: '任务标题须为1至200字。' });
  if (description.length > 4000) throw invalid({ description: '任务说明最多4000字。' });
  if (!priorities.includes(priority)) throw invalid({ priority: '优先级无效。' });
  if (dueAt && Number.isNaN(Date.parse(dueAt))) throw invalid({ dueAt: '截止时间无效。' });
  // An empty due time is stored as null.
  return { description, dueAt: dueAt || null, priority, title };
}
