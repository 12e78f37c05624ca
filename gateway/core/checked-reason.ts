import { invalid } from './error';

/** The reason of an audited step, which must be given. */
export function checkedReason(reason: unknown): string {
  const text = typeof reason === 'string' ? reason.trim() : '';
  if (!text || text.length > 500) throw invalid({ reason: '请填写 1 至 500 字的理由。' });
  return text;
}
