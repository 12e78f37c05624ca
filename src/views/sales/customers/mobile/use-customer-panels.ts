/*
 * Manages the panels above the mobile customer list, adding an opportunity panel and the handling
 * of a new customer to the shared record panels. Every outcome goes through the same stack of
 * panels.
 */
import type { CustomerRecord } from '@/api/sales/customer-records';
import { message } from '@/components/controls';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useRecordPanels, type WorkPanel } from '@/records/mobile/list';
import { named } from '@/shared/named';

/** A new opportunity of the customer, or out of one of its follow-ups */
export interface CustomerOpportunityPanel extends WorkPanel<CustomerRecord, 'opportunity'> {
  /**
   * Empty when the opportunity starts from the customer itself and not from a follow-up.
   */
  followUpId: string;
}

export type CustomerPanels = ReturnType<typeof useCustomerPanels>;

/** The panels above the customer list, and what becomes of their outcomes. */
export function useCustomerPanels(options: {
  ownerName: (record: CustomerRecord) => string;
  replaceInList: (record: CustomerRecord) => void;
}) {
  const panels = useRecordPanels<CustomerRecord, CustomerOpportunityPanel>({
    nameOf: ({ customer }) => customer.name,
    replaceInList: options.replaceInList,
    title: '客户详情',
  });

  return {
    ...panels,
    created,
    openOpportunity: (detailKey: string, record: CustomerRecord, followUpId = '') =>
      panels.push({
        detailKey,
        followUpId,
        key: nextPanelKey('opportunity'),
        kind: 'opportunity',
        record,
      }),
  };

  function created(record: CustomerRecord) {
    const { id, name } = record.customer;
    // Creating a customer does not imply seeing it. Without the right to view, no detail is
    // opened: the panel closes, and the message names the customer and its owner, since the page
    // will not show them.
    if (record.actions.view) {
      panels.showCreated(id, record);
      void message.success('已新增客户');
    } else {
      void panels.close();
      void message.success(`已新增客户“${named(name)}”，负责人为${options.ownerName(record)}`, 5);
    }
  }
}
