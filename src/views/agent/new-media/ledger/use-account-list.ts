/*
 * Feeds the ledger's list: the accounts that pass the current filter, the choices for narrowing
 * them, and the buttons for each row. Everything is derived from the workbench's workspace, filter
 * and rights, so a patched workspace or a changed filter shows without further calls. Nothing is
 * written here.
 */
import { computed } from 'vue';

import type { MediaAccount } from '@/api/agent/new-media/accounts';
import { useUserStore } from '@/framework/stores';
import { labelOptions } from '@/shared/label-options';

import { FORMAT_LABELS, LIFECYCLE_LABELS } from '../rules/media-labels';
import { ownerDisplayName } from '../rules/person-name';
import type { Workbench } from '../workbench/use-workbench';
import { filterAccounts } from './account-filter';
import { sameMediaPlatformAccounts } from './account-links';

/** The accounts of the ledger: what narrows them, and what this user may do with one */
export function useAccountList({ accountFilter, rights, workspace }: Workbench) {
  const user = useUserStore();
  // Empty until a workspace is there, so the code below needs no check of its own.
  const accounts = computed(() => workspace.value?.platformAccounts ?? []);
  const platforms = computed(() =>
    (workspace.value?.platformCatalog ?? []).map(({ code, name }) => ({
      label: name,
      value: code,
    })),
  );

  // `conditions` is built once, so the platform choices are a getter that looks at the computed
  // list on each access. The other two come from fixed label tables. In all three, `none` equals
  // the value of the first option.
  return {
    accounts,
    actionsOf,
    conditions: [
      {
        key: 'platformCode',
        label: '所属平台',
        none: 'ALL',
        /** Known once the workbench has been read */
        get options() {
          return [{ label: '全部平台', value: 'ALL' }, ...platforms.value];
        },
      },
      {
        key: 'status',
        label: '账号状态',
        none: 'ALL',
        options: [{ label: '全部状态', value: 'ALL' }, ...labelOptions(LIFECYCLE_LABELS)],
      },
      {
        key: 'format',
        label: '可用体裁',
        none: 'ALL',
        options: [{ label: '全部体裁', value: 'ALL' }, ...labelOptions(FORMAT_LABELS)],
      },
    ] as const,
    ownerOf: ({ ownerName, ownerUserId }: MediaAccount) =>
      ownerDisplayName(user.userInfo, { id: ownerUserId, name: ownerName }),
    shown: computed(() => filterAccounts(accounts.value, accountFilter)),
  };

  function actionsOf(account: MediaAccount) {
    const { canRevealSecrets, canWrite } = rights.value;
    // Merging takes the right to write and at least one candidate to merge with. A user who may
    // write but not reveal, on an account without candidates, gets edit, interfaces and delete.
    const mergeable = canWrite && sameMediaPlatformAccounts(accounts.value, account).length > 0;
    return [
      ...(canWrite ? [{ key: 'edit', label: '编辑' }] : []),
      ...(canRevealSecrets ? [{ key: 'reveal', label: '查看凭据' }] : []),
      ...(canWrite ? [{ key: 'interfaces', label: '接口配置' }] : []),
      ...(mergeable ? [{ key: 'merge', label: '合并至主号' }] : []),
      ...(canWrite ? [{ danger: true, key: 'delete', label: '删除' }] : []),
    ];
  }
}
