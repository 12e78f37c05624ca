/*
 * Holds the state and actions of three attendance panels: punching in or out, asking for a
 * summary, and importing a file of punches. Each takes the page's `work`, and each `start` runs
 * guarded, resets the page and waits for `panelsReady` before its panel opens. Punches and imports
 * are written through `work.complete`, and both offer a `reread` that finds out from fresh data
 * whether a write took effect. Answers that arrive late are dropped by asking `isCurrent` before
 * they are stored.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import {
  getAttendanceSummaryApi,
  importAttendanceFileApi,
  punchAttendanceApi,
} from '@/api/hr/attendance';
import type {
  AttendanceImportPreview,
  AttendanceSummary,
  Punch,
  PunchAction,
} from '@/api/hr/attendance';
import { takeOver } from '@/api/client/failure-marks';
import { failingWith } from '@/api/failures/failure-text';
import { hrInputErrorMessage } from '@/api/hr/failures';
import { listHrChoicesApi, listHrRecordsApi } from '@/api/hr/records';
import type { HrRecord } from '@/api/hr/records';
import { useUserStore } from '@/framework/stores';
import { KnownReason, TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { useStep } from '@/records/use-step';
import { shanghaiToday } from '@/shared/shanghai-time';

import type { HrLookups } from './use-hr-lookups';

const NOTHING_TO_PUNCH_TEXT = '今天没有可办理的下班卡，请检查上班记录、班次或已打下班卡状态。';
const describeDay = failingWith('当天打卡记录未加载，请刷新。');

/** Coming or going, on the clock of the service. */
export function useHrPunch(work: PageWork) {
  // Undefined while the panel is closed: `open` is computed from it, so setting it opens the panel
  // and `clear` closes it.
  const action = ref<PunchAction>();
  const shift = ref({ id: '', name: '' });
  const expectedVersion = ref<number>();
  const punch = usePageWrite<Punch>({ send: punchAttendanceApi, work });

  return {
    action,
    chooseShift,
    clear,
    confirm,
    findOpenDay,
    open: computed(() => action.value !== undefined),
    reread,
    shift,
    start,
  };

  function clear() {
    action.value = undefined;
    shift.value = { id: '', name: '' };
    expectedVersion.value = undefined;
    punch.discard();
  }

  /** Only looks: sent again, it would count at the time of looking. */
  async function reread(): ReturnType<Reread> {
    const query = { keyword: '', page: 1, scope: 'SELF', size: 100 } as const;
    const { items } = await listHrRecordsApi('ATTENDANCE', query);
    const day = items.find(({ data }) => data.day === shanghaiToday());
    // For coming in, a record of today is proof enough. For leaving it must also have an effective
    // time out, because the record was there before the punch.
    return day && (action.value === 'IN' || day.data.effectiveOut) ? TOOK_EFFECT : undefined;
  }

  /** With the record of the day for who is leaving. */
  function start(day?: HrRecord): Promise<void> {
    // The action is set only after the panels are ready, so a refusal leaves the panel closed. A
    // given day means leaving and brings its own shift and version; without one, the search for a
    // single shift runs unawaited and does not hold up the opening.
    return work.guarded(async () => {
      work.reset();
      work.report('');
      if (!(await work.panelsReady())) return;
      action.value = day ? 'OUT' : 'IN';
      expectedVersion.value = day?.version;
      const { shiftId, shiftName } = day?.data ?? {};
      if (day) shift.value = { id: String(shiftId), name: String(shiftName) };
      else void chooseOnlyShift();
    });
  }

  /** Whoever works in one shift alone has nothing to choose. */
  async function chooseOnlyShift(): Promise<void> {
    // Taken before the request, so that it tells afterwards whether the page has moved on in the
    // meantime.
    const isCurrent = work.isCurrent();
    // Two are enough to ask for, as the decision rests on `total`: with 1 the shift is chosen,
    // with 0 or 2 the user decides.
    const query = { keyword: '', page: 1, size: 2 };
    const found = await listHrChoicesApi('ATTENDANCE', 'SHIFT', query).catch(takeOver);
    const [only] = found?.total === 1 ? found.items : [];
    // A shift the user picked while the request was running is not overwritten.
    if (only && isCurrent() && !shift.value.id) chooseShift(only);
  }

  function chooseShift({ id, title }: HrRecord) {
    shift.value = { id, name: title };
  }

  // Looks for today's record that still offers PUNCH_OUT and hands it to `start`. Both a failed
  // request and an empty search throw a KnownReason, so the panel opens only when the read stands.
  async function findOpenDay(): Promise<void> {
    let found: HrRecord | undefined;
    const stands = await work.read(async () => {
      const query = { keyword: '', page: 1, scope: 'SELF', size: 100 } as const;
      const { items } = await listHrRecordsApi('ATTENDANCE', query).catch((error: unknown) => {
        throw new KnownReason(describeDay(error));
      });
      const today = shanghaiToday();
      found = items.find(
        ({ actions, data }) => data.day === today && actions.includes('PUNCH_OUT'),
      );
      if (!found) throw new KnownReason(NOTHING_TO_PUNCH_TEXT);
    });
    if (stands) await start(found);
  }

  // Without an action or a shift nothing is sent. The content is put together before
  // `work.complete`, so later changes to the refs do not reach it. Coming in has no version, and
  // the key is then left out altogether.
  async function confirm(): Promise<void> {
    const wanted = action.value;
    const { id: shiftId } = shift.value;
    if (!wanted || !shiftId) return;
    const version = expectedVersion.value;
    const content = { action: wanted, shiftId, ...(version && { expectedVersion: version }) };
    await work.complete(() => punch.send(content), '打卡已记录。');
  }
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
  const today = shanghaiToday();
  const open = ref(false);
  // The period starts on the first of the current month: '2026-12-15' is cut to '2026-12-' and
  // becomes '2026-12-01'. Today is read once, when the composable is set up.
  const asked = reactive({ end: today, start: `${today.slice(0, 8)}01`, userId: '' });
  const summary = shallowRef<AttendanceSummary>();
  const people = useStep({ describe: failingWith('员工目录暂不可用。') });
  // Sharing the failure of `people` lets the one `failure` that is returned tell of the directory
  // as well as of the summary.
  const step = useStep({
    describe: failingWith('考勤汇总未加载，请核对范围和不超过366天的期间。'),
    failure: people.failure,
  });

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

  /** The period stays for the next time. */
  function clear() {
    people.stop();
    step.stop();
    open.value = false;
    summary.value = undefined;
  }

  function start(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      if (!(await work.panelsReady())) return;
      // Every opening goes back to the signed-in user, even though the period is kept.
      asked.userId = user.userInfo?.userId ?? '';
      open.value = true;
      // The directory is loaded only for those who may look at others, and the panel does not wait
      // for it.
      if (anyone()) void people.start(() => lookups.loadDirectory());
    });
  }

  function query(): Promise<unknown> {
    // Cleared before asking, so that the former result does not stand beside a new person or
    // period.
    summary.value = undefined;
    return step.start(async (isCurrent) => {
      const found = await getAttendanceSummaryApi(asked.userId, asked.start, asked.end);
      if (isCurrent()) summary.value = found;
    });
  }
}

