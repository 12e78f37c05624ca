/*
 * Pins what a user may do with a contact and which texts the contact checks return. Rights are
 * derived from the customer access, the contact's status and the permission codes together. The
 * checks answer with an empty text when the input is fine.
 */
import { describe, expect, it } from 'vitest';

import {
  contactAccess,
  deriveContactRights,
  validateContactDraft,
  validateContactPointValue,
  validateRevealReason,
} from './contact-rules';
import type { Contact } from './contacts';
import type { CustomerAccess } from './customer-access';

/**
 * Neither owner nor administrator, but allowed to edit, so the rights expected below come from
 * `canEdit` and not from a special role.
 */
const access: CustomerAccess = {
  administrator: false,
  canEdit: true,
  canRead: true,
  customerId: 'c',
  owner: false,
  userId: 'u',
};
const contact: Contact = {
  businessRole: '',
  customerId: 'c',
  displayName: '周敏',
  id: 'k',
  primary: false,
  status: 'ACTIVE',
  updatedAt: '2026-12-01T00:00:00Z',
};

describe('contact rights', () => {
  it('follow access, status and the right to see plain values', () => {
    const active = deriveContactRights(access, contact, ['CRM_SENSITIVE_READ']);
    expect(active).toEqual({
      audits: false,
      create: true,
      deactivate: true,
      edit: true,
      points: true,
      primary: true,
      reveal: true,
    });
    const inactive = deriveContactRights(
      access,
      { ...contact, status: 'INACTIVE' },
      [],
      ['crm_sensitive_read'],
    );
    // An inactive contact can no longer be edited, yet its points stay open and new contacts may
    // still be created, as those depend on the customer.
    expect(inactive).toMatchObject({ create: true, edit: false, points: true, reveal: false });
    // Without access no right may be granted, whatever the contact looks like.
    expect(Object.values(deriveContactRights(undefined, contact, [])).some(Boolean)).toBe(false);
    // The record's own `canEdit` of false must win for editing although the access says true,
    // while the contact points stay available.
    const own = contactAccess({ access, canEdit: false });
    expect(deriveContactRights(own, contact, [])).toMatchObject({ edit: false, points: true });
  });
});

describe('contact checks', () => {
  // The validators run while this table is built, so each row already holds the result beside the
  // expected text. Lengths are tried one past the limit: 161 for a name, 101 for a role and 501
  // for a contact value. Full-width digits are refused for a mobile number, and ' a ' fails
  // because only one character is left after trimming.
  it.each([
    [validateContactDraft('  ', ''), '联系人姓名需填写1至160个字符。'],
    [validateContactDraft('名'.repeat(161), ''), '联系人姓名需填写1至160个字符。'],
    [validateContactDraft('周敏', '角'.repeat(101)), '业务角色不能超过100个字符。'],
    [validateContactDraft('周敏', ' '), ''],
    [validateContactPointValue('EMAIL', 'zhou@host'), '请填写有效邮箱地址。'],
    [validateContactPointValue('EMAIL', 'zhou@host.cn'), ''],
    [validateContactPointValue('PHONE', '1234'), '电话需为5至40个数字或电话格式字符。'],
    [validateContactPointValue('PHONE', '+86 (0571) 8888-1234'), ''],
    [validateContactPointValue('MOBILE', '１３８００００'), '电话需为5至40个数字或电话格式字符。'],
    [validateContactPointValue('WECHAT', 'x'.repeat(501)), '联系方式需填写1至500个字符。'],
    [validateRevealReason(' a '), '查看原因需填写2至500个字符。'],
    [validateRevealReason('核实'), ''],
  ])('%#: %s', (message, expected) => {
    expect(message).toBe(expected);
  });
});
