/*
 * Runs the catalogue of posts on an API that returns the whole list. Searching, paging, reading
 * one post and checking whether a post was stored are all done here on a freshly fetched list. The
 * page is set up first because the drawer needs its `work`; the page in turn reaches the drawer
 * through a callback.
 */
import { computed } from 'vue';

import { listHrPostsApi, saveHrPostApi } from '@/api/hr/master';
import type { HrPost } from '@/api/hr/master';
import { POST_MASTER_FIELDS } from '@/api/hr/master-fields';
import { KnownReason } from '@/records/desktop/use-page-work';
import type { PagePart } from '@/records/desktop/use-page-work';

import { useMasterDrawer } from './use-master-drawer';
import { mayOnEmployees, useMasterPage } from './use-master-page';
import type { MasterQuery } from './use-master-page';

export type PostCataloguePage = ReturnType<typeof usePostCatalogue>;

/** The posts that people can have; they come all at once. */
export function usePostCatalogue(loadPanels: () => Promise<unknown>) {
  const mayChange = computed(() => mayOnEmployees('CRM_HR_EMPLOYEE_MANAGE'));
  const { canLeave, list, work } = useMasterPage<HrPost>({
    fetch,
    loadPanels,
    // Called later, when `drawer` exists; a plain array here would read the constant before it is
    // set.
    parts: (): PagePart[] => [drawer],
  });
  const drawer = useMasterDrawer<HrPost>({
    allSections: POST_MASTER_FIELDS,
    // The right alone decides, whatever the post.
    allows: () => mayChange.value,
    existingOf: ({ postId, version }) => ({ id: postId, version }),
    // An absent remark is passed on as null, so the drawer gets the same four keys for each post.
    fieldsOf: ({ postCode, postName, postSort, remark }) => ({
      ...{ postCode, postName, postSort },
      remark: remark ?? null,
    }),
    given: { postSort: '0' },
    // Code and name must both match on the same post; sort number and remark are not compared.
    isStored: async (fields) =>
      (await listHrPostsApi()).some(
        ({ postCode, postName }) => postCode === fields.postCode && postName === fields.postName,
      ),
    read,
    save: saveHrPostApi,
    sections: () => POST_MASTER_FIELDS,
    work,
  });

  return {
    // Only the key 'edit' opens the drawer for changing; other keys open it for reading.
    act: ({ postId }: HrPost, key: string) => drawer.show(postId, key === 'edit'),
    canLeave,
    drawer,
    list,
    mayChange,
    work,
  };

  /** Codes are looked for as they are written: some differ by a capital alone. */
  async function fetch({ keyword, page, size }: MasterQuery) {
    // Name and code are joined by a space, so 'Clerk' with code 'A1' is also found by 'Clerk A1'.
    // An empty keyword matches every post.
    const found = (await listHrPostsApi()).filter(({ postCode, postName }) =>
      `${postName} ${postCode}`.includes(keyword),
    );
    // Page 2 at size 20 takes indexes 20 to 39. The total is counted before the cut, and a page
    // past the end is empty.
    return { items: found.slice((page - 1) * size, page * size), total: found.length };
  }

  async function read(id: string): Promise<HrPost> {
    // Reading the list again gives the current version of the post; one that has been removed
    // meanwhile ends in a reason the user can read.
    const post = (await listHrPostsApi()).find(({ postId }) => postId === id);
    if (!post) throw new KnownReason('资料未加载，请刷新。');
    return post;
  }
}
