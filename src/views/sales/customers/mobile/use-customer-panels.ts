import { message } from 'ant-design-vue';
import { watch, type Ref } from 'vue';

import type { CustomerRecord } from '@/api/sales/customer-records';
import type { FollowUpFormResult } from '@/shared/records/follow-up';
import { announceFollowUp } from '@/shared/records/follow-up/announce-follow-up';
import { nextPanelKey, useSalesPanels } from '@/shared/records/sales';

interface PanelOf<Kind extends string> {
  key: string;
  kind: Kind;
}

export interface CustomerDetailPanel extends PanelOf<'detail'> {
  /** What to do once the customer is there: write a follow-up, open the history */
  autoAction: string;
  highlightFollowUp: string;
  id: string;
  initial?: CustomerRecord;
  title: string;
  version: number;
}

/** A form above the detail panel that is read again when the form has saved. */
export interface CustomerWorkPanel extends PanelOf<'edit' | 'follow'> {
  detailKey: string;
  record: CustomerRecord;
}

export type CustomerPanel = CustomerDetailPanel | CustomerWorkPanel | PanelOf<'create'>;

export type CustomerPanels = ReturnType<typeof useCustomerPanels>;

/** The panels above the customer list, and what becomes of their outcomes. */
export function useCustomerPanels(options: {
  onListOutdated: () => unknown;
  replaceInList: (record: CustomerRecord) => void;
  root: Readonly<Ref<HTMLElement | null>>;
}) {
  const panels = useSalesPanels<CustomerPanel>({ root: options.root });
  let listOutdated = false;

  watch(panels.open, (open) => {
    if (open || !listOutdated) return;
    listOutdated = false;
    options.onListOutdated();
  });

  return {
    ...panels,
    created,
    followed,
    openCreate: () => panels.push({ key: nextPanelKey('customer-create'), kind: 'create' }),
    openDetail: (id: string, title: string, autoAction = '') =>
      panels.push(detailPanel({ autoAction, id, title })),
    openWork,
    saved,
  };

  function openWork(kind: 'edit' | 'follow', detailKey: string, record: CustomerRecord) {
    panels.push({ detailKey, key: nextPanelKey(`customer-${kind}`), kind, record });
  }

  function created(record: CustomerRecord) {
    const { id, name: title } = record.customer;
    listOutdated = true;
    panels.replaceTop(detailPanel({ id, initial: record, title }));
    void message.success('已新增客户');
  }

  function saved({ detailKey, key }: CustomerWorkPanel, record: CustomerRecord) {
    void panels.close(key);
    rereadDetail(detailKey, { initial: record, title: record.customer.name });
    options.replaceInList(record);
    void message.success('已保存');
  }

  function followed({ detailKey, key }: CustomerWorkPanel, result: FollowUpFormResult) {
    void panels.close(key);
    rereadDetail(detailKey, { highlightFollowUp: result.followUp.id });
    announceFollowUp(result);
  }

  function rereadDetail(key: string, changes: Partial<CustomerDetailPanel>) {
    panels.update(key, (panel) =>
      panel.kind === 'detail' ? { ...panel, ...changes, version: panel.version + 1 } : panel,
    );
  }
}

function detailPanel(
  panel: Partial<CustomerDetailPanel> & Pick<CustomerDetailPanel, 'id' | 'title'>,
): CustomerDetailPanel {
  return {
    autoAction: '',
    highlightFollowUp: '',
    key: nextPanelKey('customer-detail'),
    kind: 'detail',
    version: 0,
    ...panel,
  };
}
