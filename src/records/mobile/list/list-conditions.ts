import type { ListChip } from '@/components/mobile/list/query';
import { describeDateRange, validateDateRange, type DateRangeValue } from '@/shared/date-range';

import { dataScopeChips, type DataScope } from '@/records/data-scope';
import { OWNER_FILTER_OPTIONS } from '@/records/sales/sales-labels';

/** One value out of a few. */
interface ChoiceCondition<F> {
  hint?: string;
  key: keyof F & string;
  label: string;
  /** Stands for no condition; one other than the empty text is an option as well. */
  none?: string;
  options: readonly { label: string; value: string }[];
  /** Begins the chip whose option would not speak for itself. */
  prefix?: string;
}

/** From one day to another */
interface DaysCondition<F> {
  /** Begins the chip, before the days. */
  days: string;
  key: keyof F & string;
  label: string;
}

/** The tiers of the user, as far as they apply. */
interface ScopeCondition<F> {
  key: 'dataScope';
  when?: (filters: F) => boolean;
}

/** Set by a link alone: a chip without a control. */
interface LinkedCondition<F> {
  chip: (filters: F) => ListChip<F> | undefined;
  key: string;
}

/** A condition of a phone list, described once for its control and for its chip. */
export type ListCondition<F> =
  ChoiceCondition<F> | DaysCondition<F> | LinkedCondition<F> | ScopeCondition<F>;

export const ownerCondition = {
  key: 'owner',
  label: '负责人',
  options: OWNER_FILTER_OPTIONS,
  prefix: '负责人',
} as const;

/** The customer whose records a link asks for; a link without the name leaves it to the page. */
export function customerCondition<F extends { customerId: string; customerName: string }>(
  nameOf: (customerId: string) => string = () => '',
): ListCondition<F> {
  return {
    chip({ customerId, customerName }) {
      const customer = customerName.trim() || nameOf(customerId).trim() || '指定客户';
      return customerId
        ? {
            fullLabel: `所属客户 ${customer}`,
            key: 'customer',
            label: `客户：${customer}`,
            remove: (rest) => ({ ...rest, customerId: '', customerName: '' }),
          }
        : undefined;
    },
    key: 'customer',
  };
}

/** The chips above the list, the data scope last. */
export function conditionChips<F extends { dataScope?: unknown }>(
  conditions: readonly ListCondition<F>[],
  filters: F,
  tiers: readonly DataScope[],
): ListChip<F>[] {
  const scope: ListChip<F>[] = [];
  const chips = conditions.flatMap((condition) => {
    if ('chip' in condition) return condition.chip(filters) ?? [];
    if ('options' in condition) return choiceChip(condition, filters) ?? [];
    if ('days' in condition) return daysChip(condition, filters) ?? [];
    if (condition.when?.(filters) ?? true) scope.push(...dataScopeChips(filters, tiers));
    return [];
  });
  return [...chips, ...scope];
}

/** Whether a list can be asked for these conditions. */
export const areApplicable = <F>(conditions: readonly ListCondition<F>[], filters: F): boolean =>
  conditions.every(
    (condition) =>
      !('days' in condition) || validateDateRange(daysOf(filters, condition.key)) === null,
  );

export const daysOf = <F>(filters: F, key: keyof F & string) => filters[key] as DateRangeValue;

function daysChip<F>({ days, key, label: name }: DaysCondition<F>, filters: F) {
  const label = describeDateRange(daysOf(filters, key), days);
  if (!label) return undefined;
  const remove = (rest: F): F => ({ ...rest, [key]: { preset: 'all' } });
  return { fullLabel: `${name} ${label}`, key, label, remove };
}

function choiceChip<F>(condition: ChoiceCondition<F>, filters: F): ListChip<F> | undefined {
  const { key, label: name, none = '', options, prefix } = condition;
  const chosen = filters[key];
  const option = options.find(({ value }) => value === chosen);
  if (!option || chosen === none) return undefined;
  const { label } = option;
  return {
    fullLabel: label.includes(name) ? label : `${name} ${label}`,
    key,
    label: prefix ? `${prefix}：${label}` : label,
    remove: (rest) => ({ ...rest, [key]: none }),
  };
}
