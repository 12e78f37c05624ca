/*
 * Supplies a page with sales figures from two independent reads: the record lists, from which
 * customers, leads and won opportunities are counted, and the opportunity summary, which gives the
 * pipeline amount. Each read has its own step for progress and failure, so one can fail while the
 * figures of the other stand. The first load happens during setup, and coming back to the page or
 * window renews both. Figures, notes and links are computed from the two results and the user's
 * rights.
 */
import { computed, ref, shallowRef } from 'vue';

import { describeRequestFailure } from '@/api/failures/request-failure';
import { listAccountsApi } from '@/api/sales/customer-operations';
import { listLeadsApi } from '@/api/sales/leads';
import {
  getOpportunityRecordSummaryApi,
  listOpportunitiesApi,
} from '@/api/sales/opportunity-records';
import type { ListedOpportunity } from '@/api/sales/opportunity-records';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { toServerDataScope, widestDataScope } from '@/framework/auth/data-scope-tiers';
import { onReturn, onWindowReturn, useLastingPage } from '@/framework/kept-page';
import { useDataScope } from '@/records/data-scope/use-data-scope';
import { buildSalesListEntry, PIPELINE_STATUS } from '@/records/sales/list-entry';
import { usePageTools } from '@/records/use-page-tools';
import { useStep } from '@/records/use-step';
import { formatDecimal } from '@/shared/display-format';
import { diagnosisLabel, MOBILE_COPY } from '@/shared/mobile-copy';
import { newestFirst } from '@/shared/newest-first';

import { overviewScopeLabel } from './overview-scope';
import { validateOpportunitySummary } from './opportunity-summary';
import type { OpportunitySummary } from './opportunity-summary';

interface Lists {
  activeCustomers: number;
  newLeads: number;
  /** The latest change first. */
  opportunities: ListedOpportunity[];
}

const READING = '正在读取……';

