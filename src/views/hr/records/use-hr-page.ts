/*
 * Assembles the page for one kind of HR records and returns its list, dialogs and actions as one
 * object. The list and most dialogs work through one shared `work` object, through which a busy or
 * blocked state in one is known to the others. `act` sends a row's action key to the part that
 * handles it, and `request` begins a new record here or passes it on when it belongs to another
 * kind. Loading the list begins during setup, whereas a request that the page was opened with
 * waits until it is mounted.
 */
import { computed, onMounted, ref } from 'vue';
import type { Ref } from 'vue';

import { composeFailureText, failingWith, salesFailureReason } from '@/api/failures/failure-text';
import { getHrPersonalStateApi } from '@/api/hr/attendance';
import type { HrPersonalState } from '@/api/hr/attendance';
import { hrInputErrorMessage } from '@/api/hr/failures';
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { hrDomainOf, mayCreateHrRecord } from '@/api/hr/record-rights';
import { listHrRecordsApi } from '@/api/hr/records';
import type { HrRecord, HrScope } from '@/api/hr/records';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { usePageWork } from '@/records/desktop/use-page-work';
import { useQueriedList } from '@/records/desktop/use-queried-list';

import { mayLeave } from '../may-leave';
import { valuesOfLink } from './hr-links';
import { useHrAction } from './use-hr-action';
import { useHrDrawer } from './use-hr-drawer';
import { useHrImport } from './use-hr-import';
import { useHrHistory, useHrReveal } from './use-hr-looks';
import { useHrLookups } from './use-hr-lookups';
import { useHrPunch } from './use-hr-punch';
import { useHrSummary } from './use-hr-summary';
import { useLinkPicker } from './use-link-picker';

const DROP_QUESTION: [string] = ['资料尚未保存，确定放弃修改？'];
const describeList = failingWith('人事列表未加载，请核对菜单授权和服务状态。');
const REFUSED_TEXT = '当前账号不能执行此操作，或资料已有变化，请刷新核对。';
const describeOpenWrite = failingWith('操作结果未确认，请刷新最新状态后重新打开；不会自动重发。');

/** A request that is begun on the list of another kind, or a record that a link names. */
export interface HrRequest {
  /** The day that the request is about */
  attendance?: HrRecord;
  entityId?: string;
  kind: HrRecordKind;
}

export type HrPage = ReturnType<typeof useHrPage>;

const emptyFilters = () => ({ keyword: '', scope: 'ALL' as HrScope, status: '' });

