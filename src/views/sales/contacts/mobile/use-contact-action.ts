import { message } from 'ant-design-vue';
import { computed, onScopeDispose, ref, shallowRef } from 'vue';

import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { contactRecordActionApi, type ContactRecord } from '@/api/sales/contact-records';
import { describeActionFailure } from '@/components/mobile/command';
import { createTurns } from '@/shared/late-answers';

import { CONTACT_ACTIONS, contactActionFacts, type ContactAction } from './contact-actions';

/** Makes a contact the primary one or deactivates it, after asking. */
export function useContactAction(options: {
  onChanged: (record: ContactRecord) => void;
  record: () => ContactRecord | undefined;
  reread: () => unknown;
}) {
  const action = ref<ContactAction>('primary');
  const open = ref(false);
  const busy = ref(false);
  const alert = shallowRef<{ message: string; traceId?: string; verify: boolean }>();
  const turns = createTurns();
  onScopeDispose(turns.end);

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
    if (busy.value || !contact) return;
    const { done, request } = CONTACT_ACTIONS[action.value];
    const isCurrent = turns.begin();
    busy.value = true;
    alert.value = undefined;
    try {
      const { id, updatedAt } = contact;
      const answer = await contactRecordActionApi(id, request, updatedAt, CRM_TAKEOVER_CONFIG);
      if (!isCurrent()) return;
      void message.success(done);
      if (answer?.contact?.id === id) options.onChanged(answer);
      else options.reread();
    } catch (error) {
      if (isCurrent()) report(error);
    } finally {
      busy.value = false;
      open.value = false;
    }
  }

  function report(error: unknown) {
    const feedback = describeActionFailure(error, { versioned: true });
    if (feedback.mode === 'alert') alert.value = feedback;
    if (feedback.mode !== 'toast') return;
    void message.error(feedback.message, 8);
    if (feedback.reread) options.reread();
  }
}
