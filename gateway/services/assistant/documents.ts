/*
 * Writes the sales documents of an opportunity and new versions of a contract, as scripts that
 * pause wherever the user or a call has to answer. Nothing is written before the user's permission
 * has been obtained. Each document is a job of its own that leaves a receipt on the desk; a job
 * that is refused becomes a line in the closing reply and does not stop the others. Most jobs go
 * through the same routes as the pages, while the requirement list is written directly.
 */
import type { GeneratedContractDocument } from '../../../src/api/sales/contract-documents';
import type {
  ActiveProduct,
  GeneratedStageDocument,
  QuotationSnapshot,
} from '../../../src/api/sales/sales-documents';
import type {
  OpportunityRecord,
  OpportunityStage,
} from '../../../src/api/sales/opportunity-records';
import { customerBook } from '../customers/customer-book';
import { refusal } from '../documents/office-files';
import { writeRequirements } from '../documents/requirement-documents';
import { findOne, linkTo, opportunitiesByName } from './lookups';
import { approve, attempt, call, conclude, mayCreate, once, useTool } from './script';
import type { Desk, Script } from './script';

const api = '/crm-api/v1';

/** One document of each kind; what cannot be written is named with its reason. */
export function* writeDocuments(desk: Desk, name: string): Script {
  const record = yield* findOne(desk, name, opportunitiesByName);
  if (!record) return;
  const { opportunity } = record;
  const summary = `为商机“${opportunity.name}”生成需求确认清单、阶段文档、报价单与购买合同`;
  // A quotation and a contract cannot be withdrawn here.
  const allowed = yield* approve(desk, {
    domain: 'sales',
    entityType: 'document',
    operation: 'CREATE_DRAFT',
    reason: '生成后的报价单与合同草稿只能在对应页面作废。',
    summary,
    targetId: opportunity.id,
  });
  if (!allowed) return;

  desk.log('SKILL_LOADED', { skillName: '销售文档编制' });
  /** What the user has to know of the documents */
  const notes: string[] = [];
  let done = 0;
  // Calling a generator function runs none of its body, so these four jobs start only when
  // `attempt` drives them, one after the other. The order matters: `contract` looks for an active
  // quotation, which may be the one that `quotation` has just made. If a quotation already stands,
  // `quotation` is refused, yet `contract` can still use the standing one.
  for (const [label, job] of [
    ['需求确认清单', requirements(desk, record, notes)],
    ['阶段文档', stageDocument(desk, opportunity)],
    ['报价单', quotation(desk, opportunity, notes)],
    ['购买合同', contract(desk, opportunity)],
  ] as const) {
    // A string is the reason why the job was refused; anything else means that it ran to its end.
    const written = yield* attempt(job);
    if (typeof written === 'string') notes.push(`${label}未生成：${written}`);
    else {
      done += 1;
      yield* useTool(desk, 'wps_generate_contract', `${label}已生成并归档`);
    }
  }
  const link = linkTo('/sales/opportunities', opportunity);
  // Only finished jobs count. With three written and one refused, the first line says 3 and the
  // reason follows among the notes, one to a line.
  const result =
    done > 0 ? `已为商机 ${link} 生成${done}份文档。` : `没有为商机 ${link} 生成文档。`;
  yield* conclude(desk, [result, ...notes].join('\n'));
}

/** The next version of a contract's text with what the user wants in it. */
export function* reviseContract(desk: Desk, contractId: string, wish: string): Script {
  const path = `${api}/contracts/${contractId}/generated-documents`;
  const summary = `按“${wish}”生成购买合同的下一版本`;
  if (!(yield* mayCreate(desk, { entityType: 'document', summary, targetId: contractId }))) return;
  // The first entry of the list becomes the parent of the new version. An empty list gives null,
  // the same parent that `contract` sends for a first document.
  const [latest] = yield* call<GeneratedContractDocument[]>(desk, 'GET', path);
  const { versionNo } = yield* call<{ versionNo: number }>(desk, 'POST', path, {
    ...once(),
    parentDocumentId: latest?.id ?? null,
    specialClauses: wish,
    templateId: null,
  });
  yield* useTool(desk, 'wps_generate_contract', `购买合同 V${versionNo} 已生成，金额未变`);
  addContract(desk, contractId, `购买合同 V${versionNo}`);
  yield* conclude(desk, `购买合同 V${versionNo} 已生成，已写入您的补充条款。`);
}

