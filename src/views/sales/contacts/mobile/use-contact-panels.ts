import type { ContactRecord } from '@/api/sales/contact-records';
import type { ContactPoint } from '@/api/sales/contacts';
import { message } from '@/components/controls';
import type { FollowUpFormResult } from '@/records/follow-up';
import { announceFollowUp } from '@/records/follow-up/announce-follow-up';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useRecordPanels, type WorkPanel } from '@/records/mobile/list';

interface ContactPointPanel extends WorkPanel<ContactRecord, 'point'> {
  /** The contact point to change; none for a new one */
  point?: ContactPoint;
}

export type ContactPanels = ReturnType<typeof useContactPanels>;

/** The panels above the contact list, and what becomes of their outcomes. */
export function useContactPanels(options: { replaceInList: (record: ContactRecord) => void }) {
  const panels = useRecordPanels<ContactRecord, ContactPointPanel>({
    ...options,
    nameOf: ({ contact }) => contact.displayName,
    title: '联系人详情',
  });

  return {
    ...panels,
    created,
    followed,
    openPoint: (detailKey: string, record: ContactRecord, point?: ContactPoint) =>
      panels.push({ detailKey, key: nextPanelKey('point'), kind: 'point', point, record }),
    pointSaved,
  };

  function created(id: string) {
    panels.showCreated(id);
    void message.success('已新增联系人');
  }

  function pointSaved(panel: ContactPointPanel) {
    panels.finish(panel, { initial: undefined });
    void message.success('联系方式已更新，列表仅显示掩码。');
  }

  /** It was written about the customer: the contact is as before. */
  function followed({ key }: WorkPanel<ContactRecord>, result: FollowUpFormResult) {
    void panels.close(key);
    announceFollowUp(result, '已记录跟进（记在所属客户上）');
  }
}
