import { message } from 'ant-design-vue';
import { watch, type Ref } from 'vue';

import type { CustomerRecord } from '@/api/sales/customer-records';
import type { FollowUpFormResult } from '@/shared/records/follow-up';
import { announceFollowUp } from '@/shared/records/follow-up/announce-follow-up';
import { hasSalesAdminRole, nextPanelKey, useSalesPanels } from '@/shared/records/sales';

import type { MemberPickMode } from './member-change';
import type { MemberPickResult } from './MemberPickMobile.vue';

interface PanelOf<Kind extends string> {
  key: string;
  kind: Kind;
}

export interface CollaborationPanel extends PanelOf<'collab'> {
  customerId: string;
  fromLink: boolean;
  refresh: number;
  title: string;
  version: number;
}

interface PickPanel extends PanelOf<'pick'> {
  collabKey: string;
  mode: MemberPickMode;
  record: CustomerRecord;
}

interface FollowPanel extends PanelOf<'follow'> {
  collabKey: string;
  record: CustomerRecord;
}

interface HistoryPanel extends PanelOf<'history'> {
  record: CustomerRecord;
}

export type PoolPanel = CollaborationPanel | FollowPanel | HistoryPanel | PickPanel;

const DONE = { assign: '已分配给', share: '已共享给', transfer: '已转交给' };

export type PoolPanels = ReturnType<typeof usePoolPanels>;

/** The panels above the pool, and what becomes of their outcomes. */
export function usePoolPanels(options: {
  onListOutdated: () => unknown;
  roles: () => readonly unknown[];
  root: Readonly<Ref<HTMLElement | null>>;
}) {
  const panels = useSalesPanels<PoolPanel>({ root: options.root });
  let listOutdated = false;

  watch(panels.open, (open) => {
    if (open || !listOutdated) return;
    listOutdated = false;
    options.onListOutdated();
  });

  return {
    ...panels,
    followed,
    gone,
    markListOutdated,
    openCollaboration,
    openFollow: (collabKey: string, record: CustomerRecord) =>
      panels.push({ collabKey, key: nextPanelKey('pool-follow'), kind: 'follow', record }),
    openHistory: (record: CustomerRecord) =>
      panels.push({ key: nextPanelKey('pool-history'), kind: 'history', record }),
    openPick: (collabKey: string, record: CustomerRecord, mode: MemberPickMode) =>
      panels.push({ collabKey, key: nextPanelKey('pool-pick'), kind: 'pick', mode, record }),
    picked,
    /** Has the collaboration panel of a customer read again, if it is on top. */
    reread,
  };

  function markListOutdated() {
    listOutdated = true;
  }

  function openCollaboration(customerId: string, title: string, fromLink = false) {
    const key = nextPanelKey('pool-collab');
    const counters = { refresh: 0, version: 0 };
    panels.push({ ...counters, customerId, fromLink, key, kind: 'collab', title });
  }

  function reread(customerId: string, counter: 'refresh' | 'version'): boolean {
    const top = panels.top.value;
    if (top?.kind !== 'collab' || top.customerId !== customerId) return false;
    raise(top.key, counter);
    return true;
  }

  function gone(key: string, kind: 'lost' | 'missing') {
    if (kind === 'lost') markListOutdated();
    void panels.close(key);
    if (kind === 'lost') void message.info('客户已不在您的名下');
    else void message.warning('客户已不在公海，或您没有查看权限');
  }

  function followed({ collabKey, key }: FollowPanel, result: FollowUpFormResult) {
    void panels.close(key);
    raise(collabKey, 'version');
    announceFollowUp(result);
  }

  function picked({ collabKey, key, mode }: PickPanel, { gone: lost, name }: MemberPickResult) {
    if (lost) {
      void panels.close(collabKey);
      // Whoever it was given to: only the loss is proven.
      void message.info('负责人已变更，客户已不在您的名下');
      return;
    }
    void message.success(`${DONE[mode]}${name}`);
    if (mode === 'transfer' && !hasSalesAdminRole(options.roles())) {
      void panels.close(collabKey);
      return;
    }
    void panels.close(key);
    raise(collabKey, 'version');
  }

  function raise(key: string, counter: 'refresh' | 'version') {
    panels.update(key, (panel) =>
      panel.kind === 'collab' ? { ...panel, [counter]: panel[counter] + 1 } : panel,
    );
  }
}
