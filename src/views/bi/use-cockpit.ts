/*
 * Holds the state of the cockpit and drives what it reads, exports and opens. `conditions` is what
 * the user edits, while `shown` keeps the results with a copy of the conditions they were read
 * for; comparing the two tells whether a query is pending. Choices change the conditions and go
 * through run, which checks them and starts read, and read stores an answer only while it is
 * current. start empties the page and begins anew when rights change, and readAgain renews what is
 * shown. `reading` covers the figures and `work` the drawers, export and writes; while either is
 * busy, new choices are refused.
 */
import { computed, reactive, shallowRef, watch } from 'vue';

import { exportBiReportApi, getBiCatalogApi } from '@/api/bi/bi-analytics';
import type { BiMetricDefinition } from '@/api/bi/bi-analytics';
import { isValidBiQuery } from '@/api/bi/bi-query';
import { hasAdminRole } from '@/framework/access/admin-role';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { accessibleLocation } from '@/framework/access/palisk-routes';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { useAccessStore, useUserStore } from '@/framework/stores';
import { toServerDataScope, widestDataScope } from '@/framework/auth/data-scope-tiers';
import { toServerDataScopes, useDataScope } from '@/records/data-scope';
import { useAssignmentMembers } from '@/records/sales';
import { usePageWork } from '@/records/desktop/use-page-work';
import { usePageTools } from '@/records/use-page-tools';
import { useStep } from '@/records/use-step';
import { copyContent, sameContent } from '@/shared/same-content';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import { biFailureText, biWriteFailureText } from './bi-labels';
import {
  beginBoard,
  beginDomain,
  conditionSummary,
  firstConditions,
  isOfficeView,
  presentMonth,
  turnMonth,
} from './cockpit-conditions';
import type { BiBoard, BiConditions } from './cockpit-conditions';
import { readBoard } from './cockpit-results';
import type { AskedTodos, BiResults } from './cockpit-results';
import { biDrillRoute } from './drill-route';
import type { CountedRecord } from './drill-route';
import { useMetricDetails } from './use-metric-details';
import { useMonthTargets } from './use-month-targets';

const PAGE = '/bi/reports';
const RANGE_TEXT = '请选择有效起止日（结束日不含、最多366日）和三位币种。';

export type Cockpit = ReturnType<typeof useCockpit>;

