import type { BiMonthlyTarget, BiTargetWrite } from './bi-analytics';

/** What a target is for: there is one for each, also once it is archived. */
export type TargetPlace = Pick<
  BiTargetWrite,
  'currency' | 'metric' | 'month' | 'scopeId' | 'scopeType'
>;

export const isTargetFor = (target: BiMonthlyTarget, place: TargetPlace): boolean =>
  target.targetMonth === place.month &&
  target.metric === place.metric &&
  target.currency === place.currency &&
  target.scopeType === place.scopeType &&
  target.scopeId === place.scopeId;

/** What keeps a target from being saved, by its field. */
export function targetFaults(
  { currency, reason, scopeId, value }: BiTargetWrite,
  { editing }: { editing: boolean },
): Partial<Record<keyof BiTargetWrite, string>> {
  return {
    ...(!scopeId && { scopeId: '请选择目标对象' }),
    ...(!/^[A-Z]{3}$/.test(currency) && { currency: '请填写三位大写币种代码，例如 CNY' }),
    ...(!/^\d{1,15}(\.\d{1,2})?$/.test(value) && {
      value: '请填写非负数，最多 15 位整数和两位小数',
    }),
    ...(((editing && !reason.trim()) || reason.length > 500) && {
      reason: '请用 500 字以内说明修改原因',
    }),
  };
}
