/*
 * Fits contacts to the shared record drawer, which reads, edits and creates them. The drawer
 * supplies the form, mode and record; this code adds the checks that hold a save back, the search
 * for a contact of the same name, and the choice between updating and creating.
 */
import { computed } from 'vue';

import {
  getContactRecordApi,
  queryContactRecordsApi,
  updateContactRecordApi,
} from '@/api/sales/contact-records';
import type { ContactRecord } from '@/api/sales/contact-records';
import { validateContactDraft } from '@/api/sales/contact-rules';
import { createContactApi } from '@/api/sales/contacts';
import type { Contact } from '@/api/sales/contacts';
import type { SubrecordList } from '@/records/sales/subrecords';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';

import { emptyContactForm, formOfContact, contactFieldsOf } from './contact-form';
import type { ContactForm } from './contact-form';

/** One contact: read, edited, or made anew. */
export function useContactDrawer(options: { list: SubrecordList<ContactRecord>; work: PageWork }) {
  const { list, work } = options;
  const drawer = useRecordDrawer<ContactRecord, ContactForm>({
    // Anyone who gets the record may open it to read; only editing needs canEdit.
    allows: ({ canEdit }, edit) => canEdit || !edit,
    emptyForm: emptyContactForm,
    findSame,
    formOf: formOfContact,
    idOf: ({ contact }) => contact.id,
    labels: { businessRole: '业务角色', name: '联系人姓名' },
    given: list.given,
    read: getContactRecordApi,
    versionOf: ({ contact }) => contact.updatedAt,
    work,
  });
  const { editable, form, mode, record } = drawer;

  const fault = computed(() => validateContactDraft(form.name, form.businessRole));
  /** Why the form cannot be saved yet. */
  const refusal = computed(() => {
    // An empty string means no objection, also when the form is not editable, so save has to check
    // editable for itself.
    if (!editable.value) return '';
    if (mode.value === 'create' && !list.isCreatable(form.customerId)) return '请选择所属客户。';
    return fault.value;
  });

  return { ...drawer, create, fault, refusal, save };

  async function findSame({ customerId, name }: ContactForm): Promise<string | undefined> {
    const wanted = name.trim();
    const { items } = await queryContactRecordsApi({ customerId, keyword: wanted }, 1, 50);
    // Only an exact match with the trimmed name counts: "Li Wei " finds "Li Wei", but not "li wei"
    // or "Li Weiming".
    const same = items.some(({ contact }) => contact.displayName === wanted);
    return same ? `该客户已有同名联系人“${wanted}”。` : undefined;
  }

  function create(): Promise<Contact> {
    return createContactApi(form.customerId, { ...contactFieldsOf(form), primary: form.primary });
  }

  async function save(): Promise<void> {
    if (!editable.value || refusal.value) return;
    // A loaded record decides the kind of write. With one, the update names the version it started
    // from; without one, a contact is created, and only then is the primary flag sent.
    const before = record.value?.contact;
    await drawer.save<unknown>(
      () =>
        before
          ? updateContactRecordApi(before.id, {
              ...contactFieldsOf(form),
              expectedUpdatedAt: before.updatedAt,
            })
          : create(),
      '联系人资料已保存。',
    );
  }
}
