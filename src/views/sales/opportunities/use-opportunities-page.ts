/*
 * Puts the page together: list, drawer, row actions, stage change and its documents share one work
 * object, which runs reads and writes and clears the parts. A row action loads its record into
 * action.record, from which the stage, documents and quotation take theirs. Parts refer to each
 * other through functions, because several are declared after the ones that use them. Once all are
 * wired the list starts, and each load may begin a new opportunity from the follow-up named in the
 * address.
 */
import { computed, shallowRef, watch } from 'vue';

import {
  getOpportunityFromFollowUpApi,
  getOpportunityRecordApi,
  queryOpportunityRecordsApi,
} from '@/api/sales/opportunity-records';
import type { OpportunityRecord, OpportunityRecordQuery } from '@/api/sales/opportunity-records';
import {
  listOpportunityStageEvidenceApi,
  listOpportunityStageHistoryApi,
} from '@/api/sales/stage-gates';
import type { RecordedStageEvidence, StageHistoryEntry } from '@/api/sales/stage-gates';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { OPPORTUNITY_STAGES } from '@/records/sales';
import { usePageTools } from '@/records/use-page-tools';
import { useSubrecordList } from '@/records/sales/subrecords';
import { usePageWork } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';

import { opportunityRowActions } from './opportunity-actions';
import type { OpportunityActionKey } from './opportunity-actions';
import { alreadyLinkedText } from './use-follow-up-conversion';
import { useOpportunityDrawer } from './use-opportunity-drawer';
import { useStageChange } from './use-stage-change';
import { useStageDocuments } from './use-stage-documents';
import { useStageQuotation } from './use-stage-quotation';
import { useStageGates } from './use-stage-gates';

export type OpportunitiesPage = ReturnType<typeof useOpportunitiesPage>;

const PAGE_PATH = '/sales/opportunities';

const idOf = ({ opportunity }: OpportunityRecord) => opportunity.id;