// eslint-disable-next-line require-yield -- one of several jobs, the only one that waits for nobody
function* requirements(
  desk: Desk,
  { customerName, opportunity }: OpportunityRecord,
  notes: string[],
): Script {
  const { gateway, user } = desk;
  const customers = gateway.part(customerBook);
  const customer = customers.readable(opportunity.customerId, user);
  // This job calls `writeRequirements` directly instead of a route, so it has to check the right
  // to edit itself. Being able to read the customer is not enough.
  if (!customers.accessOf(customer, user).canEdit) throw refusal('您不能为该客户归档文件。');
  const { id } = writeRequirements(gateway, customer);
  // Added only after the writing, so a refused list leaves no advice about a document that does
  // not exist.
  notes.push('需求确认清单引用了跟进记录原文，发给客户前请删去内部内容。');
  desk.addReceipt({
    entityType: 'customer_requirement_checklist',
    summary: `${customerName} · 需求确认清单`,
    targetId: id,
    targetRoute: `/sales/follow-ups?subjectType=CUSTOMER&subjectId=${customer.id}&customerDocId=${id}`,
    withdrawable: false,
  });
}

function* stageDocument(
  desk: Desk,
  { id, name, stage }: { id: string; name: string; stage: OpportunityStage },
): Script {
  // The spreadsheet may be missing from the answer; its id in the link is then left empty, while
  // the receipt always points to the text document.
  const { companionXlsx, docx, stageName } = yield* call<GeneratedStageDocument>(
    desk,
    'POST',
    `${api}/opportunities/${id}/stage-documents`,
    { ...once(), includeXlsx: true, stageCode: stage },
  );
  desk.addReceipt({
    entityType: 'opportunity_stage_document',
    summary: `${name} · ${stageName}文档`,
    targetId: docx.id,
    targetRoute: `/sales/opportunities?entityId=${id}&stageDocId=${docx.id}&stageXlsxId=${companionXlsx?.id ?? ''}`,
    withdrawable: false,
  });
}

/** A trial one, where nobody has made an offer yet */
function* quotation(
  desk: Desk,
  { id, name }: { id: string; name: string },
  notes: string[],
): Script {
  const path = `${api}/opportunities/${id}/quotations`;
  const rounds = yield* call<QuotationSnapshot[]>(desk, 'GET', path);
  // Anything but a voided quotation blocks a new one, including one that has already become a
  // contract. If all earlier rounds are voided, a new round is made.
  const standing = rounds.find(({ snapshotStatus }) => snapshotStatus !== 'VOIDED');
  if (standing) throw refusal(`已有报价 V${standing.versionNo}，没有改动。`);
  const products = yield* call<ActiveProduct[]>(desk, 'GET', `${api}/products?status=ACTIVE`);
  // The first active product priced in CNY, in the order of the list. It is only a placeholder,
  // hence the note below that asks the user to check product and quantity.
  const product = products.find(({ currency }) => currency === 'CNY');
  if (!product) throw refusal('没有可以报价的产品。');
  const round = yield* call<QuotationSnapshot>(desk, 'POST', path, {
    ...once(),
    lines: [{ discountRate: '100', productId: product.id, quantity: '1' }],
  });
  notes.push(`报价单暂按“${product.name}”1件编制，请核对产品与数量后使用。`);
  desk.addReceipt({
    entityType: 'quotation_snapshot',
    summary: `${name} · 报价单 V${round.versionNo}`,
    targetId: round.id,
    targetRoute: `/sales/opportunities?entityId=${id}&snapshotId=${round.id}`,
    withdrawable: false,
  });
}

/** From the quotation that still stands. */
function* contract(desk: Desk, { id, name }: { id: string; name: string }): Script {
  const path = `${api}/opportunities/${id}/quotations`;
  // A function and not a value, because the list is read twice: once to find the quotation, and
  // again after the conversion, when the entry carries the contract's id.
  const rounds = () => call<QuotationSnapshot[]>(desk, 'GET', path);
  const round = (yield* rounds()).find(({ snapshotStatus }) => snapshotStatus === 'ACTIVE');
  if (!round) throw refusal('没有可以转为合同的报价。');
  yield* call(desk, 'POST', `${path}/${round.id}/convert-to-contract`, once());
  const converted = (yield* rounds()).find((one) => one.id === round.id);
  const contractId = converted?.convertedContractId ?? '';
  // The conversion creates the contract, but its text is a separate document that has to be asked
  // for under the new contract's id.
  yield* call(desk, 'POST', `${api}/contracts/${contractId}/generated-documents`, {
    ...once(),
    parentDocumentId: null,
    templateId: null,
  });
  addContract(desk, contractId, `${name} · 购买合同`);
}

/**
 * The receipt points to the contract and not to the generated document, so receipts for several
 * versions of one contract lead to the same place.
 */
function addContract(desk: Desk, contractId: string, summary: string): void {
  desk.addReceipt({
    entityType: 'contract_document',
    summary,
    targetId: contractId,
    targetRoute: `/sales/commercial?entityId=${contractId}`,
    withdrawable: false,
  });
}
