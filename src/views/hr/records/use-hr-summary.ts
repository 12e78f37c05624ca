/*
 * Asks for one employee's attendance figures over a period and keeps them only as long as they
 * match what was asked. Any change to the employee or the period stops the running query and drops
 * the figures at once. Opening goes through the page's work guard and waits for its panels. The
 * directory and the figures load in two separate steps.
 */
import { reactive, ref, shallowRef, watch } from 'vue';

import { getAttendanceSummaryApi } from '@/api/hr/attendance';
import type { AttendanceSummary } from '@/api/hr/attendance';
import { failingWith } from '@/api/failures/failure-text';
import { useUserStore } from '@/framework/stores';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useStep } from '@/records/use-step';
import { shanghaiToday } from '@/shared/shanghai-time';

import type { HrLookups } from './use-hr-lookups';

function monthUntilToday() {
  const end = shanghaiToday();
  // The first eight characters are year and month with their dashes, so the 17th of a month gives
  // the 1st of the same month.
  return { end, start: `${end.slice(0, 8)}01` };
}

/** What is on record of an employee's days within a period. */
export function useHrSummary(options: {
  /** May look at others, too */
  anyone: () => boolean;
  lookups: HrLookups;
  work: PageWork;
}) {
  const { anyone, lookups, work } = options;
  const user = useUserStore();
  const open = ref(false);
  let usual = monthUntilToday();
  const asked = reactive({ ...usual, userId: '' });
  const summary = shallowRef<AttendanceSummary>();
  const people = useStep({ describe: failingWith('员工目录暂不可用。') });
  const step = useStep({
    describe: failingWith('考勤汇总未加载，请核对范围和不超过366天的期间。'),
    failure: people.failure,
  });

  // Found figures belong to the employee and the period that were asked for.
  watch(asked, forget, { flush: 'sync' });

  return {
    anyone,
    asked,
    clear,
    failure: step.failure,
    loading: step.busy,
    open,
    query,
    start,
    summary,
  };

  /** A chosen period stays for the next time. */
  function clear() {
    people.stop();
    open.value = false;
    forget();
  }

  function forget() {
    step.stop();
    summary.value = undefined;
  }

  function start(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      if (!(await work.panelsReady())) return;
      // Compared before `usual` is replaced: a period left at the default moves on with the
      // calendar, so 1 to 31 May becomes 1 to 3 June when opened on 3 June.
      const wasUsual = asked.end === usual.end && asked.start === usual.start;
      usual = monthUntilToday();
      // `Object.assign` skips `false`, which leaves a period of the user's own alone. The employee
      // goes back to the signed-in user either way.
      Object.assign(asked, wasUsual && usual, { userId: user.userInfo?.userId ?? '' });
      open.value = true;
      // Not awaited, so the dialog is open before the directory has arrived.
      if (anyone()) void people.start(() => lookups.loadDirectory());
    });
  }

  function query(): Promise<unknown> {
    summary.value = undefined;
    return step.start(async (isCurrent) => {
      const found = await getAttendanceSummaryApi(asked.userId, asked.start, asked.end);
      if (isCurrent()) summary.value = found;
    });
  }
}
