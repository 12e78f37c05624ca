/*
 * Puts the page of one kind of documents together. The shared page work comes first, as the list,
 * drawer and action all report their reading and writing to it; the picker hands its choice to the
 * drawer, and the action works on what the drawer or a row holds. Rights are computed from the
 * menu buttons and decide which actions a record offers. At the end the first page is loaded and a
 * record named in the link can be opened.
 */
import { computed } from 'vue';

import { listContentRecordsApi } from '@/api/office/office-content';
import type { ContentQuery, ContentRecord, ContentRecordKind } from '@/api/office/office-content';
import {
  allowedContentActions,
  CONTENT_ACTION_LABELS,
  CONTENT_ROUTE_PATHS,
  CONTENT_WRITE_CODES,
} from '@/api/office/office-content-rules';
import { releaseFault } from '@/api/office/report-rules';
import { hasOfficeMenuButton } from '@/framework/access/office-menu-policy';
import { useUserStore } from '@/framework/stores';
import { usePageTools } from '@/records/use-page-tools';
import { usePageWork } from '@/records/desktop/use-page-work';
import { useRecordLink } from '@/records/desktop/use-record-link';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { asUuid } from '@/shared/random';

import { describeContentRead, describeContentWrite } from './content-texts';
import { useContentAction } from './use-content-action';
import { useContentDrawer } from './use-content-drawer';
import { useReferencePicker } from './use-reference-picker';

const DROP_QUESTION: [string] = ['放弃尚未保存的内容？'];

export type ContentPage = ReturnType<typeof useContentPage>;

/** Everything on the page of one kind of documents. */
export function useContentPage(kind: ContentRecordKind, loadPanels: () => Promise<unknown>) {
  const path = CONTENT_ROUTE_PATHS[kind];
  const page = usePageTools(path);
  const { route, single } = page;
  const user = useUserStore();
  // A function rather than a value, so that the id is looked up when needed; it is empty while no
  // user is known.
  const selfId = () => user.userInfo?.userId ?? '';
  const canWrite = computed(() => hasOfficeMenuButton(path, CONTENT_WRITE_CODES[kind]));
  // The right to review hangs on the reports' page, whichever kind this page shows.
  const canReview = computed(() =>
    hasOfficeMenuButton(CONTENT_ROUTE_PATHS.REPORT, 'CRM_REPORT_REVIEW'),
  );
  /** The sales report with which the user came to begin a staff report */
  const sourceId = computed(() =>
    kind === 'REPORT' ? asUuid(single(route.query.sourceAgentDraftId)) : null,
  );

  const work = usePageWork({
    describeRead: describeContentRead,
    describeWrite: describeContentWrite,
    // Given as a function because list is declared further down and itself needs work; reading it
    // right here would throw.
    list: () => list,
    loadPanels,
    // Late for the same reason: these three exist only once the lines below have run.
    parts: () => [action, drawer, picker],
    questions: { drop: DROP_QUESTION, leave: DROP_QUESTION },
    recordKeys: ['entityId', 'sourceAgentDraftId'],
  });
  const list = useQueriedList({
    emptyFilters: (): ContentQuery => ({ keyword: '', scope: 'ALL', status: '' }),
    // Page and size are taken out of the query and put back beside the answer, so the result says
    // which part of the list it is.
    async fetch({ page, size, ...query }) {
      return { ...(await listContentRecordsApi({ ...query, kind, page, size })), page, size };
    },
    work,
  });
  const drawer = useContentDrawer({ canWrite: () => canWrite.value, kind, work });
  // Rows and the open document share this one action, and offered gives both the same rights.
  const action = useContentAction({ drawer, offered, reload: () => list.load(), selfId, work });
  const picker = useReferencePicker(drawer.refer);

  // Not waited for: the page is returned at once and the list fills in later.
  void list.load(1);
  useRecordLink({
    key: 'entityId',
    open: work.open,
    page,
    show: (id) => drawer.show(id, false),
  });

  return { action, canWrite, drawer, kind, list, picker, sourceId, stepsOf, work };

  function offered(record: ContentRecord) {
    // Read on each call, so a change of rights shows in the next answer.
    const rights = { canReview: canReview.value, canWrite: canWrite.value };
    return allowedContentActions(record, selfId(), rights);
  }

  /** The same as commands; what cannot go out yet says why. */
  function stepsOf(record: ContentRecord) {
    return offered(record).map((key) => {
      const releases = key === 'publish' || key === 'submit';
      // Only publishing and submitting can be held up by the recipients. A submit with a fault
      // stays visible but disabled, with the fault as its hint; with an empty text neither
      // property is added.
      const hint = releases ? releaseFault(kind, record.recipients) : '';
      return {
        danger: key === 'delete' || key === 'withdraw',
        ...(hint && { disabled: true, hint }),
        key,
        label: CONTENT_ACTION_LABELS[key],
      };
    });
  }
}
