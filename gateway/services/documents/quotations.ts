/*
 * Serves the quotation rounds of an opportunity: list, add, compare, turn into a draft contract,
 * void, preview and download. Each handler first resolves the opportunity, with readable on the
 * GET routes and editable on the POST routes, and looks up rounds under the id that comes back.
 * Converting and voiding both pass through openRound, which refuses a round that is voided or has
 * a contract. State lives in the stored rounds of the quotation book, which these two handlers
 * change in place.
 */
import type {
  QuotationDiff,
  QuotationDraft,
  QuotationSnapshot,
} from '../../../src/api/sales/sales-documents';
import { centsOf, moneyText } from '../../core/money';
import type { Gateway } from '../../core/types';
import { opportunityBook } from '../opportunities/opportunity-book';
import { tradeBook } from '../trade/trade-book';
import { tradeFields } from '../trade/trade-fields';
import { tradeNumbers } from '../trade/trade-numbers';
import { downloadOf, inOneSentence, previewOf, refusal } from './office-files';
import { quotationBook, type StoredRound } from './quotation-book';
import { lineDiffsOf } from './quotation-text';

const path = '/crm-api/v1/opportunities/:id/quotations';
const writers = { buttons: ['CRM_OPPORTUNITY_WRITE'] };

export function registerQuotations(gateway: Gateway): void {
  const book = gateway.part(quotationBook);
  const numbers = gateway.part(tradeNumbers);
  const opportunities = gateway.part(opportunityBook);
  const rules = gateway.part(tradeFields);
  const trade = gateway.part(tradeBook);

  // Leaves the file, lines and terms out of the answer. The conversion state is derived on each
  // call from the contract the book finds, so it overrides the round's own snapshotStatus; without
  // a contract that status stands and the contract id is null.
  function answerOf(stored: StoredRound): QuotationSnapshot {
    const { file, lines, terms, ...round } = stored;
    const contract = book.contractOf(stored);
    return {
      ...round,
      convertedContractId: contract?.id ?? null,
      snapshotStatus: contract ? 'CONVERTED_TO_CONTRACT' : round.snapshotStatus,
    };
  }

  gateway.get<never, QuotationSnapshot[]>(path, ({ params, user }) =>
    book.of(opportunities.readable(params.id, user).id).map(answerOf),
  );

  gateway.post<QuotationDraft, QuotationSnapshot>(
    path,
    async ({ body, params, user }) => {
      const opportunity = opportunities.editable(params.id, user);
      return answerOf(await book.add(opportunity, body, user));
    },
    writers,
  );

  /** Of the two newest rounds that still stand */
  gateway.get<never, QuotationDiff>(`${path}/diff`, ({ params, user }) => {
    const rounds = book.of(opportunities.readable(params.id, user).id);
    // Voided rounds are skipped as long as two others remain. With V3 voided, V2 is compared with
    // V1; with V2 voided and only V1 left, the fallback to all rounds still compares V2 with V1.
    // The first round becomes the target, so the order that book.of returns matters.
    const standing = rounds.filter(({ snapshotStatus }) => snapshotStatus !== 'VOIDED');
    const [target, base] = standing.length > 1 ? standing : rounds;
    if (!target || !base) throw refusal('至少需要两轮报价才能比对。');
    // Amounts are text, so the difference goes through cents and back. It is target minus base: a
    // newer round that is cheaper gives a negative delta.
    return {
      baseTotalAmount: base.totalAmount,
      baseVersionNo: base.versionNo,
      deltaTotalAmount: moneyText(centsOf(target.totalAmount) - centsOf(base.totalAmount)),
      lineDiffs: lineDiffsOf(base.lines, target.lines),
      targetTotalAmount: target.totalAmount,
      targetVersionNo: target.versionNo,
    };
  });

  gateway.post<{ contractName?: string }, { contractNumber: string; totalAmount: string }>(
    `${path}/:quotationId/convert-to-contract`,
    ({ body, params, tenantId, user }) => {
      const opportunity = opportunities.editable(params.id, user);
      const round = openRound(opportunity.id, params.quotationId);
      // When the reservation yields no number, the contract takes the quotation's number behind
      // "HT-".
      const number = numbers.reserve(tenantId, 'contracts').number ?? `HT-${round.quotationNumber}`;
      // The || also catches a name of nothing but spaces, which trim leaves as an empty string.
      const name = body.contractName?.trim() || `${opportunity.name} 销售合同`;
      const texts = { name, number, remark: round.terms.join('\n') };
      const fields = book.contractFields(opportunity, round.lines as never, texts);
      // Both checks come before trade.add, so a refused number or field leaves no contract behind
      // and the round unmarked.
      const checked = inOneSentence(() => {
        numbers.check(tenantId, 'contracts', number, undefined);
        return rules.check('contracts', user, fields as never, undefined, round.lines);
      });
      // The status stands behind the spread, so a conversion yields a draft whatever the checked
      // fields contain.
      const contract = trade.add(user, 'contracts', { ...checked, status: 'DRAFT' });
      round.convertedContractId = contract.id;
      return { contractNumber: number, totalAmount: contract.amountText ?? '' };
    },
    { buttons: ['CRM_TRADE_WRITE'] },
  );

  gateway.post(
    `${path}/:quotationId/void`,
    ({ params, user }) => {
      const { id } = opportunities.editable(params.id, user);
      // The round stays in the book with a new status, so earlier versions remain listed.
      openRound(id, params.quotationId).snapshotStatus = 'VOIDED';
    },
    writers,
  );

  // Guards the two routes that change a round. Preview and download call book.find directly, so
  // this refusal does not apply to the files of voided or converted rounds.
  function openRound(opportunityId: string, id: string | undefined): StoredRound {
    const round = book.find(opportunityId, id);
    if (round.snapshotStatus === 'VOIDED') throw refusal('该报价已作废，请刷新后核对。');
    if (book.contractOf(round)) throw refusal('该报价已转为合同草稿，请刷新后核对。');
    return round;
  }

  gateway.get(`${path}/:quotationId/preview`, ({ params, user }) => {
    const { id } = opportunities.readable(params.id, user);
    return previewOf(book.find(id, params.quotationId).file);
  });

  gateway.get(`${path}/:quotationId/download`, ({ params, user }) => {
    const { id } = opportunities.readable(params.id, user);
    return downloadOf(book.find(id, params.quotationId).file);
  });
}
