import { render } from 'vitest-browser-vue';
import { computed, defineComponent, h, provide, type VNodeChild } from 'vue';

import { MobileRecordCard } from '@/components/mobile/card';
import type { ListBatchAnswer } from '@/components/mobile/list/query';
import { MOBILE_SHELL_KEY, type MobileShellContext } from '@/shell/mobile-shell';
import { createMobileShellRegistry } from '@/shell/shell-registry';

import {
  MobileListShell,
  useMobileList,
  type MobileListController,
  type MobileListOptions,
} from '.';

export interface Customer {
  id: number;
  name: string;
}

export interface Filters {
  status?: string;
}

/**
 * Ids and names count from 1, so index 20 is customer 21, the first card of the second batch.
 */
export function customers(count: number): Customer[] {
  return Array.from({ length: count }, (_, index) => ({ id: index + 1, name: `客户${index + 1}` }));
}

/**
 * Batches count from 1 and hold 20. Of 45 records, batch 2 takes indexes 20 to 39 and batch 3 the
 * last 5; a batch past the end is empty, while total stays 45.
 */
export function pageOf(all: readonly Customer[], batch: number): ListBatchAnswer<Customer> {
  return {
    items: all.slice((batch - 1) * 20, batch * 20),
    page: batch,
    size: 20,
    total: all.length,
  };
}

/** A list page below a stand-in of the phone layout, with its places and its header. */
export async function renderList(
  options: Partial<MobileListOptions<Customer, Filters>> &
    Pick<MobileListOptions<Customer, Filters>, 'fetch'>,
  shell: Record<string, unknown> = {},
  slots: Record<string, (props: never) => VNodeChild> = {},
  /** What else the page sets up */
  setUp: (list: MobileListController<Customer, Filters>) => void = () => {},
) {
  const registry = createMobileShellRegistry();
  // A set, so that one callback registered twice runs once.
  const restored = new Set<() => unknown>();
  // Filled when the page runs its setup during render, hence the cast in the returned object.
  let list: MobileListController<Customer, Filters> | undefined;

  const ListPage = defineComponent({
    name: 'ListPage',
    setup() {
      // The caller's options are spread last and so replace the chips, defaults and key given
      // here.
      list = useMobileList<Customer, Filters>({
        chips: ({ status }) =>
          status
            ? [{ key: 'status', label: status, remove: (rest) => ({ ...rest, status: undefined }) }]
            : [],
        defaults: () => ({}),
        itemKey: (customer) => customer.id,
        ...options,
      });
      // Runs inside the setup of the page, so that composables called in it bind their hooks to
      // this component.
      setUp(list);
      return () =>
        h(
          MobileListShell,
          { list, searchPlaceholder: '客户名称', subject: '客户', ...shell } as never,
          {
            card: ({ item, selected, selecting, toggle }: never) =>
              h(MobileRecordCard, {
                fields: [{ label: '编号', value: String((item as Customer).id) }],
                onToggle: toggle,
                selectable: selecting,
                selected,
                title: (item as Customer).name,
              }),
            ...slots,
          } as never,
        );
    },
  });
  const Host = {
    name: 'PhoneLayout',
    setup() {
      // Holds just the members these tests use; the cast below hides the rest from the type
      // checker.
      const context: Partial<MobileShellContext> = {
        ...registry,
        navigation: computed(() => ({}) as never),
        // Returns the function that unregisters, so a page that has gone is not called again.
        onSessionRestored(callback) {
          restored.add(callback);
          return () => restored.delete(callback);
        },
      };
      // Has to happen in the host, as a component does not inject what it provides itself.
      provide(MOBILE_SHELL_KEY, context as MobileShellContext);
      return () => [
        h('header', { id: 'crm-m-header-extra' }),
        h('main', { class: 'crm-m-body', style: 'height: 600px; overflow: auto' }, h(ListPage)),
        h('footer', { id: 'crm-m-actionbar' }),
      ];
    },
  };
  // Dialogs go only when their transition has ended.
  const screen = await render(Host, { global: { stubs: { transition: false } } });
  return {
    chrome: registry.chrome,
    list: list as unknown as MobileListController<Customer, Filters>,
    restoreSession: () => restored.forEach((callback) => callback()),
    screen,
  };
}
