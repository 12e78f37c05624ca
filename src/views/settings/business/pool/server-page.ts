import type { PoolPreviewPage } from '@/api/configuration/pool-policy';

/** The pager of a list that shows one page of the preview. */
export const serverPage = (page: PoolPreviewPage | undefined, disabled: boolean) => ({
  current: page?.page ?? 1,
  disabled,
  mode: 'server' as const,
  pageSize: page?.size ?? 20,
  total: page?.total ?? 0,
});
