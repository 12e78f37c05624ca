/*
 * Narrows the account list by platform, status, format and keyword; an account must pass all four.
 * The page number is kept in the same filter but left to the caller, so paging comes after
 * filtering.
 */
import type { MediaAccount } from '@/api/agent/new-media/accounts';
import { matchesKeyword } from '@/shared/search-text';

/** Each is `ALL` or a code, but for the words to look for and the page that shows. */
export interface AccountFilter {
  format: string;
  keyword: string;
  page: number;
  platformCode: string;
  status: string;
}

export const emptyAccountFilter = (): AccountFilter => ({
  format: 'ALL',
  keyword: '',
  page: 1,
  platformCode: 'ALL',
  status: 'ALL',
});

export function filterAccounts(
  accounts: readonly MediaAccount[],
  { format, keyword, platformCode, status }: Omit<AccountFilter, 'page'>,
): MediaAccount[] {
  // ALL lets everything through; otherwise the codes must be equal. An account without a format
  // counts as ARTICLE_AND_VIDEO.
  const fits = (wanted: string, value: string) => wanted === 'ALL' || wanted === value;
  return accounts.filter(
    (account) =>
      fits(platformCode, account.platformCode) &&
      fits(status, account.lifecycleStatus) &&
      fits(format, account.supportedFormats ?? 'ARTICLE_AND_VIDEO') &&
      matchesKeyword(searched(account), keyword),
  );
}

/**
 * Phone and e-mail are searched in their masked form.
 */
const searched = (account: MediaAccount) => [
  account.accountName,
  account.platformName,
  account.platformUid,
  account.ownerName,
  account.productLineName,
  account.boundMobileMasked,
  account.boundEmailMasked,
  account.remark,
];
