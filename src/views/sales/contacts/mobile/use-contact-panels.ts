import { message } from 'ant-design-vue';

import type { ContactRecord } from '@/api/sales/contact-records';
import type { ContactPoint } from '@/api/sales/contacts';
import type { FollowUpFormResult } from '@/records/follow-up';
import { announceFollowUp } from '@/records/follow-up/announce-follow-up';
import { nextPanelKey } from '@/records/sales';
import { useRecordPanels } from '@/records/sales/list-page';

interface PanelOf<Kind extends string> {
  key: string;
  kind: Kind;
}

export interface ContactDetailPanel extends PanelOf<'detail'> {
  /** What to do once the contact is there: one of its actions */
  autoAction: string;
  id: string;
  /** As it was just saved */
  initial?: ContactRecord;
  title: string;
  version: number;
}

export interface ContactWorkPanel extends PanelOf<'edit' | 'follow' | 'point'> {
  detailKey: string;
  /** The contact point to change; none for a new one */
  point?: ContactPoint;
  record: ContactRecord;
}

export type ContactPanel = ContactDetailPanel | ContactWorkPanel | PanelOf<'create'>;

export type ContactPanels = ReturnType<typeof useContactPanels>;

/** The panels above the contact list, and what becomes of their outcomes. */
export function useContactPanels(options: { replaceInList: (record: ContactRecord) => void }) {
  const panels = useRecordPanels<ContactPanel>();

  return {
    ...panels,
    created,
    followed,
    openCreate: () => panels.push({ key: nextPanelKey('contact-create'), kind: 'create' }),
    openDetail: (id: string, title?: string, autoAction?: string) =>
      panels.push(detailPanel(id, title, autoAction)),
    openWork: (
      kind: ContactWorkPanel['kind'],
      detailKey: string,
      record: ContactRecord,
      point?: ContactPoint,
    ) => panels.push({ detailKey, key: nextPanelKey(`contact-${kind}`), kind, point, record }),
    pointSaved,
    saved,
  };

  function created(id: string) {
    panels.replaceTop(detailPanel(id));
    void message.success('已新增联系人');
  }

  function saved(panel: ContactWorkPanel, record: ContactRecord) {
    panels.finish(panel, { initial: record });
    options.replaceInList(record);
    void message.success('已保存');
  }

  function pointSaved(panel: ContactWorkPanel) {
    panels.finish(panel, { initial: undefined });
    void message.success('联系方式已更新，列表仅显示掩码。');
  }

  /** It was written about the customer: the contact is as before. */
  function followed({ key }: ContactWorkPanel, result: FollowUpFormResult) {
    void panels.close(key);
    announceFollowUp(result, '已记录跟进（记在所属客户上）');
  }
}

function detailPanel(id: string, title = '联系人详情', autoAction = ''): ContactDetailPanel {
  return { autoAction, id, key: nextPanelKey('contact-detail'), kind: 'detail', title, version: 0 };
}