/** One kind of HR records: the list, the open record, and everything that is done with it. */
export function useHrPage(options: {
  kind: HrRecordKind;
  loadPanels: () => Promise<unknown>;
  /** Leads to the kind of a request. */
  onRequest: (request: HrRequest) => void;
  /**
   * Owned by the caller and written here after a list load, so the caller sees the refreshed
   * state.
   */
  personal: Ref<HrPersonalState>;
  /** With what the page was opened for */
  request?: HrRequest;
}) {
  const { kind, personal } = options;
  const { path } = hrDomainOf(kind);
  const ofAttendance = path === '/hr/attendance';
  // The permission is looked up for this kind's path at the time of the call, so the same code may
  // be granted on one page and not on another.
  const holds = (code: string) => hasMenuPermission(navigationSnapshot.value, path, code);

  const work = usePageWork({
    describeWrite,
    // `list` and the parts below are created later and themselves need `work`, so both are given
    // as functions. Reading them before setup has reached their declarations would throw.
    list: () => list,
    loadPanels: options.loadPanels,
    parts: () => [drawer, action, punch, importer, summary, reveal, history, picker],
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
  });
  const forbidden = ref(false);
  const queried = useQueriedList({
    emptyFilters,
    async fetch({ keyword, status, ...query }) {
      // The keyword ' Li ' is sent as 'Li', and an empty status adds no key to the query.
      const asked = { ...query, keyword: keyword.trim(), ...(status && { status }) };
      // On attendance pages the personal state is read along with the rows, so both change
      // together and a failure of either fails the load. Other pages pass on the state they have.
      const [page, state] = await Promise.all([
        listHrRecordsApi(kind, asked),
        ofAttendance ? getHrPersonalStateApi() : personal.value,
      ]);
      return { ...page, page: query.page, size: query.size, state };
    },
    // A 403 is kept as a state of the list; a later successful load takes it back.
    onFailed: (error) => (forbidden.value = definiteFailureStatus(error) === 403),
    onLoaded({ state }) {
      forbidden.value = false;
      personal.value = state;
    },
    // The list itself says that it is not for this user.
    work: {
      ...work,
      // Needs `onFailed` to have set `forbidden` beforehand, because the flag decides whether a
      // message or an empty text is reported.
      reportRead: (error) => work.report(forbidden.value ? '' : describeList(error)),
    },
  });
  const list = { ...queried, forbidden };
  const lookups = useHrLookups(kind);
  // The state is passed as a function, so the drawer reads the value of the moment and not the one
  // from setup.
  const drawer = useHrDrawer({ kind, lookups, personal: () => personal.value, work });
  const action = useHrAction({ work });
  const reveal = useHrReveal(work);
  const history = useHrHistory(work);
  const picker = useLinkPicker(kind);
  const punch = useHrPunch({ personal: () => personal.value, work });
  const importer = useHrImport(work);
  const summary = useHrSummary({ anyone: () => holds('CRM_HR_ATTENDANCE_MANAGE'), lookups, work });

  const creatable = computed(() => mayCreateHrRecord(kind, holds, personal.value));

  void list.load(1);
  // `begin` does not look at the request's kind, so the caller must have opened the page of the
  // matching kind.
  onMounted(() => options.request && void begin(options.request));

  return {
    act,
    action,
    canLeave: () => mayLeave(work),
    creatable,
    drawer,
    history,
    holds,
    importer,
    kind,
    list,
    lookups,
    ofAttendance,
    personal,
    picker,
    punch,
    request,
    reveal,
    summary,
    work,
  };

  function act(record: HrRecord, key: string): Promise<void> {
    switch (key) {
      case 'edit':
      case 'view':
        // Both keys open the same drawer; the second argument alone makes it editable.
        return drawer.show(record.id, key === 'edit');
      case 'history':
        return history.start(record.id);
      case 'PUNCH_OUT':
        return punch.start(record);
      case 'REQUEST_CORRECTION':
        return request({ attendance: record, kind: 'CORRECTION' });
      case 'REVEAL':
        return reveal.start(record.id);
      // Keys not listed above, such as SUBMIT or EVALUATE, are steps that `useHrAction` explains
      // and sends.
      default:
        return action.start(record.id, key);
    }
  }

  /** Requests have a list of their own, where the new one is then found. */
  function request(wanted: HrRequest): Promise<void> {
    return work.guarded(() => (wanted.kind === kind ? begin(wanted) : options.onRequest(wanted)));
  }

  async function begin({ attendance, entityId }: HrRequest): Promise<void> {
    // A named record takes precedence over an attendance day and is opened for viewing only.
    if (entityId) return drawer.show(entityId, false);
    const values = attendance && valuesOfLink('attendanceId', attendance).values;
    // Without a day the argument is undefined and the form starts without given values. With one,
    // its id is written last and so wins over a value of the same name.
    await drawer.startNew(attendance && { ...values, attendanceId: attendance.id });
    // Starting may end without an open drawer; naming the link then would leave a label behind in
    // a closed one.
    if (attendance && drawer.open.value) drawer.nameLink('attendanceId', attendance);
  }
}

/** Input that the service refuses is explained by the service. */
function describeWrite(error: unknown): string {
  const input = hrInputErrorMessage(error);
  if (input) return input;
  // Without a definite status the write may still have gone through, so this has to be decided
  // before the text that speaks of a refusal.
  if (definiteFailureStatus(error) === undefined) return describeOpenWrite(error);
  return composeFailureText(REFUSED_TEXT, salesFailureReason(error), '');
}
