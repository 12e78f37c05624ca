/*
 * Writes the papers of contracts, keeps them in memory and serves them to be listed, previewed and
 * downloaded. A request's terms are merged with those of the version it revises, then turned into
 * slots, facts and sections, from which one version in three formats is made. Each file carries a
 * fingerprint of the contract, by which it is later found outdated, and the terms that a revision
 * takes over. The `archived` map is shared with the scan routes: they fill it, and the generation
 * route refuses a contract that is in it.
 */
import type { DocumentPreviewResult } from '../../../src/api/document-preview';
import type {
  ContractDocumentGeneration,
  ContractFileFormat,
  GeneratedContractDocument,
} from '../../../src/api/sales/contract-documents';
import { forbidden, notFound } from '../../core/error';
import { capitalAmount } from '../../core/capital-amount';
import { groupedAmount } from '../../core/money';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { invoiceProfileBook } from '../trade/invoice-profile-book';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { tradeBook, type StoredTrade } from '../trade/trade-book';
import { contractSections, contractSheets, type ContractFacts } from './contract-text';
import { documentMasters } from './document-masters';
import { fillMaster } from './master-file';
import { downloadOf, officeFiles, previewOf, refusal, type OfficeFile } from './office-files';
import { sellerOf } from './seller';

type Contract = StoredTrade<'contracts'>;
/**
 * Partial, since a sample's first version is written from one address slot alone, and an omitted
 * term can come from the revised version.
 */
type Terms = Partial<ContractDocumentGeneration>;

/** What the next version says, too, unless it is told otherwise */
type Kept = Pick<
  Terms,
  'customSlots' | 'deliveryTerms' | 'sellerName' | 'specialClauses' | 'warrantyTerms'
>;

interface ContractFile extends OfficeFile<ContractFileFormat> {
  /** What the contract said when it was written */
  basis: string;
  /**
   * Holds the merged terms, not just those of the request, so that V3 revising V2 still gets a
   * clause first given in V1.
   */
  kept: Kept;
  versionNo: number;
}

const path = '/crm-api/v1/contracts/:id/generated-documents';

