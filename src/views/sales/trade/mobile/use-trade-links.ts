/*
 * Reads the names and the contract behind the ids in a trade record, for display beside it. The
 * block read looks at the current record when it runs, then asks for names, contract and
 * instalment side by side and merges the answers. Names and instalment each swallow their own
 * failure, so one of them missing does not cost the others.
 */
import { getTradePaymentPlanApi } from '@/api/sales/payment-plans';
import { tradeOptionsApi, type BusinessRecord } from '@/api/sales/trade-records';
import type { CrmRequestConfig } from '@/api/request';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';
import { readLinkedContract } from '@/records/sales/linked-contract';

import { dateText, trimmed, type TradeMobileKind } from './trade-texts';

/** The records that one refers to, by name; what cannot be read is left out. */
export interface TradeLinks {
  contact?: string;
  contract?: BusinessRecord<'contracts'>;
  instalment?: string;
  opportunity?: string;
}

export function useTradeLinks(
  kind: () => TradeMobileKind,
  record: () => BusinessRecord | undefined,
) {
  return useBlockRead(async (config): Promise<TradeLinks> => {
    const current = record();
    // Without a record this is empty, so no names or instalment are asked for.
    const data: Readonly<Record<string, unknown>> = current?.data ?? {};
    const ofContract = kind() === 'contracts';
    // Names that came with the record need no request. One id without its name is enough to ask,
    // since a single answer holds both contacts and opportunities.
    const unnamed =
      ((data.contactId ?? data.primaryContactId) && !current?.contactName) ||
      (data.opportunityId && !current?.opportunityName);
    const [named, contract, instalment] = await Promise.all([
      unnamed ? namesOf(data, config) : {},
      ofContract ? undefined : readLinkedContract(trimmed(data.contractId), config),
      instalmentOf(trimmed(data.paymentPlanId), config),
    ]);
    return { ...named, contract, instalment };
  });
}

async function namesOf(
  data: Readonly<Record<string, unknown>>,
  config: CrmRequestConfig,
): Promise<Pick<TradeLinks, 'contact' | 'opportunity'>> {
  const customerId = trimmed(data.customerId);
  // Contacts and opportunities are looked up within a customer's options, so without a customer
  // there is nowhere to search.
  if (!customerId) return {};
  const options = await tradeOptionsApi(customerId, config).catch(() => undefined);
  // The same precedence as in the check for missing names: the primary contact counts only where
  // contactId is null or undefined.
  const contactId = data.contactId ?? data.primaryContactId;
  return {
    contact: options?.contacts.find(({ id }) => id === contactId)?.displayName,
    opportunity: options?.opportunities.find(({ id }) => id === data.opportunityId)?.name,
  };
}

async function instalmentOf(id: string, config: CrmRequestConfig) {
  // An empty id sends no request, and a failed read gives undefined, which leaves the instalment
  // out.
  const plan = id ? await getTradePaymentPlanApi(id, config).catch(() => undefined) : undefined;
  return plan && `第 ${plan.sequenceNumber} 期 · 到期 ${dateText(plan.dueDate)}`;
}
