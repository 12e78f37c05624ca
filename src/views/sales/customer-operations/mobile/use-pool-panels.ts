/*
 * Puts the collaboration, pick, follow-up and history panels of a customer on one stack and
 * settles what happens when they end. The open functions push a panel under a new key; followed,
 * gone and picked later take that panel or a key, close what no longer applies and tell the user.
 * Follow and pick panels carry a detailKey, which picked uses to close down to the list once the
 * customer is out of reach.
 */
import type { CustomerRecord } from '@/api/sales/customer-records';
import { message } from '@/components/controls';
import type { FollowUpFormResult } from '@/records/follow-up';
import { announceFollowUp } from '@/records/follow-up/announce-follow-up';
import { hasAdminRole } from '@/framework/access/admin-role';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { useListPanels } from '@/records/mobile/list';

import type { MemberPickMode } from './member-change';
import type { MemberPickResult } from './MemberPickMobile.vue';

interface PanelOf<Kind extends string> {
  key: string;
  kind: Kind;
}

interface CollaborationPanel extends PanelOf<'collab'> {
  customerId: string;
  fromLink: boolean;
  refresh: number;
  title: string;
  version: number;
}

interface PickPanel extends PanelOf<'pick'> {
  detailKey: string;
  mode: MemberPickMode;
  record: CustomerRecord;
}

interface FollowPanel extends PanelOf<'follow'> {
  detailKey: string;
  record: CustomerRecord;
}

interface HistoryPanel extends PanelOf<'history'> {
  record: CustomerRecord;
}

/**
 * The kind tells the members apart, so one check on it lets TypeScript reach the customerId and
 * counters of a collaboration panel.
 */
type PoolPanel = CollaborationPanel | FollowPanel | HistoryPanel | PickPanel;

const DONE = { assign: '已分配给', share: '已共享给', transfer: '已转交给' };

export type PoolPanels = ReturnType<typeof usePoolPanels>;

/** The panels above the pool, and what becomes of their outcomes. */
export function usePoolPanels(options: { roles: () => readonly unknown[] }) {
  const panels = useListPanels<PoolPanel>();

  return {
    ...panels,
    followed,
    gone,
    openCollaboration,
    openFollow: (detailKey: string, record: CustomerRecord) =>
      panels.push({ detailKey, key: nextPanelKey('pool-follow'), kind: 'follow', record }),
    openHistory: (record: CustomerRecord) =>
      panels.push({ key: nextPanelKey('pool-history'), kind: 'history', record }),
    openPick: (detailKey: string, record: CustomerRecord, mode: MemberPickMode) =>
      panels.push({ detailKey, key: nextPanelKey('pool-pick'), kind: 'pick', mode, record }),
    picked,
    /** Has the collaboration panel of a customer read again, if it is on top. */
    reread,
  };

  function openCollaboration(customerId: string, title: string, fromLink = false) {
    const key = nextPanelKey('pool-collab');
    const counters = { refresh: 0, version: 0 };
    panels.push({ ...counters, customerId, fromLink, key, kind: 'collab', title });
  }

  function reread(customerId: string, counter: 'refresh' | 'version'): boolean {
    const top = panels.top.value;
    // A collaboration panel further down, or one of another customer, stays as it is; false tells
    // the caller that nothing was counted up.
    if (top?.kind !== 'collab' || top.customerId !== customerId) return false;
    // The new panel object differs in one counter only: 'version' on refresh 0 and version 0 gives
    // refresh 0 and version 1.
    panels.update(top.key, () => ({ ...top, [counter]: top[counter] + 1 }));
    return true;
  }

  function gone(key: string, kind: 'lost' | 'missing') {
    void panels.closeToList(key);
    if (kind === 'lost') void message.info('客户已不在您的名下');
    else void message.warning('客户已不在公海，或您没有查看权限');
  }

  function followed(panel: FollowPanel, result: FollowUpFormResult) {
    panels.finish(panel);
    announceFollowUp(result);
  }

  function picked(panel: PickPanel, { gone: lost, name }: MemberPickResult) {
    if (lost) {
      void panels.closeToList(panel.detailKey);
      // Only the loss is proven, not who has the customer now.
      void message.info('负责人已变更，客户已不在您的名下');
      return;
    }
    void message.success(`${DONE[panel.mode]}${name}`);
    // Only a transfer by somebody without an admin role closes the detail too; an assignment, a
    // share or an admin's transfer just finishes the pick panel. The roles are read now, not when
    // the panel was opened.
    const givenAway = panel.mode === 'transfer' && !hasAdminRole(options.roles());
    if (givenAway) void panels.closeToList(panel.detailKey);
    else panels.finish(panel);
  }
}
