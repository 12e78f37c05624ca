/*
 * Checks which buttons and menu entries a record offers, given its own flags and the rights of the
 * page. The builders make whole records with quiet defaults, so a case states just what matters to
 * it. Results are compared as keys joined by blanks, which tests their order along with their
 * presence.
 */
import { expect, it } from 'vitest';

import type { CustomerActionFlags, CustomerRecord } from '@/api/sales/customer-records';
import type { LeadActionFlags, LeadRecord, LeadStatus } from '@/api/sales/leads';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';

import {
  customerMenuActions,
  customerQuickAction,
  leadMenuActions,
  leadQuickActions,
  opportunityQuickActions,
} from '.';

/**
 * Leaves collaboration out, so a customer menu handles ownership itself unless a test adds that
 * right.
 */
const allRights = {
  claim: true,
  contacts: true,
  customers: true,
  followUp: true,
  opportunities: true,
};
const keys = (actions: readonly { key: string }[]) => actions.map(({ key }) => key).join(' ');

/**
 * The third argument covers what lies outside the action flags: the customer made from the lead,
 * and deletion.
 */
function lead(
  status: LeadStatus,
  actions: LeadActionFlags,
  rest: { convertedCustomerId?: string; deleted?: boolean } = {},
): LeadRecord {
  const { convertedCustomerId, deleted = false } = rest;
  return {
    actions,
    control: { deleted, enabled: true },
    lead: {
      convertedCustomerId,
      createdAt: '',
      id: 'l',
      name: '云杉询价',
      ownerUserId: null,
      sourceType: 'MANUAL',
      status,
      updatedAt: '',
    },
  };
}

// A converted lead offers its customer and nothing else, and without a customer id not even that,
// although editing is allowed. Deletion empties the list whatever the status and flags say.
it.each([
  [lead('NEW', { edit: true }), 'follow'],
  [lead('QUALIFIED', { convert: true, edit: true }), 'convert follow'],
  [lead('CONVERTED', { edit: true }), ''],
  [lead('CONVERTED', {}, { convertedCustomerId: 'c' }), 'customer'],
  [lead('DISQUALIFIED', { edit: true }), ''],
  [lead('NEW', { edit: true }, { deleted: true }), ''],
])('quick actions of a lead %#', (record, expected) => {
  expect(keys(leadQuickActions(record, allRights))).toBe(expected);
});

it('leaves what only the desktop does in a lead menu, but disabled', () => {
  // With no page rights at all the record's own flags still count, and history is offered
  // regardless. The entry at index 1 is share.
  const menu = leadMenuActions(lead('NEW', { delete: true, qualify: true, share: true }), {});
  expect(keys(menu)).toBe('qualify share history delete');
  expect(menu[1]).toMatchObject({ disabled: true, hint: '请在电脑上办理' });
});

/**
 * The flags are spread last and so override the defaults. Being in the pool also takes away
 * canEdit, which makes a follow-up impossible on two grounds.
 */
function customer(flags: Partial<CustomerActionFlags>, inPool = false): CustomerRecord {
  const none = { claim: false, edit: false, merge: false, recycle: false };
  return {
    access: {
      administrator: false,
      canEdit: !inPool,
      canRead: true,
      customerId: 'c',
      owner: true,
      userId: 'u',
    },
    actions: {
      ...none,
      assign: false,
      manage: false,
      release: false,
      transfer: false,
      view: true,
      ...flags,
    },
    customer: {
      createdAt: '',
      customerNumber: '',
      id: 'c',
      name: '云杉',
      status: 'ACTIVE',
      updatedAt: '',
    },
    inPool,
    sources: [],
  };
}

it('moves ownership of a customer to the operations page where there is one', () => {
  // manage brings both share and history. Once the operations page is available, transfer, share
  // and release give way to the single entry collab, while history stays; a customer in the pool
  // does not get collab either.
  const flags = { manage: true, release: true, transfer: true };
  expect(keys(customerMenuActions(customer(flags), allRights))).toBe(
    'transfer share contacts opportunities history release',
  );
  const collaborating = { ...allRights, collaboration: true };
  expect(keys(customerMenuActions(customer(flags), collaborating))).toBe(
    'contacts opportunities collab history',
  );
  expect(keys(customerMenuActions(customer(flags, true), collaborating))).toBe(
    'contacts opportunities history',
  );
});

// The middle case matters most: a pool customer that may not be claimed gets no button, not a
// follow-up instead.
it('offers to claim a customer of the pool and to follow up any other', () => {
  expect(customerQuickAction(customer({ claim: true }, true), allRights)?.key).toBe('claim');
  expect(customerQuickAction(customer({}, true), allRights)).toBeUndefined();
  expect(customerQuickAction(customer({}), allRights)?.key).toBe('follow');
});

it('names the stages to which an opportunity may move', () => {
  // Cast from a partial object, as the function reads just these three fields.
  const record = {
    availableStages: ['PROPOSAL', 'LOST'],
    canEdit: true,
    opportunity: { name: '测量设备' },
  } as OpportunityRecord;
  const actions = opportunityQuickActions(record, allRights);
  expect(actions.map(({ ariaLabel }) => ariaLabel)).toEqual([
    '推进到下一阶段：方案报价或已失单',
    '跟进：测量设备',
  ]);
  // Without canEdit even the follow-up goes, though the page grants it.
  expect(opportunityQuickActions({ ...record, canEdit: false }, allRights)).toEqual([]);
});
