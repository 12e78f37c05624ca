/*
 * Holds the words, the tone and the request of the two actions that need a confirmation, and turns
 * them into the facts the confirmation shows. A key is first checked with isContactAction, which
 * makes it usable as an index into the table.
 */
import type { ContactRecordAction } from '@/api/sales/contact-records';
import { actionConfirmFacts, NOT_RECOVERABLE_TEXT } from '@/components/mobile/command';
import type { ConfirmFact } from '@/components/mobile/sheet';

/** What the contact's own page does itself; it asks before. */
export type ContactAction = 'deactivate' | 'primary';

interface ActionWords {
  confirm: string;
  consequence: string;
  done: string;
  recoverable?: string;
  request: ContactRecordAction;
  title: string;
  tone: 'danger' | 'normal';
}

export const CONTACT_ACTIONS: Readonly<Record<ContactAction, ActionWords>> = Object.freeze({
  deactivate: {
    confirm: '停用',
    consequence: '联系人停用后不能维护或查看联系方式明文；历史记录保留',
    done: '已停用联系人',
    recoverable: NOT_RECOVERABLE_TEXT,
    request: 'DEACTIVATE',
    title: '停用这位联系人？',
    tone: 'danger',
  },
  primary: {
    confirm: '设为主联系人',
    consequence: '原主联系人改为普通联系人；客户与商机中的主联系人随之更新',
    done: '已设为主联系人',
    request: 'PRIMARY',
    title: '设为主联系人？',
    tone: 'normal',
  },
});

/**
 * Looks at own keys only, so an inherited name such as toString is no action. Case matters:
 * deactivate passes, while DEACTIVATE, the value of its request, does not.
 */
export function isContactAction(key: string): key is ContactAction {
  return Object.hasOwn(CONTACT_ACTIONS, key);
}

export function contactActionFacts(action: ContactAction, name: string): ConfirmFact[] {
  return actionConfirmFacts({ ...CONTACT_ACTIONS[action], subject: name });
}
