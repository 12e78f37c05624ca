import { watch } from 'vue';

import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { queryContactRecordsApi, type ContactRecord } from '@/api/sales/contact-records';
import { useMobileList } from '@/components/mobile/list';
import {
  reconcileDataScopeFilter,
  useDataScope,
  watchDataScopeTiers,
} from '@/shared/records/data-scope';
import { contactItemKey, type SalesDirectory, type SalesPageTools } from '@/shared/records/sales';

import {
  contactListChips,
  contactListQuery,
  customerContactFilters,
  defaultContactListFilters,
  type ContactListFilters,
} from './contact-list-filters';

/** The contacts that the user may see, of one customer when the address names one. */
export function useContactList(options: {
  directory: SalesDirectory;
  /** Called before the list turns to another customer. */
  onCustomer: () => void;
  page: SalesPageTools;
}) {
  const { directory, page } = options;
  const { tiers } = useDataScope();
  const filters = page.onThisPage() ? filtersFromRoute() : undefined;

  const list = useMobileList<ContactRecord, ContactListFilters>({
    chips: (applied) => contactListChips(applied, tiers.value),
    dataTiers: () => tiers.value,
    defaults: defaultContactListFilters,
    fetch: ({ batch, filters: applied, keyword, onRetry, pageSize, signal }) =>
      queryContactRecordsApi(contactListQuery(applied, keyword, tiers.value), batch, pageSize, {
        ...CRM_TAKEOVER_CONFIG,
        crmOnRetry: onRetry,
        signal,
      }),
    ...(filters && { initial: { filters } }),
    itemKey: contactItemKey,
    memory: { identity: () => directory.identity, key: 'SalesContacts' },
  });

  watch(
    () => page.single(page.route.query.customerId),
    () => {
      const wanted = page.onThisPage() ? filtersFromRoute() : undefined;
      if (!wanted) return;
      options.onCustomer();
      list.query.apply({ filters: wanted, keyword: '' });
    },
  );
  watchDataScopeTiers(
    () => directory.identity,
    () => tiers.value,
    (held) => {
      const fitted = reconcileDataScopeFilter(list.query.applied.value, held);
      if (fitted) list.query.apply({ filters: fitted });
    },
  );

  return list;

  function filtersFromRoute(): ContactListFilters | undefined {
    const customerId = page.single(page.route.query.customerId);
    const name = page.single(page.route.query.customerName);
    return customerId ? customerContactFilters(customerId, name) : undefined;
  }
}
