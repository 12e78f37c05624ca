/*
 * Reads the consultations of one conversation and keeps the search and the shown one beside them.
 * The list is read on creation and again when the user returns, and is replaced only by an answer
 * that belongs to this conversation and tenant. Current, shown and filtered rows are derived from
 * that list by id or title, so they follow each reload.
 */
import { computed, onDeactivated, ref, shallowRef, watch } from 'vue';

import { listConsultationsApi } from '@/api/channels/channel-consultations';
import type { Consultation } from '@/api/channels/channel-consultations';
import {
  consultationKeyScope,
  isConsultationListInScope,
  NO_CONSULTATIONS,
} from '@/api/channels/consultation-rules';
import { onReturn } from '@/framework/kept-page';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useUserStore } from '@/framework/stores';
import { useStep } from '@/records/use-step';
import { matchesKeyword } from '@/shared/search-text';

export type Consultations = ReturnType<typeof useConsultations>;

/** The needs that the customer of one conversation has raised, and the one that is looked at. */
export function useConsultations(options: {
  conversationId: string;
  /** A linked consultation: opened once, as soon as it is there */
  focusId: () => string;
  /**
   * Called once the list is there, also when the linked consultation is not in it.
   */
  onFocused: () => void;
}) {
  const { conversationId, focusId } = options;
  const tenantId = getSessionTenant() ?? '';
  const keyScope = consultationKeyScope(tenantId, useUserStore().userInfo?.userId ?? '');
  // Shallow, so that the placeholder stays the very same object and can be told by identity from a
  // list that was read and is empty.
  const list = shallowRef(NO_CONSULTATIONS);
  const keyword = ref('');
  const applied = ref('');
  const shownId = ref('');
  const reads = useStep({ describe: () => '咨询读取失败或当前账号无权查看，未保留旧资料。' });

  const find = (id: null | string) => list.value.items.find((item) => item.id === id);
  watch([focusId, list], showLinked);
  onReturn(() => void reads.renew(read));
  onDeactivated(stopShowing);
  void load();

  return {
    applied,
    current: computed(() => find(list.value.currentId)),
    failure: reads.failure,
    find,
    keyScope,
    keyword,
    list,
    load,
    loading: reads.busy,
    rows: computed(() =>
      list.value.items.filter(({ title }) => matchesKeyword([title], applied.value)),
    ),
    // Typing alone filters nothing: the rows follow the keyword as it was at the last search.
    search: () => {
      applied.value = keyword.value.trim();
    },
    show: ({ id }: Consultation) => {
      shownId.value = id;
    },
    shown: computed(() => find(shownId.value)),
    stopShowing,
  };

  // Without a key scope nothing is read. After a failure the old list is dropped, so that no
  // outdated consultation is acted on.
  async function load(): Promise<void> {
    if (!keyScope) return;
    await reads.start(read);
    if (reads.failure.value) list.value = NO_CONSULTATIONS;
  }

  async function read(isCurrent: () => boolean) {
    const answer = await listConsultationsApi(conversationId);
    if (!isConsultationListInScope(answer, conversationId, tenantId)) {
      throw new Error('Consultations of another conversation');
    }
    if (isCurrent()) list.value = answer;
  }

  function stopShowing() {
    shownId.value = '';
  }

  function showLinked() {
    const linked = focusId();
    // Before the first answer the link has to wait; the watcher on the list comes back here when
    // it arrives.
    if (!linked || list.value === NO_CONSULTATIONS) return;
    if (find(linked)) shownId.value = linked;
    options.onFocused();
  }
}
