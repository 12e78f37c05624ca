/*
 * Gives a contact's status one of two display entries that are built once and shared; whatever is
 * not ACTIVE gets the deactivated one.
 */
import type { ContactStatus } from '@/api/sales/contacts';
import { toneEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry } from '@/shared/crm-enum';

const active: CrmEnumEntry = toneEntry('success', '正常', '联系人可以联系和维护。');
const inactive: CrmEnumEntry = toneEntry('neutral', '已停用', '联系人及其联系方式不再使用。');

export const contactStatusEntry = (status: ContactStatus): CrmEnumEntry =>
  status === 'ACTIVE' ? active : inactive;
