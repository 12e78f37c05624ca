import { expect, test } from 'vitest';

import {
  contactFilterSummary,
  contactListChips,
  contactListQuery,
  customerContactFilters,
  defaultContactListFilters,
} from './contact-list-filters';

const tiers = ['SELF', 'DEPT', 'TENANT'] as const;

test('only what is set is asked for; the widest tier is no condition', () => {
  const filters = { ...defaultContactListFilters(), dataScope: 'TENANT' } as const;
  expect(contactListQuery(filters, '  ', tiers)).toEqual({});
  expect(contactFilterSummary(filters, tiers)).toBe('全部联系人');
  const narrowed = { ...filters, dataScope: 'SELF', primary: 'false', status: 'ACTIVE' } as const;
  expect(contactListQuery(narrowed, ` ${'张'.repeat(161)}`, tiers)).toEqual({
    dataScope: 'SELF',
    keyword: '张'.repeat(160),
    primary: false,
    status: 'ACTIVE',
  });
  expect(contactFilterSummary(narrowed, tiers)).toBe('正常 · 非主联系人 · 范围：本人');
});

test('a customer without a name still has a chip, which takes the customer away', () => {
  const filters = customerContactFilters('c-1', ' ');
  const [chip] = contactListChips(filters, tiers);
  expect(chip).toMatchObject({ fullLabel: '所属客户 指定客户', label: '客户：指定客户' });
  expect(chip?.remove(filters)).toEqual(defaultContactListFilters());
});
