/*
 * Checks how the contact filters become a query and chips, using the real conditions and a fixed
 * set of scopes.
 */
import { expect, test } from 'vitest';

import { conditionChips } from '@/records/mobile/list/list-conditions';

import {
  CONTACT_CONDITIONS,
  contactListQuery,
  customerContactFilters,
  defaultContactListFilters,
  type ContactListFilters,
} from './contact-list-filters';

/**
 * TENANT is the widest of these, so choosing it narrows nothing and yields neither a query key nor
 * a chip.
 */
const tiers = ['SELF', 'DEPT', 'TENANT'] as const;

const chipsOf = (filters: ContactListFilters) => conditionChips(CONTACT_CONDITIONS, filters, tiers);
const labels = (filters: ContactListFilters) => chipsOf(filters).map(({ label }) => label);

test('only what is set is asked for; the widest tier is no condition', () => {
  const filters = { ...defaultContactListFilters(), dataScope: 'TENANT' } as const;
  expect(contactListQuery(filters, '  ', tiers)).toEqual({});
  expect(labels(filters)).toEqual([]);
  const narrowed = { ...filters, dataScope: 'SELF', primary: 'false', status: 'ACTIVE' } as const;
  // The leading space goes first and then 161 characters are cut to 160. The text false becomes a
  // boolean that is still sent.
  expect(contactListQuery(narrowed, ` ${'张'.repeat(161)}`, tiers)).toEqual({
    dataScope: 'SELF',
    keyword: '张'.repeat(160),
    primary: false,
    status: 'ACTIVE',
  });
  // The scope's chip comes last, although CONTACT_CONDITIONS lists it before primary.
  expect(labels(narrowed)).toEqual(['正常', '非主联系人', '范围：本人']);
});

test('a customer without a name still has a chip, which takes the customer away', () => {
  const filters = customerContactFilters('c-1', ' ');
  const [chip] = chipsOf(filters);
  expect(chip).toMatchObject({ fullLabel: '所属客户 指定客户', label: '客户：指定客户' });
  // The blank name has to go together with the id, or the filters would not equal the defaults.
  expect(chip?.remove(filters)).toEqual(defaultContactListFilters());
});