/** Everything on the opportunities page: the list, the open record, and the steps through its stages. */
export function useOpportunitiesPage(loadPanels: () => Promise<unknown>) {
  const page = usePageTools(PAGE_PATH);
  const { open: openPage, route, router, single } = page;
  const followUps = () => hasMenuPermission(navigationSnapshot.value, '/sales/follow-ups');
  const rowActions = (record: OpportunityRecord) =>
    opportunityRowActions(record, { followUps: followUps() });

  const work = usePageWork({
    list: () => list,
    loadPanels,
    noun: '商机',
    // A function, since the parts do not exist yet at this point; reading them now would throw.
    parts: () => [
      drawer,
      action,
      stage,
      { clear: documents.clear },
      quotation,
      { clear: gates.close },
      { clear: () => (history.value = undefined) },
    ],
  });
  const list = useSubrecordList<OpportunityRecord>({
    fetch: (query, at, size) =>
      queryOpportunityRecordsApi(query as OpportunityRecordQuery, at, size),
    kind: 'opportunities',
    onLoaded: () => void startFromFollowUp(),
    statuses: OPPORTUNITY_STAGES,
    work,
  });
  const drawer = useOpportunityDrawer({ list, locate, work });

  const history = shallowRef<{
    changes: readonly StageHistoryEntry[];
    evidence: readonly RecordedStageEvidence[];
    /** Of the files and contracts in the evidence, by id */
    names: ReadonlyMap<string, string>;
  }>();
  const action = useRecordAction<OpportunityRecord, OpportunityActionKey>({
    drawer,
    idOf,
    // The change counts as done when the record stands at the stage that was aimed at.
    isDone: (key, record) => key === 'STAGE' && record?.opportunity.stage === stage.target.value,
    // The latest change is the first in the history, so its author tells whether this user made
    // it.
    async isOwn(_key, record) {
      const [latest] = await listOpportunityStageHistoryApi(idOf(record));
      return latest?.changedByUserId === list.members.selfId.value;
    },
    offered: rowActions,
    onStart: async (key, record, isCurrent) => {
      if (key === 'STAGE') return stage.start(record, isCurrent);
      // Not awaited here: the same promise serves the evidence and the reading of its names, so
      // the service is asked once.
      const recorded = listOpportunityStageEvidenceApi(idOf(record));
      const [changes, evidence, names] = await Promise.all([
        listOpportunityStageHistoryApi(idOf(record)),
        recorded,
        import('./evidence-names').then(
          ({ readEvidenceNames }) => readEvidenceNames(idOf(record), recorded),
          () => new Map<string, string>(),
        ),
      ]);
      // An answer that comes after the user has moved on must not open an older history.
      if (isCurrent()) history.value = { changes, evidence, names };
    },
    // Only the follow-up leads to another page; undefined lets the other actions go on here.
    openPage: (key, record) => {
      if (key !== 'FOLLOWUP') return undefined;
      const query = { subjectId: idOf(record), subjectType: 'OPPORTUNITY' };
      return () => openPage({ path: '/sales/follow-ups', query });
    },
    read: getOpportunityRecordApi,
    versionOf: ({ opportunity }) => opportunity.updatedAt,
    work,
  });
  // Made after action because it needs its record, while action reaches back to stage only inside
  // callbacks. A changed choice withdraws the confirmation, which was given for the earlier one.
  const stage = useStageChange({
    onChanged: () => (action.confirmed.value = false),
    record: action.record,
    selfId: () => list.members.selfId.value,
  });
  const documents = useStageDocuments({ record: action.record, stage, work });
  const quotation = useStageQuotation({ documents, record: action.record, stage, work });
  // Texts and quotation were begun for the former target and must not be carried into another
  // stage.
  watch(stage.target, () => {
    documents.clearTexts();
    quotation.close();
  });
  const gates = useStageGates(work);

  // Last, because a loaded list calls startFromFollowUp, which needs the drawer.
  list.start();

  return {
    action,
    advance,
    documents,
    drawer,
    gates,
    history: computed(() => history.value),
    list,
    quotation,
    rowActions,
    stage,
    work,
  };

  /** Opens the page on one opportunity. */
  function locate(entityId: string) {
    // Replaces the whole query, so a newFromFollowUp in it goes as well and does not begin again
    // on the next load.
    return router.replace({ path: PAGE_PATH, query: { entityId } });
  }

  async function advance(): Promise<void> {
    // Nothing is sent without the confirmation, while the stage still has a message, or while a
    // document is being worked on.
    if (!action.confirmed.value || stage.message.value || documents.running.value) return;
    await work.complete(stage.send, '操作已完成。');
  }

  /** A follow-up of the customer in the address asks to become an opportunity. */
  async function startFromFollowUp(): Promise<void> {
    const followUpId = single(route.query.newFromFollowUp);
    const customerId = single(route.query.customerId);
    // This runs after each load, so an open drawer or an address without both ids ends it quietly.
    if (!followUpId || !customerId || drawer.open.value || !page.onThisPage()) return;
    if (!list.isCreatable(customerId)) {
      return work.report('当前账号不能为此客户新建商机，请刷新客户权限后重试。');
    }
    let found: Awaited<ReturnType<typeof getOpportunityFromFollowUpApi>> | undefined;
    const stands = await work.read(async (isCurrent) => {
      const check = await getOpportunityFromFollowUpApi(followUpId, customerId);
      if (isCurrent()) found = check;
    });
    if (!stands || !found) return;
    if (found.existing) {
      work.tell(alreadyLinkedText(found.existing.name));
      await locate(found.existing.id);
      return;
    }
    // The date is passed empty, where a blank form would have today, so no day is suggested for a
    // demand that is still to be checked.
    await drawer.startNew({
      customerId,
      expectedCloseDate: '',
      name: found.suggestedName || '待确认的新商机',
    });
    // The drawer may have stayed shut. Then the address keeps its follow-up; only a start that
    // succeeded forgets it, and a later load does not begin a second time.
    if (!drawer.open.value) return;
    drawer.conversion.begin(followUpId, found);
    await list.forget('newFromFollowUp');
  }
}
