/*
 * Asks before a contact action and then sends it. Asking sets the action and opens the
 * confirmation, whose texts follow that action and the current record. Confirming sends the
 * request with the contact's updatedAt, and the answer is either handed to the caller as the
 * changed record or makes the caller read again.
 */
import { computed, ref } from 'vue';

import { contactRecordActionApi, type ContactRecord } from '@/api/sales/contact-records';
import { message } from '@/components/controls';
import { useAskedAction } from '@/components/mobile/command';

import { CONTACT_ACTIONS, contactActionFacts, type ContactAction } from './contact-actions';

/** Makes a contact the primary one or deactivates it, after asking. */
export function useContactAction(options: {
  onChanged: (record: ContactRecord) => void;
  record: () => ContactRecord | undefined;
  reread: () => unknown;
}) {
  const action = ref<ContactAction>('primary');
  const { alert, busy, open, run } = useAskedAction({
    onRefused: (_error, { reread }) => {
      if (reread) options.reread();
    },
  });

  const confirmation = computed(() => {
    const { confirm, title, tone } = CONTACT_ACTIONS[action.value];
    const name = options.record()?.contact.displayName ?? '';
    return { confirmLabel: confirm, facts: contactActionFacts(action.value, name), title, tone };
  });

  return { alert, ask, busy, confirm, confirmation, open };

  function ask(wanted: ContactAction): void {
    action.value = wanted;
    open.value = true;
  }

  async function confirm(): Promise<void> {
    const contact = options.record()?.contact;
    if (!contact) return;
    // Taken before the request, so the answer is compared with the contact that was asked about,
    // even if the caller's record has changed meanwhile.
    const { id, updatedAt } = contact;
    const { done, request } = CONTACT_ACTIONS[action.value];
    await run(
      () => contactRecordActionApi(id, request, updatedAt),
      (answer) => {
        void message.success(done);
        if (answer?.contact?.id === id) options.onChanged(answer);
        else options.reread();
      },
    );
  }
}
