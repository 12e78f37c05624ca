import { message } from 'ant-design-vue';
import { watch, type Ref } from 'vue';

import type { ContactRecord } from '@/api/sales/contact-records';
import type { ContactPoint } from '@/api/sales/contacts';
import { announceFollowUp, type FollowUpFormResult } from '@/shared/records/follow-up';
import { nextPanelKey, useSalesPanels } from '@/shared/records/sales';

interface PanelOf<Kind extends string> {
  key: string;
  kind: Kind;
}

export interface ContactDetailPanel extends PanelOf<'detail'> {
  /** What to do once the contact is there: one of its actions */
  autoAction: string;
  id: string;
  title: string;
  version: number;
}

/** A form above the detail panel that is read again when the form has saved. */
export interface ContactWorkPanel extends PanelOf<'edit' | 'follow' | 'point'> {
  detailKey: string;
  /** The contact point to change; none for a new one */
  point?: ContactPoint;
  record: ContactRecord;
}

export type ContactPanel = ContactDetailPanel | ContactWorkPanel | PanelOf<'create'>;

/** The panels above the contact list, and what becomes of their outcomes. */
export function useContactPanels(options: {
  onListOutdated: () => unknown;
  replaceInList: (record: ContactRecord) => void;
  root: Readonly<Ref<HTMLElement | null>>;
}) {
  const panels = useSalesPanels<ContactPanel>({ root: options.root });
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
    openCreate: () => panels.push({ key: nextPanelKey('contact-create'), kind: 'create' }),
    openDetail: (id: string, title?: string, autoAction?: string) =>
      panels.push(detailPanel(id, title, autoAction)),
    openWork,
    pointSaved,
    saved,
  };

  function openWork(
    kind: ContactWorkPanel['kind'],
    detailKey: string,
    record: ContactRecord,
    point?: ContactPoint,
  ) {
    panels.push({ detailKey, key: nextPanelKey(`contact-${kind}`), kind, point, record });
  }

  function created(id: string) {
    listOutdated = true;
    panels.replaceTop(detailPanel(id));
    void message.success('已新增联系人');
  }

  function saved(panel: ContactWorkPanel, record: ContactRecord) {
    finish(panel);
    options.replaceInList(record);
    void message.success('已保存');
  }

  function pointSaved(panel: ContactWorkPanel) {
    finish(panel);
    void message.success('联系方式已更新，列表仅显示掩码。');
  }

  function followed({ key }: ContactWorkPanel, result: FollowUpFormResult) {
    void panels.close(key);
    announceFollowUp(result, '已记录跟进（记在所属客户上）');
  }

  function finish({ detailKey, key }: ContactWorkPanel) {
    void panels.close(key);
    panels.update(detailKey, (panel) =>
      panel.kind === 'detail' ? { ...panel, version: panel.version + 1 } : panel,
    );
  }
}

function detailPanel(id: string, title = '联系人详情', autoAction = ''): ContactDetailPanel {
  return { autoAction, id, key: nextPanelKey('contact-detail'), kind: 'detail', title, version: 0 };
}
