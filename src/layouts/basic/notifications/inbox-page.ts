/*
 * Holds one page of notifications, reads it on a timer and runs the user's writes on it. A shared
 * busy flag keeps loads and writes apart, and a successful change of state is followed by a new
 * load. A change of owner or grant ends the turn, so answers for the former user are dropped.
 * Unread totals go to the inbox store with each list that is still current. While the document is
 * hidden nothing is read, and its return starts the reading again.
 */
import { onMounted, onScopeDispose, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import {
  listNotificationPreferencesApi,
  listSiteNotificationsApi,
  setSiteNotificationBatchStateApi,
  setSiteNotificationStateApi,
  updateNotificationPreferenceApi,
} from '@/api/notifications';
import type {
  NotificationPreference,
  SiteNotification,
  SiteNotificationPage,
} from '@/api/notifications';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { createTurns } from '@/shared/late-answers';
import { pageAfterEmptyResult } from '@/shared/paging';

import { useNotificationInboxStore } from './notification-inbox';

export const INBOX_PAGE_SIZE = 20;
const usualPause = 30_000;
const pauseAfterFailure = 60_000;

type NextState = 'ARCHIVED' | 'READ';

/** One page of site notifications, read again while it is open; one load or command at a time. */
export function useInboxPage(options: {
  /** Runs beside every load. */
  onLoad(): void;
  owner: Ref<string>;
  withPreferences: boolean;
}) {
  const inbox = useNotificationInboxStore();
  const page = shallowRef<SiteNotificationPage>();
  const preferences = shallowRef<NotificationPreference[]>([]);
  const pageNumber = ref(1);
  const busy = ref(false);
  const failed = ref(false);
  /** What is shown is older than the last command, which took effect. */
  const outdated = ref(false);

  /** One for each user and grant */
  const turns = createTurns();
  let timer: ReturnType<typeof setTimeout> | undefined;

  watch([options.owner, navigationSnapshot], restart);
  onMounted(() => {
    document.addEventListener('visibilitychange', onVisibility);
    // The panel stands before it reads.
    timer = setTimeout(restart);
  });
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', onVisibility);
    clearTimeout(timer);
    turns.end();
  });

  // Busy is cleared here although a request may still be out: with its turn ended, that request
  // returns without touching the flag, and the new load would otherwise be refused.
  function restart() {
    turns.end();
    inbox.scope(options.owner.value);
    page.value = undefined;
    preferences.value = [];
    pageNumber.value = 1;
    busy.value = false;
    failed.value = false;
    void load();
  }

  async function load() {
    const owner = options.owner.value;
    // Returns without scheduling. A new owner, the visibility event or the end of the running
    // request sets the reading going again.
    if (!owner || document.hidden || busy.value) return;
    const isCurrent = turns.current();
    busy.value = true;
    failed.value = false;
    outdated.value = false;
    options.onLoad();
    let lastPage: null | number = null;
    try {
      // The service counts pages from 0 and the panel from 1, so page 2 is asked for as 1.
      const [list, chosen] = await Promise.all([
        listSiteNotificationsApi(pageNumber.value - 1, INBOX_PAGE_SIZE),
        options.withPreferences ? listNotificationPreferencesApi() : [],
      ]);
      if (!isCurrent()) return;
      page.value = list;
      preferences.value = chosen;
      inbox.observed(owner, list.unreadCount, list.partialSources);
      const asked = { current: pageNumber.value, pageSize: INBOX_PAGE_SIZE };
      // With 20 per page, archiving the only entry of page 2 leaves a total of 20 and an empty
      // list; the answer is then page 1.
      lastPage = pageAfterEmptyResult(asked, list.total, list.items.length);
    } catch {
      if (isCurrent()) failed.value = true;
    }
    if (!isCurrent()) return;
    // Released before the next step, because showPage loads at once and a load returns while busy.
    busy.value = false;
    // The last page was archived away.
    if (lastPage) showPage(lastPage);
    else schedule();
  }

  function schedule() {
    clearTimeout(timer);
    // No timer runs for a hidden page; onVisibility loads when it is back.
    if (document.hidden) return;
    const pause = failed.value ? pauseAfterFailure : usualPause;
    // A command that runs when the time comes only puts the load off.
    timer = setTimeout(() => (busy.value ? schedule() : void load()), pause);
  }

  function onVisibility() {
    // Runs on hiding as well: the timer is cleared and the load returns at once, which stops the
    // polling.
    clearTimeout(timer);
    if (busy.value) schedule();
    else void load();
  }

  function showPage(number: number) {
    pageNumber.value = number;
    void load();
  }

  /** Runs one write; tells whether it was done while the panel still shows the same user's. */
  async function run(write: () => Promise<unknown>): Promise<boolean> {
    // A write during a load or another write is not queued; it is refused, and the caller gets
    // false.
    if (busy.value) return false;
    const isCurrent = turns.current();
    busy.value = true;
    failed.value = false;
    outdated.value = false;
    try {
      await write();
    } catch {
      if (isCurrent()) failed.value = true;
    }
    // After a change of user the result is false even if the write succeeded, so no reload follows
    // for the wrong list.
    if (!isCurrent()) return false;
    busy.value = false;
    return !failed.value;
  }

  async function setState(notification: SiteNotification, state: NextState) {
    if (await run(() => setSiteNotificationStateApi(notification, state))) await reload();
  }

  /** The panel is gone by the time of the answer, and nobody waits for it. */
  function noteFollowed(notification: SiteNotification) {
    if (notification.state !== 'UNREAD') return;
    const owner = options.owner.value;
    setSiteNotificationStateApi(notification, 'READ').then(
      () => inbox.refresh(owner, true),
      () => undefined,
    );
  }

  async function setBatchState(state: NextState) {
    if (!page.value) return;
    // The cutoff comes from the page on show, so the command refers to the list as the user has
    // seen it and not to a later one.
    const { cutoff, cutoffSequence } = page.value;
    const write = () => setSiteNotificationBatchStateApi(cutoff, cutoffSequence, state);
    if (await run(write)) await reload();
  }

  async function reload() {
    await load();
    // The write has succeeded by now. A failed load after it therefore means an old list, not a
    // failed command, and load itself has just reset this flag.
    outdated.value = failed.value;
  }

  async function switchPreference(preference: NotificationPreference, enabled: boolean) {
    await run(async () => {
      // A second check is needed inside the write, since run looks at the turn only after this
      // function has already changed the list.
      const isCurrent = turns.current();
      const stored = await updateNotificationPreferenceApi(preference, enabled);
      if (!isCurrent()) return;
      // The stored answer replaces the entry of its category, so the switch shows what the service
      // has kept and not what was asked.
      preferences.value = preferences.value.map((entry) =>
        entry.category === stored.category ? stored : entry,
      );
    });
  }

  return {
    busy,
    failed,
    load,
    noteFollowed,
    outdated,
    page,
    pageNumber,
    preferences,
    setBatchState,
    setState,
    showPage,
    switchPreference,
  };
}
