/*
 * Keeps the quotation rounds of each opportunity and writes a workbook for each new one. A draft
 * is first checked as if its lines were a contract's, which also yields the line amounts; then add
 * numbers the round, sums it, draws the sheet, with a master's words if there is one, and archives
 * the file. Only then does the round enter the map and replace the active one. Other services
 * reach a round through of and find, and use contractOf and contractFields to turn it into a
 * contract.
 */
import type { QuotationDraft, QuotationSnapshot } from '../../../src/api/sales/sales-documents';
import { discountFault, typedNumber, validUntilFault } from '../../../src/api/sales/quotation-line';
import type { TradeFields } from '../../../src/api/sales/trade-records';
import { isDateText, shanghaiToday } from '../../../src/shared/date-range';
import { capitalAmount } from '../../core/capital-amount';
import { centsOf, groupedAmount, moneyText, sumOf } from '../../core/money';
import { notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import type { StoredOpportunity } from '../opportunities/opportunity-book';
import type { TradeOf } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';
import { tradeFields } from '../trade/trade-fields';
import { documentBook, type WrittenDocument } from './document-book';
import { documentMasters } from './document-masters';
import { fillMaster } from './master-file';
import { inOneSentence, officeFiles, refusal } from './office-files';
import { fullAmount, plainNumber, quotationSheet, type QuotedLine } from './quotation-text';
import { sellerOf } from './seller';

export interface StoredRound extends QuotationSnapshot {
  /**
   * The archived workbook; its id is the round's id too.
   */
  file: WrittenDocument;
  lines: QuotedLine[];
  /** How it is to be paid and delivered, and what else was said */
  terms: string[];
}

/** The rounds of each opportunity's quotation, newest first. */
export function quotationBook(gateway: Gateway) {
  const { contacts } = gateway.part(contactBook);
  const { customers } = gateway.part(customerBook);
  const documents = gateway.part(documentBook);
  const files = gateway.part(officeFiles);
  const masters = gateway.part(documentMasters);
  const rules = gateway.part(tradeFields);
  const trade = gateway.part(tradeBook);
  const rounds = new Map<string, StoredRound[]>();
  // Shared by all opportunities and not reset by a new day: the eighth quotation of this book ends
  // in -0008 whatever the date before it.
  let count = 0;

  return { add, contractFields, contractOf, find, of };

  function of(opportunityId: string): readonly StoredRound[] {
    return rounds.get(opportunityId) ?? [];
  }

  /** The contract that it became. One that was refused or voided is never submitted again: another can follow. */
  function contractOf({ convertedContractId }: StoredRound): TradeOf<'contracts'> | undefined {
    // A new round has null here, so it has no contract until the conversion writes an id.
    const contract = trade.find('contracts', convertedContractId);
    return contract?.status === 'REJECTED' || contract?.status === 'VOIDED' ? undefined : contract;
  }

  function find(opportunityId: string, id: string | undefined): StoredRound {
    const round = of(opportunityId).find((one) => one.id === id);
    if (!round) throw notFound('报价快照不存在。');
    return round;
  }

  /** A round is a contract in the making and keeps its rules. */
  function contractFields(
    opportunity: StoredOpportunity,
    lines: readonly TradeFields[],
    texts: { name: string; number: string; remark?: string },
  ) {
    // A contact who is no longer active is left out, while the quotation itself goes on.
    const contact = contacts.get(opportunity.primaryContactId ?? '');
    return {
      ...texts,
      currency: 'CNY',
      customerId: opportunity.customerId,
      lines: [...lines],
      opportunityId: opportunity.id,
      orderDate: shanghaiToday(gateway.clock.now()),
      primaryContactId: contact?.status === 'ACTIVE' ? contact.id : null,
    };
  }

  function linesOf(
    opportunity: StoredOpportunity,
    { lines }: QuotationDraft,
    user: GatewayUser,
  ): QuotedLine[] {
    if (!lines?.length) throw refusal('报价至少包含一项产品。');
    const sent = lines.map(({ discountRate, productId, quantity }) => {
      // Salespeople enter the part that is paid, and an empty entry means the full price.
      const paid = typedNumber(discountRate ?? '') || '100';
      const fault = discountFault(paid);
      if (fault) throw refusal(fault);
      // Contracts keep the part taken off, in hundredths of a percent during the sum: 85 paid is
      // 8500, 10000 less 8500 is 1500, and that reads 15. The price below comes from the product,
      // never from the draft.
      return {
        discountRate: plainNumber(moneyText(10_000n - centsOf(paid))),
        productId,
        quantity,
        unitPrice: trade.find('products', productId)?.fields.standardPrice ?? '0',
      };
    });
    // The dash stands in for the number, which add draws only after the lines have passed.
    const fields = contractFields(opportunity, sent, { name: opportunity.name, number: '-' });
    // The contract's rules report faults by field; the quotation screen shows the first of them as
    // one sentence.
    const checked = inOneSentence(() => rules.check('contracts', user, fields as never));
    // Remarks are matched by position, so the check has to return the lines in the order they were
    // sent.
    return checked.fields.lines.map((line, nth) => ({
      ...line,
      code: trade.find('products', line.productId)?.fields.code ?? '',
      remark: lines[nth]?.remark ?? '',
    }));
  }

  async function add(
    opportunity: StoredOpportunity,
    draft: QuotationDraft,
    user: GatewayUser,
  ): Promise<StoredRound> {
    const lines = linesOf(opportunity, draft, user);
    // The form of the date is checked first, so the comparison with today gets either a real date
    // or an empty text. Leaving the date out is allowed.
    if (draft.validUntil && !isDateText(draft.validUntil))
      throw refusal('请填写有效的报价有效期。');
    const ended = validUntilFault(draft.validUntil ?? '', shanghaiToday(gateway.clock.now()));
    if (ended) throw refusal(ended);
    const master = masters.textFor(user, 'QUOTATION', draft.templateId);
    const earlier = of(opportunity.id);
    const versionNo = earlier.length + 1;
    // Counted after the checks and the choice of master, so a refused draft uses up no number. If
    // archiving fails later, the number is skipped.
    count += 1;
    const day = shanghaiToday(gateway.clock.now()).replaceAll('-', '');
    const quotationNumber = `BJ-${day}-${String(count).padStart(4, '0')}`;
    const title = draft.quotationTitle?.trim() || `${opportunity.name} 正式产品报价单`;
    const buyerName = customers.get(opportunity.customerId)?.name ?? '';
    const sellerName = draft.sellerName?.trim() || sellerOf(user.tenantId);
    // Two sums over the same lines, one at full price and one after discount. Two pieces at 100.00
    // with 85 paid give 200.00 and 170.00, and the round's discountAmount is the 30.00 between
    // them.
    const original = sumOf(lines.map(fullAmount));
    const total = sumOf(lines.map(({ lineAmount }) => lineAmount));
    const totalAmount = moneyText(total);
    const totalAmountUppercase = capitalAmount(totalAmount);
    const validUntil = draft.validUntil ?? '';
    // Gives a list of one or none, so that a term nobody filled in leaves no empty line when
    // spread.
    const told = (label: string, text: string | undefined) => (text ? [`${label}：${text}`] : []);
    const terms = [
      ...told('付款条件', draft.paymentTerms),
      ...told('交付条件', draft.deliveryTerms),
      ...told('备注', draft.remark),
    ];
    // Both sets of words are passed: the titles appear only when there is no master, while the
    // notes follow in either case.
    const sheet = quotationSheet(lines, {
      master:
        master &&
        fillMaster(master, {
          buyer_name: buyerName,
          quotation_no: quotationNumber,
          seller_name: sellerName,
          total_amount: groupedAmount(totalAmount),
          total_amount_uppercase: totalAmountUppercase,
        }),
      notes: [
        // The words of a master have no place for it.
        ...(master ? told('有效期至', validUntil) : []),
        ...terms,
      ],
      titles: [
        title,
        [`报价编号：${quotationNumber}`, ...told('有效期至', validUntil)].join('\u3000'),
        `客户：${buyerName}\u3000卖方：${sellerName}`,
      ],
      total: totalAmount,
    });
    const written = files.workbook(
      {
        facts: {
          buyerName,
          sellerName,
          title,
          totalAmountPlain: groupedAmount(totalAmount),
          totalAmountUppercase,
        },
        name: `${title}-V${versionNo}`,
      },
      [sheet],
    );
    // Everything that changes the rounds comes after this wait. If archiving fails, the earlier
    // round stays ACTIVE and no new one is listed.
    const file = await documents.archive(written, opportunity, user, '生成报价单');
    const round: StoredRound = {
      convertedContractId: null,
      discountAmount: moneyText(original - total),
      file,
      id: file.id,
      lines,
      originalAmount: moneyText(original),
      quotationNumber,
      snapshotStatus: 'ACTIVE',
      terms,
      totalAmount,
      totalAmountUppercase,
      validUntil: validUntil || null,
      versionNo,
      xlsxFilename: file.filename,
      xlsxRecordFileId: file.recordFileId,
    };
    // The old rounds are changed in place, so whoever holds one sees it SUPERSEDED. Rounds in any
    // other status keep it.
    for (const old of earlier) {
      if (old.snapshotStatus === 'ACTIVE') old.snapshotStatus = 'SUPERSEDED';
    }
    // A new list is stored, so one handed out by of before does not grow.
    rounds.set(opportunity.id, [round, ...earlier]);
    return round;
  }
}
