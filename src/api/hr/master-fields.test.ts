/*
 * Checks the path from stored staff or post values to form texts and back to the payload of a
 * save. Sections decide which keys take part, so the same form gives different payloads depending
 * on who may see personal data.
 */
import { expect, it } from 'vitest';

import {
  applyDictionaryChoice,
  masterFaults,
  masterFormOf,
  pickMasterPayload,
  POST_MASTER_FIELDS,
  STAFF_MASTER_FIELDS,
  staffSections,
} from './master-fields';

it('sends what the user may see: changed, emptied, and nothing that was never there', () => {
  const stored = {
    isGeneralStaff: '0',
    nationalityCode: 'CN',
    telephone: '139',
    titleName: '技师',
  };
  const form = masterFormOf(STAFF_MASTER_FIELDS, stored);
  Object.assign(form, { staffName: ' 沈嘉宁 ', telephone: '138', titleName: '' });
  // staffName is trimmed, and the emptied titleName goes as null because it was stored before.
  // Keys neither stored nor filled, such as staffNo, are absent. The changed telephone is left out
  // here, since its section is hidden from this user.
  const sent = { isGeneralStaff: '0', nationalityCode: 'CN', staffName: '沈嘉宁', titleName: null };
  expect(pickMasterPayload(staffSections(false), form, stored)).toEqual(sent);
  expect(pickMasterPayload(staffSections(true), form, stored)).toEqual({
    ...sent,
    telephone: '138',
  });
});

it('keeps the first place of a post, which is 0, as a number', () => {
  // The form holds '0', which is not empty, so the required check passes and the save turns it
  // back into the number 0.
  const form = masterFormOf(POST_MASTER_FIELDS, { postCode: 'GW1', postName: '顾问', postSort: 0 });
  expect(masterFaults(POST_MASTER_FIELDS, form)).toEqual({});
  expect(pickMasterPayload(POST_MASTER_FIELDS, form)).toMatchObject({ postSort: 0 });
  expect(masterFaults(POST_MASTER_FIELDS, { ...form, postCode: ' ' })).toEqual({
    postCode: '请填写岗位编码',
  });
});

it('keeps the name of a chosen item beside its code', () => {
  const field = { dictionary: 'nationality', key: 'nationalityCode', label: '国籍' };
  const nameKey = 'nationalityName';
  const items = [{ itemValue: 'CN', label: '中国' }];
  const choose = (value: string) => applyDictionaryChoice({ ...field, nameKey }, items, value);
  // Clearing the choice empties code and name together. An unknown code gives undefined rather
  // than a code without its name, so the caller can leave the form as it was.
  expect(choose('CN')).toEqual({ nationalityCode: 'CN', nationalityName: '中国' });
  expect(choose('')).toEqual({ nationalityCode: '', nationalityName: '' });
  expect(choose('XX')).toBeUndefined();
});