/** The documents of each contract, newest version first; a version has all three formats. */
export function contractDocumentBook(gateway: Gateway) {
  const { customers } = gateway.part(customerBook);
  const files = gateway.part(officeFiles);
  const masters = gateway.part(documentMasters);
  const plans = gateway.part(paymentPlanBook);
  const profiles = gateway.part(invoiceProfileBook);
  const trade = gateway.part(tradeBook);
  // Three files per version with the newest version in front, so index 0 belongs to the latest
  // one. `write` relies on this to number the next.
  const written = new Map<string, ContractFile[]>();
  /** When and by whom a contract was locked, with the paper that was signed */
  const archived = new Map<string, { at: string; by: string }>();
  // A snapshot of ids from when the book is built. Contracts added later are not in it and get no
  // paper until `generate` is called for them.
  const seeded = new Set(trade.of('contracts').map(({ id }) => id));

  return { archived, generate, isOutdated, of };

  /** Scans are checked against a document: where one was, there is one. */
  function of(contract: Contract): readonly ContractFile[] {
    const { complianceStatus } = contract.fields;
    const scanned = !['NOT_APPLICABLE', 'PENDING_SCAN'].includes(complianceStatus);
    // The first read writes V1, so even listing or `isOutdated` can create files. The `written`
    // test keeps this to one time for each contract.
    if (!written.has(contract.id) && seeded.has(contract.id) && scanned) {
      write(contract, { customSlots: { buyer_address: '浙江省杭州市滨江区江虹路 1750 号' } });
    }
    return written.get(contract.id) ?? [];
  }

  /** The contract has been changed since. What was submitted keeps its paper when its buyer is merged. */
  function isOutdated(contract: Contract, file = of(contract)[0]): boolean {
    if (!file) return false;
    const { name } = customers.get(contract.fields.customerId) ?? {};
    // `basisOf` leaves the buyer out, so a changed buyer has to be found by name here, and this
    // counts only while the contract is a draft.
    const isAnother = contract.status === 'DRAFT' && file.preview.buyerName !== name;
    return isAnother || file.basis !== basisOf(contract);
  }

  /** Clauses and seller that it does not name stay as the version says that it revises. */
  function generate(contract: Contract, user: GatewayUser, terms: Terms): number {
    const master = masters.textFor(user, 'PURCHASE_CONTRACT', terms.templateId);
    // Without a parent id nothing is found and nothing is inherited. Going through `of` also
    // writes the V1 of a scanned sample first, so that this generation becomes V2.
    const revised = of(contract).find(({ id }) => id === terms.parentDocumentId);
    if (terms.parentDocumentId && !revised) {
      throw refusal('所依据的合同版本不存在，请刷新后重试。');
    }
    // Takes the seller's two bank slots out of the inherited ones, so that they can be dropped
    // while the buyer's slots are kept.
    const { seller_bank, seller_bank_account_no, ...buyer } = revised?.kept.customSlots ?? {};
    const { seller_bank: bank, seller_bank_account_no: account } = terms.customSlots ?? {};
    // Nobody else is paid on the account of the last seller.
    const seller =
      terms.sellerName || bank || account ? {} : { seller_bank, seller_bank_account_no };
    // Later spreads win, and blanks are removed after the merge. A kept address "A" with "B" sent
    // gives "B"; with "" sent the slot disappears, and `slotsOf` falls back to the invoice
    // profile.
    const customSlots = withText({ ...buyer, ...seller, ...terms.customSlots });
    // `customSlots` has to come last, or the unmerged slots of the request would replace the
    // merged ones.
    return write(contract, { ...revised?.kept, ...terms, customSlots }, master);
  }

  /** What the paper says itself, else what the buyer's invoices say */
  function slotsOf({ fields }: Contract, { customSlots }: Terms): Record<string, string> {
    // The first profile counts. A customer without one yields undefined values, which `withText`
    // drops.
    const [profile] = profiles.of(fields.customerId);
    const known = {
      buyer_address: profile?.registeredAddress,
      buyer_bank: profile?.bankName,
      buyer_bank_account_no: profile?.bankAccount,
      buyer_tax_no: profile?.taxNumber,
    };
    // Blanks go before the merge, so that an empty custom slot cannot hide what the profile says.
    return { ...withText(known), ...withText(customSlots) };
  }

  function factsOf(
    { amountText, fields, id, tenantId }: Contract,
    terms: Terms,
    slots: Readonly<Record<string, string>>,
  ): ContractFacts {
    // A contract without an amount is written as 0.00, in digits and in capitals alike.
    const total = amountText ?? '0.00';
    return {
      buyer: [
        ['纳税人识别号', slots.buyer_tax_no ?? '待补充'],
        ['注册地址', slots.buyer_address ?? '待补充'],
        ['开户银行', slots.buyer_bank ?? '待补充'],
        ['对公账号', slots.buyer_bank_account_no ?? '待补充'],
      ],
      buyerName: customers.get(fields.customerId)?.name ?? '',
      currency: fields.currency,
      lines: fields.lines,
      number: fields.number,
      plans: plans.of(id).filter(({ voided }) => !voided),
      sellerAccount: [slots.seller_bank, slots.seller_bank_account_no].filter(Boolean).join('，'),
      sellerName: terms.sellerName?.trim() || sellerOf(tenantId),
      title: fields.name,
      total,
      uppercase: capitalAmount(total, fields.currency),
    };
  }

  function write(contract: Contract, terms: Terms, master?: Parameters<typeof fillMaster>[0]) {
    const slots = slotsOf(contract, terms);
    const facts = factsOf(contract, terms, slots);
    const totalAmountPlain = groupedAmount(facts.total);
    // The slots are spread first, so that a custom slot called `contract_no` or `total_amount`
    // cannot replace the contract's own value. Without a master, as for a sample's V1, `filled`
    // stays undefined.
    const filled =
      master &&
      fillMaster(master, {
        ...slots,
        buyer_name: facts.buyerName,
        contract_no: facts.number,
        delivery_terms: terms.deliveryTerms ?? '',
        seller_name: facts.sellerName,
        special_clauses: terms.specialClauses ?? '',
        total_amount: totalAmountPlain,
        total_amount_uppercase: facts.uppercase,
        warranty_terms: terms.warrantyTerms ?? '',
      });
    const sections = contractSections(facts, terms, filled?.before);
    // Read from the map and not through `of`, which calls `write` for a sample without paper and
    // would recurse without end.
    const earlier = written.get(contract.id) ?? [];
    // With three files of V2 in front this gives 3, and with no files 1.
    const versionNo = 1 + (earlier[0]?.versionNo ?? 0);
    const draft = {
      facts: {
        buyerName: facts.buyerName,
        contractNo: facts.number,
        currency: facts.currency,
        sellerName: facts.sellerName,
        title: facts.title,
        totalAmountPlain,
        totalAmountUppercase: facts.uppercase,
      },
      name: `${facts.number}-${facts.title}-V${versionNo}`,
    };
    // The text and the PDF share the same sections, while the workbook is built from the facts.
    // The suffixes keep the three names of a version apart.
    const made = [
      files.text(draft, sections),
      files.workbook({ ...draft, name: `${draft.name}-明细附表` }, contractSheets(facts)),
      files.pdf({ ...draft, name: `${draft.name}-签章版` }, sections),
    ];
    const { customSlots, deliveryTerms, sellerName, specialClauses, warrantyTerms } = terms;
    // Picked by name, so that `templateId` and `parentDocumentId` do not pass on to the next
    // revision.
    const kept = { customSlots, deliveryTerms, sellerName, specialClauses, warrantyTerms };
    // Stores a new array instead of changing the old one, so a list that `of` has already returned
    // stays as it was.
    written.set(contract.id, [
      ...made.map((file) => ({ ...file, basis: basisOf(contract), kept, versionNo })),
      ...earlier,
    ]);
    return versionNo;
  }
}

