/*
 * Turns the state held by the sharing page into what is shown for the open event. Facts, receivers
 * and the lock are computed from that state, so they follow each load or save without being
 * called. Only the search word is held here, and it narrows the receivers that are handed out.
 */
import { computed, ref, watch } from 'vue';

import type { OfficeEvent } from '@/api/office/events';
import { useUserStore } from '@/framework/stores';
import { useTakenTime } from '@/records/use-taken-time';
import { isLongList, matchesKeyword } from '@/shared/search-text';

import { eventCreatorName, participationLabel, receiversOf } from './sharing-rules';
import type { SharingPage } from './use-sharing-page';

/** What both faces tell of the open event: its facts, and whom it can be shared with. */
export function useSharedFacts(page: SharingPage, spanOf: (event: OfficeEvent) => string) {
  const { canAnswer, canShare, event, members, participation, participations } = page.shared;
  const { saved, unconfirmed } = page.shared;
  const user = useUserStore();
  const locked = computed(() => page.work.saving.value || unconfirmed.value);
  /** What keeps the invitation from being accepted */
  const taken = useTakenTime({
    // Without a span there is nothing to compare. One is given only while the user can answer and
    // has not accepted; any other answer, or none yet, still yields it.
    span() {
      const answers = canAnswer.value && participation.value?.responseStatus !== 'ACCEPTED';
      return answers && event.value ? [event.value.startAt, event.value.endAt] : undefined;
    },
  });

  const facts = computed(() => {
    if (!event.value) return [];
    const { cancelReason, description, location, status } = event.value;
    const { displayName, userId = '', username } = user.userInfo ?? {};
    const self = { displayName, userId: String(userId), username };
    return [
      { label: '时间', value: spanOf(event.value) },
      { label: '创建者', value: eventCreatorName(event.value, self) },
      { label: '地点', value: location },
      { label: '说明', value: description },
      ...(status === 'CANCELLED' ? [{ label: '已取消', value: cancelReason }] : []),
      ...(participation.value
        ? [{ label: '我的回应', value: participationLabel(participation.value.responseStatus) }]
        : []),
    ];
  });
  // Receivers are worked out in full first and filtered by the search word afterwards, so that
  // searchable can count them all.
  const receivers = computed(() =>
    receiversOf(
      event.value?.ownerUserId ?? '',
      members.value,
      saved.value,
      participations.value,
    ).map((receiver) => {
      const { userId } = receiver;
      // Goes by the saved list: a person not on it gets an empty answer, and is fixed once the
      // event is no longer SCHEDULED.
      const invited = saved.value.includes(userId);
      const own = participations.value.find((entry) => entry.participantUserId === userId);
      return {
        ...receiver,
        answer: invited ? participationLabel(own?.responseStatus) : '',
        // A cancelled event can only lose receivers.
        fixed: !canShare.value || locked.value || (event.value?.status !== 'SCHEDULED' && !invited),
      };
    }),
  );

  const sought = ref('');
  // Watches the id, not the event, so a reload of the same event keeps the word.
  watch(
    () => event.value?.id,
    () => (sought.value = ''),
  );
  const found = computed(() =>
    receivers.value.filter(({ label }) => matchesKeyword([label], sought.value)),
  );
  // Measured on the whole list; counting the found ones could take the search field away while
  // someone types in it.
  const searchable = computed(() => isLongList(receivers.value));

  return { facts, locked, receivers: found, searchable, sought, taken };
}
