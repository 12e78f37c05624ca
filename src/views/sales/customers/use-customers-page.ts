/*
 * Assembles the customers page from the list, the drawer and the action, which share one page work
 * and, for the list and the action, one member directory. The page work reaches back to these
 * parts through callbacks, and the grants and the router are passed down as plain functions.
 */
import { computed } from 'vue';
import { useRouter } from 'vue-router';
import type { RouteLocationRaw } from 'vue-router';

import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import type { PageFeedback } from '@/shared/empty-state';
import { useAssignmentMembers } from '@/records/sales';
import { usePageWork } from '@/records/desktop/use-page-work';

import { useCustomerAction } from './use-customer-action';
import { useCustomerDrawer } from './use-customer-drawer';
import { useCustomerList } from './use-customer-list';

const MEMBERS_UNAVAILABLE_TEXT = '可信人员目录暂不可用，分配/移交/新增共享暂不可提交。';

export type CustomersPage = ReturnType<typeof useCustomersPage>;

/** Everything on the customers page: the list, the open customer, and the messages about both. */
export function useCustomersPage(loadPanels: () => Promise<unknown>) {
  const router = useRouter();
  const members = useAssignmentMembers();

  const membersWarning = computed(() =>
    members.unavailable.value ? MEMBERS_UNAVAILABLE_TEXT : '',
  );
  const notices = computed((): PageFeedback[] => [
    { key: 'members', message: membersWarning.value, type: 'warning' },
  ]);

  const work = usePageWork({
    // The list, the drawer and the action are declared further down and need the work themselves.
    // Functions put off the access; reading these constants here directly would throw.
    list: () => list,
    loadPanels,
    noun: '客户',
    // The last entry stands for no part of the page: its clear lifts the block on the work along
    // with the rest.
    parts: () => [drawer, action, { clear: () => (work.blocked.value = false) }],
  });
  const drawer = useCustomerDrawer({
    onSaved: () => void work.settle('客户资料已保存。'),
    work,
  });
  const action = useCustomerAction({
    granted,
    members,
    openPage,
    work,
  });
  const list = useCustomerList({ members, work });

  return {
    action,
    created,
    drawer,
    granted,
    list,
    members,
    membersWarning,
    notices,
    openPage,
    work,
  };

  // The snapshot is read at each call, so an answer follows the current navigation and not the one
  // at set-up.
  function granted(path: string): boolean {
    return hasMenuPermission(navigationSnapshot.value, path);
  }

  function openPage(location: RouteLocationRaw) {
    return router.push(location);
  }

  async function created() {
    work.reset();
    await work.settle('客户已建立。需要补充自定义业务资料时，请点击该客户的“编辑”。');
  }
}