/**
 * Trims each text and leaves out those that are missing or blank; undefined gives an empty record.
 */
function withText(
  texts: Readonly<Record<string, string | undefined>> = {},
): Record<string, string> {
  return Object.fromEntries(
    Object.entries(texts).flatMap(([key, text]) => (text?.trim() ? [[key, text.trim()]] : [])),
  );
}

/**
 * The fingerprint that outdates a paper when it changes, for instance if a quantity goes from 2 to
 * 3 or two lines swap places. Compliance status is not part of it, so the result of a scan leaves
 * the paper current.
 */
function basisOf({ amountText, fields }: Contract): string {
  const { currency, lines, name, number } = fields;
  const priced = lines.map((line) => [
    line.productId,
    line.quantity,
    line.unitPrice,
    line.discountRate,
  ]);
  return JSON.stringify([amountText, currency, name, number, priced]);
}

export function registerContractDocuments(gateway: Gateway): void {
  const book = gateway.part(contractDocumentBook);
  const trade = gateway.part(tradeBook);

  gateway.get<never, GeneratedContractDocument[]>(path, ({ params, user }) =>
    book
      .of(trade.readable('contracts', params.id, user))
      .map(({ fileFormat, filename, id, versionNo }) => ({ fileFormat, filename, id, versionNo })),
  );

  gateway.post<ContractDocumentGeneration, { versionNo: number }>(
    path,
    ({ body, params, user }) => {
      const contract = trade.readable('contracts', params.id, user);
      if (!trade.answersFor(contract, user)) throw forbidden('只有合同负责人可以生成合同文档。');
      if (contract.status === 'VOIDED') throw refusal('合同已作废，不能再生成文档。');
      // The entry is made by the archive route of the scans; from then on the versions stay as
      // they are.
      if (book.archived.has(contract.id)) throw refusal('合同已归档锁定，不能再生成文档。');
      return { versionNo: book.generate(contract, user, body) };
    },
    { buttons: ['CRM_TRADE_WRITE'] },
  );

  // Searches only the files of the contract in the path, so the id of another contract's document
  // ends as not found.
  function fileOf(params: Record<string, string>, user: GatewayUser): ContractFile {
    const files = book.of(trade.readable('contracts', params.id, user));
    const file = files.find(({ id }) => id === params.documentId);
    if (!file) throw notFound('文档不存在。');
    return file;
  }

  gateway.get<never, DocumentPreviewResult>(`${path}/:documentId/preview`, ({ params, user }) => {
    const file = fileOf(params, user);
    // Judges the requested file, not the newest. An older version still counts as current if its
    // fingerprint matches the contract again.
    const outdated = book.isOutdated(trade.readable('contracts', params.id, user), file);
    const compliance = { outdated, passed: file.passed && !outdated };
    return { ...previewOf(file), compliance };
  });

  gateway.get(`${path}/:documentId/download`, ({ params, user }) =>
    downloadOf(fileOf(params, user)),
  );
}