/** A file of punches: checked first, then taken as it was checked. */
export function useHrImport(work: PageWork) {
  const open = ref(false);
  const device = ref('manual-import');
  const file = shallowRef<File>();
  // Belongs to the present file and device alone; changing either one empties it, and without it
  // nothing can be confirmed.
  const preview = shallowRef<AttendanceImportPreview>();
  const describe = failingWith('考勤文件预检未完成，请核对格式、员工、班次和导入权限。');
  // A message about the input itself comes first; the general text is the fallback.
  const step = useStep({ describe: (error) => hrInputErrorMessage(error) || describe(error) });

  return {
    check,
    chooseFile,
    clear,
    confirm,
    device,
    failure: step.failure,
    file,
    loading: step.busy,
    nameDevice,
    open,
    preview,
    reread,
    start,
  };

  function clear() {
    step.stop();
    open.value = false;
    file.value = undefined;
    preview.value = undefined;
  }

  function start(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      open.value = await work.panelsReady();
    });
  }

  /** What was checked was another file. */
  function chooseFile(chosen: File) {
    file.value = chosen;
    forget();
  }

  /** The rows were checked for the former source. */
  function nameDevice(code: string) {
    device.value = code;
    forget();
  }

  // The step is stopped as well, so that a check still running for the former file or device does
  // not fill the preview again.
  function forget() {
    step.stop();
    preview.value = undefined;
  }

  async function check(): Promise<void> {
    const chosen = file.value;
    if (!chosen || work.busy.value) return;
    preview.value = undefined;
    await step.start(async (isCurrent) => {
      const found = await importAttendanceFileApi(chosen, device.value);
      if (isCurrent()) preview.value = found;
    });
  }

  // A single invalid row holds back the whole file.
  async function confirm(): Promise<void> {
    if (!preview.value || preview.value.invalid > 0) return;
    await work.complete(send, '考勤事件已导入。');
  }

  function send(): Promise<unknown> {
    const chosen = file.value;
    const checked = preview.value;
    if (!chosen || !checked) throw new Error('No checked file to import');
    // The hash from the check is what makes this call an import; the same call without it only
    // checks.
    return importAttendanceFileApi(chosen, device.value, checked.fileHash);
  }

  /** Only looks: what has been taken since is told differently by the same check. */
  async function reread(): ReturnType<Reread> {
    const chosen = file.value;
    const checked = preview.value;
    if (!work.blocked.value || !chosen || !checked) return undefined;
    const found = await importAttendanceFileApi(chosen, device.value);
    // Rows are compared by position, which works because the same file is checked again for the
    // same device.
    const changed = found.rows.filter(
      ({ explanation }, nth) => explanation !== checked.rows[nth]?.explanation,
    );
    preview.value = found;
    // Must come first, as a file without rows would otherwise count as wholly changed. Of three
    // rows, none changed gives undefined, all three give TOOK_EFFECT, and one or two give the
    // empty text.
    if (changed.length === 0) return undefined;
    return changed.length === found.rows.length ? TOOK_EFFECT : '';
  }
}
