/*
 * Reads one staff entry together with the account directory, lets the caller pick an account
 * through `userId`, and binds the two after a confirmation. `start` has to succeed first, since
 * `submit` and `reread` do nothing while `shown` is empty. The picked account is derived from
 * `shown` and `userId`, so replacing `shown` looks it up again in the newer directory.
 */
import { computed, ref } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { bindHrStaffAccountApi, getHrStaffApi } from '@/api/hr/master';
import type { HrStaff } from '@/api/hr/master';
import { listHrDirectoryApi } from '@/api/hr/records';
import type { HrDirectoryEntry } from '@/api/hr/records';
import { confirm } from '@/components/desktop/confirm';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { toldAs, useRecordLook } from '@/records/desktop/use-record-look';

const UNREAD_TEXT = '人员或账号目录未加载，请刷新。';
const QUESTION = '确认将该账号关联到此员工？本操作不调整账号角色或部门。';

/** Links a user account to a staff entry; whoever was linked first stays. */
export function useAccountLink(work: PageWork) {
  const look = useRecordLook<{ accounts: readonly HrDirectoryEntry[]; staff: HrStaff }>(work);
  const { open, shown } = look;
  const userId = ref('');
  // Undefined while nothing is picked, and also when the picked id is missing from the directory;
  // `submit` then stops early.
  const account = computed(() =>
    shown.value?.accounts.find((entry) => entry.userId === userId.value),
  );

  return {
    account,
    clear,
    describeWrite: failingWith(
      '关联未完成或结果未知，请刷新核对；已关联其他员工的账号需先在用户中心处理。',
    ),
    open,
    reread,
    shown,
    start,
    submit,
    userId,
  };

  function clear() {
    look.clear();
    userId.value = '';
  }

  function start(staffId: string): Promise<void> {
    return look.start(() => read(staffId).catch(toldAs(UNREAD_TEXT)));
  }

  async function read(staffId: string) {
    // Both must arrive: if either request fails the whole read fails, so a staff entry is never
    // shown without its directory.
    const [staff, accounts] = await Promise.all([
      getHrStaffApi(staffId),
      listHrDirectoryApi('EMPLOYEE'),
    ]);
    return { accounts, staff };
  }

  /** The choice stays; whom accounts belong to by now may have changed. */
  async function reread(): ReturnType<Reread> {
    const before = shown.value;
    if (!before) return undefined;
    const latest = await read(before.staff.id);
    // Compared by identity: if the panel was cleared or filled anew during the read, this answer
    // belongs to an earlier state and is dropped.
    if (shown.value !== before) return undefined;
    // Must come before the check below, because `account` is recomputed from `shown` and would
    // otherwise still tell whom the account belonged to before.
    shown.value = latest;
    return account.value?.staffId === latest.staff.id ? TOOK_EFFECT : undefined;
  }

  async function submit(): Promise<void> {
    const { staff } = shown.value ?? {};
    const chosen = account.value;
    // The choice is compared again after the question, since it can change while the dialog is
    // open. A refused confirmation or a different entry ends here without a write.
    if (!staff || !chosen || !(await confirm(QUESTION)) || account.value !== chosen) return;
    // The account's owner as last read goes along with the request, as an empty text when it had
    // none.
    await work.complete(
      () => bindHrStaffAccountApi(staff, chosen.userId, chosen.staffId ?? ''),
      '账号已关联。',
    );
  }
}
