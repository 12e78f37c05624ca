/*
 * Reads the members of one department along a cursor and adds page after page to a growing list.
 * load() starts over and can read on until certain people are found, while loadMore() fetches one
 * more page. Each page has to pass mergeMemberPage() before it is shown. A request or page that
 * fails empties the whole list and sets the failed flag, so a partial list is not taken for a good
 * one.
 */
import { onScopeDispose, ref, shallowRef } from 'vue';

import { listWorkflowDirectoryMembersApi, MEMBER_PAGE_SIZE } from '@/api/workflow/definitions';
import type { WorkflowDirectoryMember, WorkflowMemberPage } from '@/api/workflow/definitions';
import { createTurns } from '@/shared/late-answers';

/**
 * Bounds the search for wanted members, should the cursors never come to an end.
 */
const MOST_PAGES = 1000;

/** The members of a department, page by page as they are asked for. */
export function useMemberDirectory() {
  const members = shallowRef<readonly WorkflowDirectoryMember[]>([]);
  const loading = ref(false);
  const failed = ref(false);
  const complete = ref(false);
  const nextCursor = ref('');
  const turns = createTurns();
  let root = '';
  onScopeDispose(turns.end);

  return { clear, complete, failed, load, loadMore, loading, members, nextCursor };

  function clear() {
    // A read under way no longer counts from here on and will not touch the state, so loading has
    // to be reset below.
    turns.end();
    members.value = [];
    loading.value = false;
    failed.value = false;
    complete.value = false;
    nextCursor.value = '';
  }

  async function load(rootDepartmentId: string, wanted: readonly string[] = []): Promise<void> {
    clear();
    root = rootDepartmentId;
    // Without a department the list just stays empty.
    if (root) await read(wanted);
  }

  async function loadMore(): Promise<void> {
    if (!loading.value && nextCursor.value) await read();
  }

  /** The next page, and on until those who are wanted are among them */
  async function read(wanted: readonly string[] = []) {
    const isCurrent = turns.current();
    loading.value = true;
    failed.value = false;
    try {
      // One page is read in any case, more only while somebody wanted is missing and a cursor is
      // left. If the last of them is on page 3, that makes three requests.
      for (let pages = 0; pages < MOST_PAGES && (pages === 0 || misses(wanted)); pages += 1) {
        const cursor = nextCursor.value || undefined;
        const page = await listWorkflowDirectoryMembersApi(root, cursor);
        if (!isCurrent()) return;
        members.value = mergeMemberPage(members.value, page, cursor);
        complete.value = page.complete;
        nextCursor.value = page.nextCursor ?? '';
      }
    } catch {
      if (!isCurrent()) return;
      clear();
      // Set after clear(), which resets it.
      failed.value = true;
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  // Empty ids, as of steps without an approver yet, are not searched for. At the end of the
  // directory this is false even if somebody was not found.
  function misses(wanted: readonly string[]): boolean {
    const known = new Set(members.value.map(({ userId }) => userId));
    return nextCursor.value !== '' && wanted.some((id) => id !== '' && !known.has(id));
  }
}

/** Rejects a page that does not go on where the last one ended: approvers could be missing. */
export function mergeMemberPage(
  held: readonly WorkflowDirectoryMember[],
  page: WorkflowMemberPage,
  cursor?: string,
): WorkflowDirectoryMember[] {
  const { complete, nextCursor, records } = page;
  const merged = Array.isArray(records) ? [...held, ...records] : [];
  const known = new Set(merged.map(({ userId }) => userId));
  // The cursor must be new and equal the last user id of its page: u50 after a page ending in u50
  // goes on, u49 does not. An empty page can therefore only be the last.
  const goesOn = nextCursor && nextCursor !== cursor && nextCursor === records.at(-1)?.userId;
  // The final page has to say so and carry no cursor. Fewer distinct ids than merged records mean
  // that somebody came twice, within the page or among those already held.
  const sound =
    Array.isArray(records) &&
    records.length <= MEMBER_PAGE_SIZE &&
    (complete === true ? !nextCursor : complete === false && Boolean(goesOn)) &&
    records.every(({ departmentId, userId }) => departmentId && userId) &&
    known.size === merged.length;
  if (!sound) throw new Error('Not a page of members');
  return merged;
}