/** The sales figures of all that the user may see, with the lists behind them. */
export function useOverviewPage() {
  const { granted } = usePageTools('/overview');
  const { departments, tiers } = useDataScope();

  // Both results are replaced as a whole; a shallow ref would not notice a change made inside
  // them.
  const lists = shallowRef<Lists>();
  const summary = shallowRef<OpportunitySummary>();
  const drawnAt = ref(new Date());
  const listsRead = useStep({ describe: () => MOBILE_COPY.loadFailed });
  const summaryRead = useStep({ describe: describeFailure });

  const won = computed(
    () => lists.value?.opportunities.filter(({ stage }) => stage === 'WON').length ?? 0,
  );
  // One won out of three gives 33. Without opportunities the answer is 0, since 0 / 0 would be
  // NaN.
  const wonPercent = computed(() => {
    const all = lists.value?.opportunities.length ?? 0;
    return all === 0 ? 0 : Math.round((won.value / all) * 100);
  });
  /** Whose records the figures count: on a phone those that are shared by others do not. */
  const range = computed(() => {
    // Outside TENANT the label adds the shared records; the widest tier covers them already.
    const widest = widestDataScope(tiers.value);
    const label = overviewScopeLabel(widest, departments.value);
    return widest === 'TENANT' ? label : `${label}及共享`;
  });
  /** In place of lists that were never read. */
  const missing = computed(() => (lists.value ? '' : listsRead.failure.value || READING));
  // Three figures rest on the lists and the pipeline amount on the summary. The won count is
  // handed over only once lists exist, so that it shows a dash and not a 0 before then.
  const figures = computed(() => [
    listFigure('待跟进线索', '/sales/leads', 'NEW', lists.value?.newLeads, '待首次确认或淘汰'),
    listFigure(
      '合作中客户',
      '/sales/customers',
      'ACTIVE',
      lists.value?.activeCustomers,
      '当前数据范围内业务状态为合作中的客户',
    ),
    {
      label: '在途商机金额',
      note: pipelineNote(),
      to: listOf('/sales/opportunities', PIPELINE_STATUS),
      value: formatDecimal(summary.value?.pipelineAmount, { currency: '¥' }),
    },
    listFigure(
      '已赢单商机',
      '/sales/opportunities',
      'WON',
      lists.value && won.value,
      '当前范围内累计赢单',
    ),
  ]);

  // The steps and refs used by load are constants declared above, so this call cannot move before
  // them.
  load();
  useLastingPage();
  onReturn(renew);
  onWindowReturn(renew);

  return {
    busy: computed(() => listsRead.busy.value || summaryRead.busy.value),
    drawnAt,
    failed: computed(() => !lists.value && listsRead.failure.value !== ''),
    figures,
    granted,
    lists,
    load,
    missing,
    range,
    reading: listsRead.busy,
    wonPercent,
  };

  function load() {
    void listsRead.start(readLists, failLists);
    void summaryRead.start(readSummary, failSummary);
  }

  /** What stands stays in view meanwhile. */
  function renew() {
    // Set when the renewal begins, not when its answers arrive.
    drawnAt.value = new Date();
    void listsRead.renew(readLists, failLists);
    void summaryRead.renew(readSummary, failSummary);
  }

  async function readLists(isCurrent: () => boolean) {
    // The three lists arrive together or not at all: if one request fails, nothing below runs and
    // the earlier lists stay as they were.
    const [leads, accounts, opportunities] = await Promise.all([
      listLeadsApi(),
      listAccountsApi(),
      listOpportunitiesApi(),
    ]);
    // Asked after the wait, so that a read overtaken by a newer one does not overwrite its result.
    if (!isCurrent()) return;
    lists.value = {
      activeCustomers: accounts.filter(({ status }) => status === 'ACTIVE').length,
      newLeads: leads.filter(({ status }) => status === 'NEW').length,
      opportunities: newestFirst(opportunities, ({ updatedAt }) => updatedAt),
    };
  }

  async function readSummary(isCurrent: () => boolean) {
    const answer = await getOpportunityRecordSummaryApi({});
    // A faulty summary throws here, before anything is assigned.
    const checked = validateOpportunitySummary(answer);
    if (isCurrent()) summary.value = checked;
  }

  /** What stood before still does, unless it is no longer the user's to see. */
  function failLists(error: unknown) {
    const status = definiteFailureStatus(error);
    // After a 403 the lists are emptied first, so the next line treats them as never read and the
    // failure appears in the notes.
    if (status === 403) lists.value = undefined;
    // With lists still in view the failure is only a passing message, and the figures keep their
    // notes.
    if (!lists.value) listsRead.failure.value = MOBILE_COPY.loadFailed;
    // An expired sign-in is told by its dialog.
    else if (status !== 401) void message.error(describeFailure(error));
  }

  /** A read that was called off says nothing about what is shown. */
  function failSummary(error: unknown) {
    summaryRead.failure.value = describeFailure(error);
    // Unlike the lists, an earlier summary is dropped when there is a failure to tell, so no old
    // amount stands beside the failure text.
    if (summaryRead.failure.value) summary.value = undefined;
  }

  function pipelineNote(): string {
    // The failure comes first, then the count; the reading text is left for when there is neither.
    if (summaryRead.failure.value) return summaryRead.failure.value;
    return summary.value ? `${summary.value.pipelineCount} 个进行中商机，金额只计人民币` : READING;
  }

  function listFigure(
    label: string,
    path: string,
    status: string,
    count: number | undefined,
    note: string,
  ) {
    // Only an undefined count gives a dash; a count of 0 is written as 0.
    const value = count === undefined ? '—' : String(count);
    return { label, note: missing.value || note, to: listOf(path, status), value };
  }

  function listOf(path: string, status: string) {
    const widest = widestDataScope(tiers.value);
    // For own records the link carries no scope at all; a wider one goes under the server's name.
    const scope = widest === 'SELF' ? undefined : toServerDataScope(widest);
    // A figure whose page is not open to the user stays visible but has no link.
    return granted(path) ? buildSalesListEntry({ path, scope, status }) : undefined;
  }
}

function describeFailure(error: unknown): string {
  // Within this function message is the text of the failure and hides the imported control of the
  // same name.
  const { message, situation, traceId } = describeRequestFailure(error, {
    action: 'read-block',
    surface: 'desktop-page',
  });
  // An expired session gets the general text, without a trace number.
  if (situation === 'session-expired') return MOBILE_COPY.loadFailed;
  return message + (traceId ? diagnosisLabel(traceId) : '');
}
