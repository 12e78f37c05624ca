import type { ContactStatus } from '@/api/sales/contacts';
import type { CrmEnumEntry } from '@/shared/crm-enum';

const entry = (label: string, semantic: CrmEnumEntry['semantic'], description: string) => ({
  description,
  known: true,
  label,
  semantic,
});

const active: CrmEnumEntry = entry('正常', 'success', '联系人可以联系和维护。');
const inactive: CrmEnumEntry = entry('已停用', 'neutral', '联系人及其联系方式不再使用。');

export const contactStatusEntry = (status: ContactStatus): CrmEnumEntry =>
  status === 'ACTIVE' ? active : inactive;
