import { message } from 'ant-design-vue';

import type { CustomerRecord } from '@/api/sales/customer-records';
import type { FollowUpFormResult } from '@/records/follow-up';
import { announceFollowUp } from '@/records/follow-up/announce-follow-up';
import { nextPanelKey } from '@/records/sales';
import { useRecordPanels } from '@/records/sales/list-page';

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

export interface CustomerWorkPanel extends PanelOf<'edit' | 'follow'> {
  detailKey: string;
  record: CustomerRecord;
}

/** A new opportunity of the customer, or out of one of its follow-ups */
export interface CustomerOpportunityPanel extends PanelOf<'opportunity'> {
  detailKey: string;
  followUpId: string;
  record: CustomerRecord;
}

export type CustomerPanel =
  CustomerDetailPanel | CustomerOpportunityPanel | CustomerWorkPanel | PanelOf<'create'>;

export type CustomerPanels = ReturnType<typeof useCustomerPanels>;

/** The panels above the customer list, and what becomes of their outcomes. */
export function useCustomerPanels(options: {
  ownerName: (record: CustomerRecord) => string;
  replaceInList: (record: CustomerRecord) => void;
}) {
  const panels = useRecordPanels<CustomerPanel>();

  return {
    ...panels,
    created,
    followed,
    openCreate: () => panels.push({ key: nextPanelKey('customer-create'), kind: 'create' }),
    openDetail: (id: string, title: string, autoAction = '') =>
      panels.push(detailPanel({ autoAction, id, title })),
    openWork: (kind: CustomerWorkPanel['kind'], detailKey: string, record: CustomerRecord) =>
      panels.push({ detailKey, key: nextPanelKey(`customer-${kind}`), kind, record }),
    openOpportunity: (detailKey: string, record: CustomerRecord, followUpId = '') =>
      panels.push({
        detailKey,
        followUpId,
        key: nextPanelKey('opportunity-create'),
        kind: 'opportunity',
        record,
      }),
    saved,
  };

  function created(record: CustomerRecord) {
    const { id, name: title } = record.customer;
    if (!record.actions.view) {
      void panels.close();
      void message.success(`已新增客户“${title}”，负责人为${options.ownerName(record)}`, 5);
      return;
    }
    panels.replaceTop(detailPanel({ id, initial: record, title }));
    void message.success('已新增客户');
  }

  function saved(panel: CustomerWorkPanel, record: CustomerRecord) {
    panels.finish(panel, { initial: record, title: record.customer.name });
    options.replaceInList(record);
    void message.success('已保存');
  }

  function followed(panel: CustomerWorkPanel, result: FollowUpFormResult) {
    panels.finish(panel, { highlightFollowUp: result.followUp.id });
    announceFollowUp(result);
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
