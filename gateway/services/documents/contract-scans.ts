/*
 * Checks uploaded scans of sealed contracts and moves the contract's compliance status by the
 * result. An upload goes through `checkOf` to `readScan`, whose verdict makes the contract
 * effective, sends it to review or blocks it. A pending review is decided by an administrator who
 * does not own the contract. An approved contract that is verified can then be archived, which
 * writes to the map shared with the document book and closes it to further scans and papers. The
 * tenant's policy is read anew for each check.
 */
import type {
  ComplianceCheck,
  CompliancePolicy,
  ComplianceScanResult,
  ComplianceStatus,
  ComplianceWorkbench,
} from '../../../src/api/sales/contract-compliance';
import type { ContractComplianceStatus } from '../../../src/api/sales/trade-record-fields';
import { capitalAmount } from '../../core/capital-amount';
import { forbidden, notFound } from '../../core/error';
import { groupedAmount } from '../../core/money';
import { holdsButton, isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { tradeBook, type StoredTrade } from '../trade/trade-book';
import { contractDocumentBook } from './contract-documents';
import { refusal } from './office-files';
import { scanPageOf } from './scan-page';
import { readScan } from './scan-reading';

type Contract = StoredTrade<'contracts'>;
interface StoredCheck extends ComplianceCheck {
  /** A scan that is a picture is its own only page. */
  picture?: Blob;
  /**
   * Decides the contract's next state on upload; `answerOf` takes it off before a check goes into
   * the workbench.
   */
  verdict: ComplianceStatus;
}

const root = '/crm-api/v1/contracts';
const checksPath = `${root}/:id/compliance-checks`;
/**
 * Shared by upload and archive. The review route has its own rule in `mayReview` instead.
 */
const writers = { buttons: ['CRM_TRADE_WRITE'] };

/** What a verdict makes of the contract */
const stateAfter: Readonly<Partial<Record<ComplianceStatus, ContractComplianceStatus>>> = {
  COMPLIANT_PASS: 'VERIFIED_EFFECTIVE',
  MANUAL_REVIEW_REQUIRED: 'MANUAL_REVIEW_REQUIRED',
};
/** The scans behind the states of the sample contracts */
const sampleScans: Readonly<Partial<Record<ContractComplianceStatus, string>>> = {
  MANUAL_REVIEW_REQUIRED: '手写改动',
  NON_COMPLIANT_BLOCK: '无章',
  VERIFIED_EFFECTIVE: '盖章件',
};

const standardPolicy: CompliancePolicy = {
  blockPrepaymentUntilVerified: false,
  handwrittenAlterationAction: 'MANUAL_REVIEW_REQUIRED',
  missingSignatureAction: 'MANUAL_REVIEW_REQUIRED',
  requireBuyerSignature: true,
};

/** What the checks of sealed scans have found, by contract, and the rules of each tenant */
export function contractScanBook(gateway: Gateway) {
  const { customers } = gateway.part(customerBook);
  const policies = new Map<string, CompliancePolicy>();
  const checks = new Map<string, StoredCheck[]>();
  // Looked up at each check, so a changed policy applies from the next scan on, and earlier checks
  // keep their result.
  const policyOf = (tenantId: string) => policies.get(tenantId) ?? standardPolicy;

  return { checkOf, checks, checksOf, policies, policyOf };

  /** Newest first */
  function checksOf(contract: Contract): StoredCheck[] {
    const known = checks.get(contract.id);
    if (known) return known;
    // Works backwards from the state to a file name for `readScan`: NON_COMPLIANT_BLOCK gives 无章,
    // read as check 1. States without an entry start with no checks.
    const sample = sampleScans[contract.fields.complianceStatus];
    const first = sample ? [checkOf(contract, sample, 1)] : [];
    // Stored even when empty, so that a sample check is made at most once. `checkOf` draws a
    // random id each time, and a second making would break the ids already handed to clients.
    checks.set(contract.id, first);
    return first;
  }

  // Builds a check from the contract as it stands now but stores nothing; the callers do that and
  // also supply the number.
  function checkOf(
    contract: Contract,
    filename: string,
    checkNo: number,
    picture?: Blob,
  ): StoredCheck {
    const { amountText, fields, tenantId } = contract;
    const total = amountText ?? '0.00';
    // A picture is one page, and anything else, a PDF or a sample, counts as 3. The page route
    // takes this as its upper bound.
    const pageCount = picture ? 1 : 3;
    const read = readScan(
      filename,
      {
        buyerName: customers.get(fields.customerId)?.name ?? '',
        number: fields.number,
        signedDate: fields.orderDate,
        total: groupedAmount(total),
        uppercase: capitalAmount(total, fields.currency),
      },
      policyOf(tenantId),
      pageCount,
    );
    // A review is opened only by the verdict MANUAL_REVIEW_REQUIRED; with null, the review route
    // refuses the check.
    return {
      ...read,
      checkNo,
      id: crypto.randomUUID(),
      pageCount,
      picture,
      reviewStatus: read.verdict === 'MANUAL_REVIEW_REQUIRED' ? 'PENDING_REVIEW' : null,
      vlmChannelStatus: read.seals.length > 0 ? 'VLM_2X_SEAL_RECHECK' : 'VLM_SINGLE',
    };
  }
}

export function registerContractScans(gateway: Gateway): void {
  const { customers } = gateway.part(customerBook);
  const documents = gateway.part(contractDocumentBook);
  const trade = gateway.part(tradeBook);
  const { checkOf, checks, checksOf, policies, policyOf } = gateway.part(contractScanBook);
  const { archived } = documents;

  const contractOf = (id: string | undefined, user: GatewayUser) =>
    trade.readable('contracts', id, user);

  // The upload and review routes both change the state through here, so that `touch` follows each
  // change.
  function enter(contract: Contract, state: ContractComplianceStatus) {
    contract.fields.complianceStatus = state;
    trade.touch(contract);
  }

  gateway.get<never, ComplianceWorkbench>(checksPath, ({ params, user }) => {
    const contract = contractOf(params.id, user);
    const { amountText, fields } = contract;
    // This read can create data: `checksOf` adds a sample's first check, and `documents.of` below
    // may write its first paper.
    const [latest] = checksOf(contract);
    // Files come newest version first, so the first DOCX found is the latest one.
    const reference = documents.of(contract).find(({ fileFormat }) => fileFormat === 'DOCX');
    const archive = archived.get(contract.id);
    return {
      authoritativeSnapshot: {
        buyerName: customers.get(fields.customerId)?.name ?? '',
        contractNo: fields.number,
        currency: fields.currency,
        referenceDocumentId: reference?.id ?? null,
        totalAmount: groupedAmount(amountText),
        totalAmountPlain: groupedAmount(amountText),
        totalAmountUppercase: capitalAmount(amountText ?? '0', fields.currency),
      },
      canArchive: mayArchive(contract, user),
      canReview: latest?.reviewStatus === 'PENDING_REVIEW' && mayReview(contract, user),
      complianceStatus: fields.complianceStatus,
      contractNo: fields.number,
      latestCheck: latest ? answerOf(latest) : null,
      policy: policyOf(contract.tenantId),
      signedArchivedAt: archive?.at ?? null,
      signedArchivedBy: archive?.by ?? null,
    };
  });

  const answerOf = ({ picture, verdict, ...check }: StoredCheck): ComplianceCheck => check;

  /** Nobody passes a scan of their own contract. */
  const mayReview = ({ ownerUserId }: Contract, user: GatewayUser) =>
    isAdministrator(user) && ownerUserId !== user.id;

  // Serves as the flag in the workbench and as the guard of the archive route, so the two cannot
  // disagree. The `archived` test makes a second archiving fail.
  const mayArchive = (contract: Contract, user: GatewayUser) =>
    contract.fields.complianceStatus === 'VERIFIED_EFFECTIVE' &&
    contract.status === 'APPROVED' &&
    !archived.has(contract.id) &&
    holdsButton(user, 'CRM_TRADE_WRITE') &&
    trade.answersFor(contract, user);

  gateway.post<never, ComplianceScanResult>(
    checksPath,
    async ({ files, params, user }) => {
      const contract = contractOf(params.id, user);
      const file = files.get('file');
      if (!trade.answersFor(contract, user)) throw forbidden('只有合同负责人可以上传盖章扫描件。');
      if (contract.status !== 'APPROVED') throw refusal('合同审批通过后才能核验盖章扫描件。');
      if (archived.has(contract.id)) throw refusal('合同已归档锁定，不能再上传扫描件。');
      // A missing file and one of zero bytes are refused alike. The ending may be in either case,
      // so SCAN.PDF and scan.jpeg both pass.
      if (!file?.size || !/\.(pdf|png|jpe?g)$/i.test(file.name)) {
        throw refusal('请上传 PDF、PNG 或 JPG 格式的盖章扫描件。');
      }
      // Fetched before the new check is made, because its length gives the number: a sample with
      // its check 1 gets 2, a contract without checks gets 1.
      const earlier = checksOf(contract);
      // The bytes of a picture are copied so that the page route can return them in later
      // requests. A PDF leaves this undefined, and its pages come from `scanPageOf`.
      const picture = /\.pdf$/i.test(file.name) ? undefined : new Blob([await file.arrayBuffer()]);
      const check = checkOf(contract, file.name, earlier.length + 1, picture);
      checks.set(contract.id, [check, ...earlier]);
      // Verdicts without an entry in `stateAfter` block the contract. The newest scan decides, so
      // one that fails also takes an effective contract back to blocked.
      enter(contract, stateAfter[check.verdict] ?? 'NON_COMPLIANT_BLOCK');
      return {
        checkNo: check.checkNo,
        contractComplianceStatus: contract.fields.complianceStatus,
        seals: check.seals,
        verdict: check.verdict,
      };
    },
    writers,
  );

  gateway.get(`${checksPath}/:checkId/pages/:pageNo`, ({ params, user }) => {
    const check = checksOf(contractOf(params.id, user)).find(({ id }) => id === params.checkId);
    const pageNo = Number(params.pageNo);
    // Written as a negated range because `Number('abc')` is NaN, which fails both comparisons and
    // so ends as not found; `pageNo < 1 || pageNo > pageCount` would let it through.
    if (!check || !(pageNo >= 1 && pageNo <= check.pageCount)) throw notFound('扫描页不存在。');
    return new Response(check.picture ?? scanPageOf(check, pageNo), {
      headers: { 'Content-Type': 'image/png' },
    });
  });

  gateway.post<
    { approved: boolean; comment: string },
    { contractComplianceStatus: ComplianceStatus }
  >(`${checksPath}/:checkId/review`, ({ body, params, user }) => {
    const contract = contractOf(params.id, user);
    const [latest] = checksOf(contract);
    if (!mayReview(contract, user)) throw forbidden('合同负责人不能复核自己的合同。');
    // Only the newest check can be reviewed, and only once: a later upload puts another id in
    // front, and a decision ends PENDING_REVIEW.
    if (latest?.id !== params.checkId || latest?.reviewStatus !== 'PENDING_REVIEW') {
      throw refusal('该次核验已有结论，请刷新后核对。');
    }
    // Trimmed before it is measured, so two letters between spaces count as 2 and pass, while
    // spaces alone count as 0. A missing comment becomes an empty text.
    const comment = String(body.comment ?? '').trim();
    if (comment.length < 2 || comment.length > 500) throw refusal('请填写2至500字的复核意见。');
    // Anything but a literal true, a missing value or the text "true" included, is a rejection.
    const approved = body.approved === true;
    // Changes the stored check in place, so the workbench shows the decision at its next read. The
    // verdict stays as the scan gave it.
    Object.assign(latest, {
      reviewComment: comment,
      reviewedAt: gateway.clock.iso(),
      reviewedBy: user.name,
      reviewStatus: approved ? 'APPROVED' : 'REJECTED',
    });
    enter(contract, approved ? 'VERIFIED_EFFECTIVE' : 'NON_COMPLIANT_BLOCK');
    return { contractComplianceStatus: contract.fields.complianceStatus };
  });

  gateway.post<never, { contractNo: string; signedArchivedAt: string }>(
    `${root}/:id/archive`,
    ({ params, user }) => {
      const contract = contractOf(params.id, user);
      if (!mayArchive(contract, user)) throw refusal('合同尚未核验生效或已归档，请刷新后核对。');
      // Read once, so that the archive entry and the answer carry the same time.
      const at = gateway.clock.iso();
      archived.set(contract.id, { at, by: user.name });
      return { contractNo: contract.fields.number, signedArchivedAt: at };
    },
    writers,
  );

  gateway.put<CompliancePolicy>(
    `${root}/compliance-policy`,
    ({ body, tenantId }) => {
      // A missing or unknown action becomes manual review; blocking has to be named exactly.
      const action = (value: unknown) =>
        value === 'NON_COMPLIANT_BLOCK' ? value : 'MANUAL_REVIEW_REQUIRED';
      const blockPrepaymentUntilVerified = body.blockPrepaymentUntilVerified === true;
      // Replaces the whole policy without merging. A body that leaves out `requireBuyerSignature`
      // therefore sets it to false, although the standard policy has true.
      policies.set(tenantId, {
        blockPrepaymentUntilVerified,
        handwrittenAlterationAction: action(body.handwrittenAlterationAction),
        missingSignatureAction: action(body.missingSignatureAction),
        requireBuyerSignature: body.requireBuyerSignature === true,
      });
      // The trade book holds its own set of tenants, so it has to follow in both directions;
      // without the delete, switching the rule off would leave the tenant in it.
      if (blockPrepaymentUntilVerified) trade.paymentsWaitForScan.add(tenantId);
      else trade.paymentsWaitForScan.delete(tenantId);
    },
    { buttons: ['CRM_CONFIG_MANAGE'] },
  );
}
