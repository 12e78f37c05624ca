/*
 * Handles the user's own punches for arriving and leaving. `start` without a day record prepares
 * an arrival, and with one a departure that takes over its shift and version. `arrive` and
 * `findOpenDay` first look at today's records and then lead into `start`, after which `confirm`
 * sends the punch. After a write of unknown outcome, `reread` judges by today's record whether it
 * took effect.
 */
import { computed, ref } from 'vue';

import { punchAttendanceApi } from '@/api/hr/attendance';
import type { HrPersonalState, Punch, PunchAction } from '@/api/hr/attendance';
import { takeOver } from '@/api/client/failure-marks';
import { failingWith } from '@/api/failures/failure-text';
import { listHrChoicesApi, listHrRecordsApi } from '@/api/hr/records';
import type { HrRecord } from '@/api/hr/records';
import { KnownReason, TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { shanghaiToday } from '@/shared/shanghai-time';

const NOTHING_TO_PUNCH_TEXT = '今天没有可办理的下班卡，请检查上班记录、班次或已打下班卡状态。';
const HERE_ALREADY_TEXT = '今天已有上班记录。';
const describeDay = failingWith('当天打卡记录未加载，请刷新。');

/** Coming or going, on the clock of the service. */
export function useHrPunch(options: { personal: () => HrPersonalState; work: PageWork }) {
  const { personal, work } = options;
  // Also tells whether the dialog is open: undefined means closed.
  const action = ref<PunchAction>();
  const shift = ref({ id: '', name: '' });
  const expectedVersion = ref<number>();
  const punch = usePageWrite<Punch>({ send: punchAttendanceApi, work });

  return {
    action,
    arrive,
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
    const day = await readOwnDay();
    // An arrival is proven by the record of the day alone. A departure also needs `effectiveOut`,
    // since the record already existed before leaving.
    return day && (action.value === 'IN' || day.data.effectiveOut) ? TOOK_EFFECT : undefined;
  }

  async function readToday(): Promise<HrRecord[]> {
    const query = { keyword: '', page: 1, scope: 'SELF', size: 100 } as const;
    const { items } = await listHrRecordsApi('ATTENDANCE', query);
    // The day is taken from Shanghai time once the answer is there, so the browser's own time zone
    // does not shift it.
    const today = shanghaiToday();
    return items.filter(({ data }) => data.day === today);
  }

  /** Whoever enters days of colleagues may be answered with those, too. */
  async function readOwnDay(): Promise<HrRecord | undefined> {
    const { subjectId } = personal();
    return (await readToday()).find(({ subjectUserId }) => subjectUserId === subjectId);
  }

  /** Nobody comes twice a day. */
  async function arrive(): Promise<void> {
    // A record found for today throws its reason inside the read, which is meant to keep `start`
    // from running.
    const stands = await work.read(async () => {
      if (await readOwnDay().catch(takeOver)) throw new KnownReason(HERE_ALREADY_TEXT);
    });
    if (stands) await start();
  }

  /** With the record of the day for who is leaving. */
  function start(day?: HrRecord): Promise<void> {
    return work.guarded(async () => {
      // Done before the fields are filled, because a reset that reaches this part would otherwise
      // wipe them.
      work.reset();
      work.report('');
      if (!(await work.panelsReady())) return;
      action.value = day ? 'OUT' : 'IN';
      // Taken from the record that was looked at, so the punch names the version it is based on;
      // an arrival has none.
      expectedVersion.value = day?.version;
      const { shiftId, shiftName } = day?.data ?? {};
      if (day) shift.value = { id: String(shiftId), name: String(shiftName) };
      else void chooseOnlyShift();
    });
  }

  /** Whoever works in one shift alone has nothing to choose. */
  async function chooseOnlyShift(): Promise<void> {
    // Taken before the request, so that the answer can be recognised as outdated if the user has
    // moved on.
    const isCurrent = work.isCurrent();
    // Two rows are enough, as only a total of exactly 1 counts; with 0 or 5 shifts `only` stays
    // undefined.
    const query = { keyword: '', page: 1, size: 2 };
    const found = await listHrChoicesApi('ATTENDANCE', 'SHIFT', query).catch(takeOver);
    const [only] = found?.total === 1 ? found.items : [];
    // A shift picked by hand while the request was running is kept.
    if (only && isCurrent() && !shift.value.id) chooseShift(only);
  }

  function chooseShift({ id, title }: HrRecord) {
    shift.value = { id, name: title };
  }

  async function findOpenDay(): Promise<void> {
    // Declared outside, because `work.read` returns only whether the reading stands and the record
    // is needed afterwards.
    let found: HrRecord | undefined;
    const stands = await work.read(async () => {
      const days = await readToday().catch((error: unknown) => {
        throw new KnownReason(describeDay(error));
      });
      // The record's own actions decide, so a day that does not offer PUNCH_OUT is passed over.
      found = days.find(({ actions }) => actions.includes('PUNCH_OUT'));
      if (!found) throw new KnownReason(NOTHING_TO_PUNCH_TEXT);
    });
    if (stands) await start(found);
  }

  async function confirm(): Promise<void> {
    const wanted = action.value;
    const { id: shiftId } = shift.value;
    if (!wanted || !shiftId) return;
    const version = expectedVersion.value;
    // An arrival sends just action and shift; leaving on a record of version 3 adds
    // `expectedVersion: 3`.
    const content = { action: wanted, shiftId, ...(version && { expectedVersion: version }) };
    await work.complete(() => punch.send(content), '打卡已记录。');
  }
}
