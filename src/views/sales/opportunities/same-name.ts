/*
 * Looks for an unfinished opportunity of the same customer under the same name, and words the
 * warning about it.
 */
import type { CrmRequestConfig } from '@/api/request';
import { queryOpportunityRecordsApi } from '@/api/sales/opportunity-records';
import { named } from '@/shared/named';

/** The name of an open opportunity of the customer that is called the same. */
export async function findSameName(
  customerId: string,
  name: string,
  config?: CrmRequestConfig,
): Promise<string | undefined> {
  const wanted = name.trim();
  const { items } = await queryOpportunityRecordsApi(
    { customerId, keyword: wanted },
    1,
    50,
    config,
  );
  // The answer to a keyword may hold other names, so whole names are compared: " Line A" equals
  // "line a", "Line AB" does not.
  const same = items.find(
    ({ opportunity }) =>
      opportunity.stage !== 'WON' &&
      opportunity.stage !== 'LOST' &&
      opportunity.name.trim().toLowerCase() === wanted.toLowerCase(),
  );
  return same?.opportunity.name;
}

export const sameNameText = (name: string) =>
  `该客户已有同名未结束商机“${named(name)}”，请打开现有商机或修改名称。`;
