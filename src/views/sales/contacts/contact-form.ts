import type { ContactRecord } from '@/api/sales/contact-records';

/** The fields as they are typed, on both faces. */
export interface ContactForm {
  businessRole: string;
  customerId: string;
  name: string;
  /** Asked only of a new one */
  primary: boolean;
}

export const emptyContactForm = (): ContactForm => ({
  businessRole: '',
  customerId: '',
  name: '',
  primary: false,
});

export const formOfContact = ({ contact }: ContactRecord): ContactForm => ({
  businessRole: contact.businessRole ?? '',
  customerId: contact.customerId,
  name: contact.displayName,
  primary: contact.primary,
});

/** The fields as they are sent. */
export const contactFieldsOf = ({ businessRole, name }: ContactForm) => ({
  businessRole: businessRole.trim(),
  displayName: name.trim(),
});

export type ContactActionKey = 'DEACTIVATE' | 'POINTS' | 'PRIMARY';

/** What the menu of a row offers. */
export function contactRowActions({
  canEdit,
  contact,
}: ContactRecord): { danger?: boolean; key: ContactActionKey; label: string }[] {
  return [
    { key: 'POINTS', label: '联系方式' },
    ...(canEdit && !contact.primary ? [{ key: 'PRIMARY', label: '设为主联系人' } as const] : []),
    ...(canEdit ? [{ danger: true, key: 'DEACTIVATE', label: '停用' } as const] : []),
  ];
}
