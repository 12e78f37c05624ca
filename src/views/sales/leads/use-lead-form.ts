import { computed, ref, shallowRef, watch } from 'vue';

import { describeLeadFailure } from '@/api/sales/lead-rules';
import { createLeadApi, findLeadDuplicatesApi, updateLeadApi } from '@/api/sales/leads';
import type { LeadCreateRequest, LeadDuplicate, LeadUpdateRequest } from '@/api/sales/leads';

import type { LeadDrawer } from './use-lead-drawer';
import type { LeadWork } from './use-lead-work';
import type { LeadWriter } from './use-lead-write';

export const LEAD_CREATED_TEXT = '线索已建立。';
export const LEAD_SAVED_TEXT = '线索资料已保存。';

/** Saves what the drawer holds: a change at once, a new lead after a look at those of its name. */
export function useLeadForm(options: {
  drawer: LeadDrawer;
  mayCreate: () => boolean;
  selfId: () => string;
  work: LeadWork;
  writer: LeadWriter;
}) {
  const { drawer, mayCreate, selfId, work, writer } = options;
  const { form, formError, mode, record } = drawer;
  /** Whom a new lead goes to */
  const owner = ref<'self' | 'unassigned'>('self');
  /** Whether the user is asked to confirm the new lead. */
  const confirming = ref(false);
  const duplicates = shallowRef<readonly LeadDuplicate[]>([]);

  // Another name needs another look at its duplicates.
  watch(form, closeDialog);

  return {
    changeRequest,
    clear,
    closeDialog,
    confirming,
    create,
    createRequest,
    dirty: computed(() => owner.value !== 'self'),
    duplicates,
    owner,
    save,
    start,
  };

  async function start(): Promise<void> {
    if (mayCreate()) await drawer.startNew();
  }

  async function save(): Promise<void> {
    if (formError.value || work.busy.value || work.blocked.value) return;
    if (mode.value === 'create') return lookForDuplicates();
    const request = changeRequest();
    if (!request) return;
    await writer.write(() => updateLeadApi(request.id, request.body), {
      done: LEAD_SAVED_TEXT,
    });
  }

  async function lookForDuplicates(): Promise<void> {
    const isCurrent = work.isCurrent();
    work.failure.value = '';
    await work.whileSaving(async () => {
      try {
        const found = await findLeadDuplicatesApi(form.name.trim());
        if (!isCurrent()) return;
        duplicates.value = found;
        confirming.value = true;
      } catch (error) {
        if (isCurrent()) work.failure.value = describeLeadFailure(error);
      }
    });
  }

  async function create(): Promise<void> {
    if (formError.value) return;
    await writer.write(() => createLeadApi(createRequest()), {
      done: LEAD_CREATED_TEXT,
      opens: ({ lead }) => lead.id,
    });
    // Unless it was created, the form below tells why.
    closeDialog();
  }

  function clear(): void {
    closeDialog();
    owner.value = 'self';
  }

  function closeDialog(): void {
    confirming.value = false;
    duplicates.value = [];
  }

  function createRequest(): LeadCreateRequest {
    return { ...form, ownerUserId: owner.value === 'unassigned' ? null : selfId() || null };
  }

  /** Nothing when the open lead cannot be changed. */
  function changeRequest(): undefined | { body: LeadUpdateRequest; id: string } {
    const { lead } = record.value ?? {};
    if (!lead || mode.value !== 'edit') return undefined;
    return { body: { ...form, expectedUpdatedAt: lead.updatedAt }, id: lead.id };
  }
}
