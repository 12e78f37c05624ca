/*
 * Joins a list, a drawer and a record action of contacts to one shared work object, which tells
 * them apart by the parts it is given. The user's chosen action and its contact are read back from
 * the record action when submit runs, and the write then goes through the work object. The two
 * flags for the panel of points are cleared together with the drawer and the action.
 */
import { ref } from 'vue';

import {
  contactRecordActionApi,
  getContactRecordApi,
  queryContactRecordsApi,
} from '@/api/sales/contact-records';
import type { ContactRecord, ContactRecordQuery } from '@/api/sales/contact-records';
import { useSubrecordList } from '@/records/sales/subrecords';
import { usePageWork } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';

import { contactRowActions } from './contact-form';
import type { ContactActionKey } from './contact-form';
import { useContactDrawer } from './use-contact-drawer';

export type ContactsPage = ReturnType<typeof useContactsPage>;

/** Everything on the contacts page: the list, the open contact, and what is done with it. */
export function useContactsPage(loadPanels: () => Promise<unknown>) {
  /** The panel of contact points writes on its own. */
  const pointsBusy = ref(false);
  const pointsLost = ref(false);

  const work = usePageWork({
    // A function puts off the access to list, which is a const declared further down; naming it
    // directly here would throw. The same goes for drawer and action in parts.
    list: () => list,
    loadPanels,
    noun: '联系人',
    parts: () => [drawer, action, { clear: clearPoints }],
  });
  const list = useSubrecordList<ContactRecord>({
    fetch: (query, at, size) => queryContactRecordsApi(query as ContactRecordQuery, at, size),
    kind: 'contacts',
    statuses: ['ACTIVE', 'INACTIVE'],
    work,
  });
  const drawer = useContactDrawer({ list, work });
  const action = useRecordAction<ContactRecord, ContactActionKey>({
    drawer,
    idOf: ({ contact }) => contact.id,
    // Judges from the record alone whether the action has already taken effect. A missing record
    // gives false, and so does a key other than PRIMARY and DEACTIVATE.
    isDone: (key, record) =>
      key === 'PRIMARY'
        ? record?.contact.primary === true
        : key === 'DEACTIVATE' && record?.contact.status === 'INACTIVE',
    offered: contactRowActions,
    read: getContactRecordApi,
    versionOf: ({ contact }) => contact.updatedAt,
    work,
  });
  // Comes after drawer and action are set, because the work object names them in its parts.
  list.start();

  return { action, drawer, list, loseAccess, pointsBusy, pointsLost, submit, work };

  function clearPoints() {
    pointsBusy.value = false;
    pointsLost.value = false;
  }

  async function submit(): Promise<void> {
    const contact = action.record.value?.contact;
    const wanted = action.action.value;
    // POINTS has no command here, since that panel writes on its own.
    if (!contact || !wanted || wanted === 'POINTS') return;
    await work.complete(
      () => contactRecordActionApi(contact.id, wanted, contact.updatedAt),
      '操作已完成。',
    );
  }

  // A readable contact changes nothing. Otherwise pointsLost stays true until clearPoints resets
  // it.
  function loseAccess(readable: boolean) {
    if (readable) return;
    pointsLost.value = true;
    work.report('权限或对象状态变化，请关闭窗口并刷新。');
  }
}