/** Seven boards over one query: what is asked for, what was read for it, and what opens over it. */
export function useCockpit(loadPanels: () => Promise<unknown>) {
  const access = useAccessStore();
  const user = useUserStore();
  const { open } = usePageTools(PAGE);
  const { tiers } = useDataScope();
  const people = useAssignmentMembers();

  // The month at the last look, by which readAgain tells which one has ended since.
  let month = presentMonth();
  const conditions = reactive(firstConditions(month));
  const todos = reactive<AskedTodos>({ page: 1, type: '' });
  const catalogue = shallowRef<readonly BiMetricDefinition[]>([]);
  /** The results with the conditions that they were read for */
  const shown = shallowRef<{ conditions: BiConditions; results: BiResults }>();

  const holds = (button: string) => hasMenuPermission(navigationSnapshot.value, PAGE, button);
  const mayRead = computed(() => holds('CRM_BI_READ'));
  // Builds on the right to read, as managing targets does, so losing that right takes these away
  // too.
  const mayExport = computed(() => mayRead.value && holds('CRM_BI_EXPORT'));
  const administrator = computed(() => hasAdminRole(user.userInfo?.roles));
  const mayManage = computed(
    () => mayRead.value && administrator.value && holds('CRM_BI_TARGET_MANAGE'),
  );

  // Some of these functions refer to constants declared further down, such as reading, details and
  // targets. That works because the names are looked up when the functions are called, which must
  // not happen before the constants are set.
  const work = usePageWork({
    describeRead: biFailureText,
    describeWrite: biWriteFailureText,
    list: () => ({ load: run, loading: reading.busy, renew: readAgain }),
    loadPanels,
    parts: () => [targets.drawer, targets.history, details, summary],
    questions: {
      drop: ['关闭未保存的目标表单？'],
      leave: ['放弃尚未保存的内容并离开？'],
    },
  });
  const reading = useStep({ describe: biFailureText });
  const busy = computed(() => reading.busy.value || work.busy.value);
  const details = useMetricDetails(work);
  const targets = useMonthTargets({
    conditions,
    // Stays empty on boards whose results hold no targets.
    listed: () => shown.value?.results.targets ?? [],
    mayManage,
    people,
    work,
  });
  const summary = useSummaryDrawer();

  // Undefined where the results hold no report, as on the boards about whole months. Whether it is
  // an office figure goes by the conditions that were read, not by those being edited.
  const figure = computed(() => {
    const { conditions: asked, results } = shown.value ?? {};
    return asked && results?.report && { office: isOfficeView(asked), report: results.report };
  });
  const summaryOf = (about: BiConditions) => conditionSummary(about, people.nameOf);

  // Has to follow the constants above: start is hoisted, but work, reading and the others it
  // reaches are not.
  start();
  useLastingPage();
  onReturn(readAgain);
  // The rights that the user has by now.
  watch(() => [...tiers.value, mayRead.value, administrator.value].join(), start);

  return {
    administrator,
    applied: computed(() => (shown.value ? summaryOf(shown.value.conditions) : '')),
    busy,
    catalogue,
    chooseBoard: (board: BiBoard) => choose(() => beginBoard(conditions, board)),
    chooseDomain: (domain: BiConditions['domain']) => choose(() => beginDomain(conditions, domain)),
    chooseMetric,
    clearFilters,
    conditions,
    details,
    drill,
    exportReport,
    /** Why there are no figures */
    failure: reading.failure,
    loading: reading.busy,
    mayExport,
    mayManage,
    mayRead,
    members: people.options,
    /** Also those who left: their figures stay. */
    owners: people.everybody,
    nameOf: people.nameOf,
    namesMissing: people.unavailable,
    pending: computed(() => !sameContent(conditions, shown.value?.conditions)),
    results: computed(() => shown.value?.results ?? {}),
    run,
    scopes: computed(() => toServerDataScopes(tiers.value)),
    showDetails,
    shown,
    state: computed(() => summaryOf(conditions)),
    summary,
    targets,
    todos,
    work,
  };

  /** Also with other rights than before: nothing that was read with those stays. */
  function start(): void {
    // Both are stopped before anything is cleared, as run further down refuses to begin while
    // either is busy.
    work.restart();
    reading.stop();
    shown.value = undefined;
    catalogue.value = [];
    // Filters chosen under the former rights are dropped and the scope becomes the widest that the
    // present ones give; range, currency and dimension stay.
    const { owner: _, source: __, status: ___, ...query } = conditions.query;
    const scope = toServerDataScope(widestDataScope(tiers.value));
    conditions.query = { ...query, scope };
    if (!mayRead.value) return;
    void run();
    void people.load();
  }

  /** True once the figures stand. */
  async function run(): Promise<boolean> {
    if (!mayRead.value || busy.value) return false;
    // Checked before anything is reset, so a wrong range leaves the figures in view as they are.
    if (!isValidBiQuery(conditions.query)) {
      work.report(RANGE_TEXT);
      return false;
    }
    work.reset();
    if (!sameContent(conditions, shown.value?.conditions)) todos.page = 1;
    return reading.start(read, fail);
  }

  /** What is typed but was not queried does not count yet. */
  function readAgain(): void {
    if (!mayRead.value) return;
    const ended = month;
    month = presentMonth();
    // A copy, because turnMonth changes what it is given and `shown` has to go on describing the
    // figures in view until new ones arrive.
    const asked = copyContent(shown.value?.conditions ?? conditions);
    // The edited conditions move along with the asked ones; otherwise an untouched form would
    // count as pending after the turn of the month.
    for (const about of [asked, conditions]) turnMonth(about, ended, month);
    void reading.renew((isCurrent) => read(isCurrent, asked), fail);
  }

  // run leaves `about` out and so reads the edited conditions; readAgain passes those of the
  // figures in view.
  async function read(isCurrent: () => boolean, about: BiConditions = conditions): Promise<void> {
    // Edits made during the read reach neither the requests nor what is stored with the results.
    const asked = copyContent(about);
    // The catalogue is requested only while it is empty, and is kept until start clears it.
    const [results, known] = await Promise.all([
      readBoard(asked, { ...todos }),
      catalogue.value.length > 0 ? catalogue.value : getBiCatalogApi(),
    ]);
    // An overtaken answer changes nothing, not even the catalogue.
    if (!isCurrent()) return;
    catalogue.value = known;
    shown.value = { conditions: asked, results };
    // readTodos may have fallen back to an earlier page, and the page number has to follow.
    if (results.todos) todos.page = results.todos.page;
    // A read that fails or is overtaken does not get here, so it leaves the block in place.
    if (!work.blocked.value) return;
    // Whatever became of a write is on the page by now.
    work.blocked.value = false;
    work.report('');
  }

  function fail(error: unknown): void {
    // The former figures go as well, also after a failed renewal, so they do not stand beside the
    // failure.
    shown.value = undefined;
    reading.failure.value = biFailureText(error);
  }

  /** Figures of another kind do not stay in view while these are read. */
  function choose(change: () => void): void {
    // Asked before the change: run would refuse while busy, and the new conditions would be left
    // without figures.
    if (busy.value) return;
    change();
    shown.value = undefined;
    todos.page = 1;
    void run();
  }

  function chooseMetric(metric: string): void {
    if (busy.value) return;
    conditions.metric = metric;
    const known = catalogue.value.find(({ code }) => code === metric);
    // A metric that cannot be split by owner, or that the catalogue lacks, is asked for without
    // groups; the dimension of the previous metric might not be on offer.
    conditions.query.dimension = known?.dimensions.includes('OWNER') ? 'OWNER' : 'NONE';
    void run();
  }

  function clearFilters(): void {
    if (busy.value) return;
    const { owner: _, source: __, status: ___, ...query } = conditions.query;
    conditions.query = query;
    void run();
  }

  /** The records behind the shown figure, or behind one of its groups */
  function showDetails(group?: string): void {
    if (!figure.value || busy.value) return;
    void details.show({ ...figure.value, group });
  }

  async function exportReport(): Promise<void> {
    if (!figure.value || figure.value.office || !mayExport.value || busy.value) return;
    // Exports by the query of the report in view, so edits that were not queried do not reach the
    // file.
    const { report } = figure.value;
    await work.read(async (isCurrent) => {
      const file = await exportBiReportApi(report.definition.code, report.query);
      // A file that arrives after the step has been overtaken is dropped.
      if (isCurrent()) saveDownloadedFile(file, 'bi-report.csv', 1000);
    });
  }

  function useSummaryDrawer() {
    const isOpen = shallowRef(false);
    return {
      clear: () => (isOpen.value = false),
      // Does not close the drawer itself but goes through work.reset; the drawer is among the
      // parts handed to usePageWork and offers `clear` for this.
      close: () => work.guarded(work.reset, ['放弃尚未生成的总结内容？']),
      open: isOpen,
      show: () =>
        work.guarded(async () => {
          work.reset();
          // Opens only once panelsReady has answered with true; otherwise the drawer stays shut.
          if (await work.panelsReady()) isOpen.value = true;
        }),
    };
  }

  /** Where a record opens for this user, if it does */
  function drill(record: CountedRecord): (() => Promise<void>) | undefined {
    // Worked out before anything is clicked, so the caller can tell a record that opens from one
    // that does not: no page for its kind and no access both give undefined.
    const location = accessibleLocation(biDrillRoute(record), access.accessRoutes);
    return location ? () => open(location) : undefined;
  }
}
