/** Lists in dialogs have pages of one size. */
export const DIALOG_PAGE_SIZE = 20;

/** The `pagination` of such a list; none while everything fits on one page */
export const dialogPages = (current: number, total = 0) =>
  total > DIALOG_PAGE_SIZE && {
    current,
    mode: 'server' as const,
    pageSize: DIALOG_PAGE_SIZE,
    total,
  };
