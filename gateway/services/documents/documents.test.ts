/*
 * Runs the document services through their routes, from a quotation to a contract, its papers, the
 * check of the signed scan and the payments. A fresh gateway with sample records is opened before
 * each test, and most steps go through requests made as a certain user. Where a situation has no
 * request of its own here, the test changes the stored record directly. Previews serve as the
 * usual view of what was written, and one test opens the downloaded files themselves.
 */
import { strFromU8, unzipSync } from 'fflate';
import { beforeEach, describe, expect, it } from 'vitest';

import type { DocumentPreviewResult } from '../../../src/api/document-preview';
import type {
  DocumentTemplate,
  GeneratedContractDocument,
} from '../../../src/api/sales/contract-documents';
import type { BusinessRecord } from '../../../src/api/sales/trade-records';
import type { ComplianceWorkbench } from '../../../src/api/sales/contract-compliance';
import type {
  ActiveProduct,
  GeneratedStageDocument,
  QuotationDiff,
  QuotationSnapshot,
} from '../../../src/api/sales/sales-documents';
import { groupedAmount } from '../../core/money';
import { staff } from '../../core/people';
import { workbookFileOf } from '../../core/workbook';
import { zipOf } from '../../core/zip';
import { openServices } from '../../testing';
import { services } from '..';
import { customerBook } from '../customers/customer-book';
import { opportunityBook } from '../opportunities/opportunity-book';
import { invoiceProfileBook } from '../trade/invoice-profile-book';
import { tradeBook } from '../trade/trade-book';
import { requiredSlots } from './master-file';

const { colleague, sales, tenantAdmin } = staff;
const api = '/crm-api/v1';

/**
 * Picks samples by what they are, not by id: an opportunity of the salesperson in the PROPOSAL
 * stage and an approved contract in CNY. If the samples change so that either is gone, this throws
 * at once and no test goes on with undefined.
 */
function open() {
  const { as, gateway } = openServices(services);
  const trade = gateway.part(tradeBook);
  // Returns the answer without looking at the status. A refused request therefore comes back as
  // its error body under type T, and shows up in the expectations that follow.
  const read = async <T>(path: string, user = sales) =>
    (await as(user)('GET', `${api}/${path}`)).answer as T;
  const own = [...gateway.part(opportunityBook).opportunities.values()].find(
    ({ ownerUserId, stage }) => ownerUserId === sales.id && stage === 'PROPOSAL',
  );
  // Turns a product code into its id as the salesperson sees it; an unknown code gives undefined.
  const product = (code: string) =>
    trade.seenBy(sales, 'products').find(({ fields }) => fields.code === code)?.id;
  const contract = trade
    .of('contracts')
    .find(
      ({ fields, ownerUserId, status }) =>
        ownerUserId === sales.id && status === 'APPROVED' && fields.currency === 'CNY',
    );
  if (!own || !contract) throw new Error('No samples to start from');
  return { as, contract, gateway, own, product, read, trade };
}

/**
 * Looks the code up because the sample product in USD may be any; the empty string stands for none
 * found.
 */
const usdProduct = (trade: ReturnType<typeof open>['trade']) =>
  trade.of('products').find(({ fields }) => fields.currency === 'USD')?.fields.code ?? '';

/**
 * The file goes under the name file, which is the field the upload route of the masters reads.
 */
const formOf = (fields: Record<string, string>, file: File) => {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  form.append('file', file);
  return form;
};

/**
 * Two at 99.99 make 199.98, and 10 percent off leaves 179.982, so the total of 179.98 fits the
 * line. Here discountRate is the part taken off. Change a number and the total has to follow.
 */
const mallOrder = {
  buyerName: '宁波新客机械有限公司',
  externalOrderNo: 'W-1',
  lines: [
    {
      discountRate: '10',
      productName: '备件',
      quantity: '2',
      skuCode: 'X1',
      unit: '套',
      unitPrice: '99.99',
    },
  ],
  mallChannel: 'OFFICIAL_WEB',
  orderStatus: 'PENDING_SIGN',
  totalAmount: '179.98',
};

describe('documents of the local gateway', () => {
  let world: ReturnType<typeof open>;
  // The tests change stored records in place, so sharing one world would make them depend on their
  // order.
  beforeEach(() => {
    world = open();
  });

  it('rounds are priced, compared, written with formulas and become contract drafts', async () => {
    const { as, own, product, read, trade } = world;
    const path = `${api}/opportunities/${own.id}/quotations`;
    const quote = (lines: object[], requestId: string) =>
      as(sales)('POST', path, { lines, paymentTerms: '发货前付清', requestId });
    // In a quotation discountRate is the percentage still paid: 90 means ten percent off.
    const measuring = { discountRate: '90', productId: product('CP-1001'), quantity: '2' };
    expect(await quote([{ ...measuring, quantity: '1.5' }], 'a')).toMatchObject({
      answer: { message: '数量须大于0，最多0位小数。' },
      status: 400,
    });
    // The full price of two is 856000.00, so one costs 428000. The version is 1 although a request
    // came before it, which shows that a refused round uses up no number.
    const { answer } = await quote([{ ...measuring, discountRate: '100' }], 'b');
    expect(answer).toMatchObject({ totalAmount: '856000.00', versionNo: 1 });
    const second = await quote(
      [
        { ...measuring, quantity: '2.0' },
        { productId: product('CP-1003'), quantity: '3' },
      ],
      'c',
    );
    // Two machines at 90 percent cost 770400, and three of the other product add 7800, which makes
    // 778200. The discount is the missing tenth of 856000.
    const round = second.answer as QuotationSnapshot;
    expect(round).toMatchObject({ discountAmount: '85600.00', totalAmount: '778200.00' });
    const diff = await read<QuotationDiff>(`opportunities/${own.id}/quotations/diff`);
    // The new total less the old one: 778200 - 856000 = -77800. Writing the quantity as 2.0 where
    // it was 2 is no change, so the first line counts as a changed discount alone.
    expect(diff.deltaTotalAmount).toBe('-77800.00');
    expect(diff.lineDiffs.map(({ changeType }) => changeType)).toEqual(['折扣调整', '新增']);

    const { preview } = await read<DocumentPreviewResult>(
      `opportunities/${own.id}/quotations/${round.id}/preview`,
    );
    // The lines start in row 5 below the banners and the headers. The quotation has one column
    // fewer in front of its numbers than the contract sheet, hence D, E and F here.
    expect(preview?.sheets?.[0]?.formulas).toEqual([
      'ROUND(D5*E5*F5/100,2)',
      'ROUND(D6*E6*F6/100,2)',
      'SUM(G5:G6)',
    ]);

    // The price list has ended since.
    const listed = trade.find('products', measuring.productId)?.fields;
    // The price still holds for a round that was already quoted, so the conversion below has to
    // succeed with the total of that round.
    if (listed) listed.validTo = '2026-12-17';
    const convert = `${path}/${round.id}/convert-to-contract`;
    const draft = await as(sales)('POST', convert, { contractName: '测量机销售合同' });
    expect(draft.answer).toMatchObject({ totalAmount: round.totalAmount });
    // One round cannot become a second contract while the first still stands. After that one is
    // rejected further down, the same request succeeds.
    expect((await as(sales)('POST', convert, {})).status).toBe(400);
    const made = trade.of('contracts').find(({ fields }) => fields.name === '测量机销售合同');
    // The meaning turns round on the way: 90 percent paid becomes 10 percent off, and a line
    // quoted without a rate becomes 0 off.
    expect(made?.fields.lines.map(({ discountRate }) => discountRate)).toEqual(['10', '0']);
    const { id: opportunityId, primaryContactId } = own;
    const fields = { opportunityId, primaryContactId, remark: '付款条件：发货前付清' };
    expect(made).toMatchObject({ fields, status: 'DRAFT' });
    if (made) trade.setStatus(made, 'REJECTED', '折扣有误');
    expect((await as(sales)('POST', convert, {})).status).toBe(200);
  });

  // The flag says whether internal knowledge may stand in the paper. For LOST, the note and the
  // expected amount have to appear; for NEGOTIATION they must not, and the kind of contact and the
  // quotation number appear instead.
  it.each([
    ['NEGOTIATION', false],
    ['LOST', true],
  ])('what colleagues noted stands in the paper of %s: %s', async (stageCode, told) => {
    const { as, own, read } = world;
    const path = `opportunities/${own.id}/stage-documents`;
    // The time is 23:10 UTC on the 17th, while the paper is expected to say the 18th. This catches
    // a date that is cut from the UTC text and not taken in local time.
    await as(sales)('POST', `${api}/follow-ups`, {
      activityType: 'CALL',
      content: '底价还能让 8%',
      nextContactAt: null,
      occurredAt: '2026-12-17T23:10:00.000Z',
      ownerUserId: sales.id,
      subjectId: own.id,
      subjectType: 'OPPORTUNITY',
      visibility: 'TEAM',
    });
    // Without a quotation there would be no number for the negotiation paper to name, and the last
    // expectation could not tell the two papers apart.
    const lines = [{ productId: world.product('CP-1001'), quantity: '1' }];
    const quotations = `${api}/opportunities/${own.id}/quotations`;
    const round = (await as(sales)('POST', quotations, { lines, requestId: 'q' }))
      .answer as QuotationSnapshot;
    const body = { includeXlsx: false, requestId: 'a', stageCode };
    const { answer } = await as(sales)('POST', `${api}/${path}`, body);
    const { docx } = answer as GeneratedStageDocument;
    const { preview } = await read<DocumentPreviewResult>(`${path}/${docx.id}/preview`);
    const text = JSON.stringify(preview);
    expect(text.includes('2026-12-18 底价还能让 8%')).toBe(told);
    expect(text.includes(groupedAmount(own.expectedAmountText))).toBe(told);
    // The memo for the customer says when they talked, and what was offered.
    expect(text.includes('2026-12-18 电话')).toBe(!told);
    expect(text.includes(round.quotationNumber)).toBe(!told);
  });

  it('a master is read whatever its runs, and its words stand in the contract', async () => {
    const { as, contract, gateway, read, trade } = world;
    const { customerId } = contract.fields;
    const [title] = gateway.part(invoiceProfileBook).of(customerId);
    // A zip with this single entry is enough of a Word file for the reader, which keeps the text
    // under test in plain sight.
    const masterOf = (text: string) =>
      new File([zipOf({ 'word/document.xml': text })], '母版.docx');
    const upload = (text: string) =>
      as(tenantAdmin)(
        'POST',
        `${api}/document-templates`,
        formOf(
          { docCategory: 'PURCHASE_CONTRACT', templateCode: 'A', templateName: '集团' },
          masterOf(text),
        ),
      );
    // Each run carries its own properties, as word processors write them, and keeps its spaces, so
    // joined runs must give the text exactly.
    const run = (text: string) => `<w:r><w:rPr/><w:t xml:space="preserve">${text}</w:t></w:r>`;
    // The slot for the buyer's name is split over two runs, so it can be found only after the runs
    // are joined. The escaped ampersand has to come out as a plain one. The slot for the total is
    // left out on purpose, for the refusal that follows.
    const text = `<w:p>${run('甲方 {{buyer')}${run('_name}} &amp; {{seller_name}}')}</w:p><w:p>${run('{{contract_no}}{{total_amount_uppercase}}')}</w:p>`;
    expect(await upload(text)).toMatchObject({
      answer: { message: '母版缺少必需占位符：{{total_amount}}。' },
      status: 400,
    });
    const { answer } = await upload(
      `${text}<w:p>${run('{{total_amount}}')}</w:p><w:p>${run('税号 {{buyer_tax_no}}，地址 {{buyer_address}}')}</w:p>`,
    );
    const { id: templateId } = answer as DocumentTemplate;
    const path = `contracts/${contract.id}/generated-documents`;
    const generate = (requestId: string) =>
      as(sales)('POST', `${api}/${path}`, {
        parentDocumentId: null,
        requestId,
        specialClauses: '含两次现场培训',
        templateId,
      });
    // The master is still a draft, so it cannot be written from; after publishing, the same choice
    // is accepted. Making it the default matters for the mall order at the end of this test.
    expect(await generate('a')).toMatchObject({ status: 400 });
    await as(tenantAdmin)('POST', `${api}/document-templates/${templateId}/publish`, {
      setAsDefault: true,
    });
    expect(await generate('b')).toMatchObject({ status: 200 });
    expect(await as(colleague)('POST', `${api}/${path}`, {})).not.toMatchObject({ status: 200 });

    const documents = await read<GeneratedContractDocument[]>(path);
    // One generation writes three files, and they stand first in the list in this order. Other
    // tests rely on it when they take the first entry or the first three.
    expect(documents.slice(0, 3).map(({ fileFormat }) => fileFormat)).toEqual([
      'DOCX',
      'XLSX',
      'PDF',
    ]);
    const [docx] = documents;
    const { preview } = await read<DocumentPreviewResult>(`${path}/${docx?.id}/preview`);
    const said = preview?.sections?.map((section) => section.text);
    expect(said).toContain(`甲方 ${preview?.buyerName} & 澄海智能装备有限公司`);
    // The tax number comes from the buyer's invoice profile. The address was not given, and a
    // blank to fill in by hand takes the place of the slot.
    expect(said).toContain(`税号 ${title?.taxNumber}，地址 ________`);
    // This master has no place for it.
    expect(said).toContain('含两次现场培训');

    // An order of the shop has nobody who would choose the default one.
    await as(sales)('POST', `${api}/external-mall-orders/sync`, mallOrder);
    // The sync adds the contract at the end of the list and has its paper written without a
    // further request. The buyer's name in the wording of the uploaded master proves that the
    // default was used.
    const order = trade.of('contracts').at(-1);
    const made = `contracts/${order?.id}/generated-documents`;
    const [paper] = await read<GeneratedContractDocument[]>(made);
    const shown = await read<DocumentPreviewResult>(`${made}/${paper?.id}/preview`);
    expect(shown.preview?.sections?.map((section) => section.text)).toContain(
      `甲方 ${mallOrder.buyerName} & 澄海智能装备有限公司`,
    );
  });

  it('a quotation on a master of the enterprise says until when it stands', async () => {
    const { as, own, product, read } = world;
    // Puts each required slot into a row of its own, so the master stays valid when the list of
    // required slots changes.
    const words = requiredSlots.QUOTATION.map((slot) => [`{{${slot}}}`]);
    const master = new File([workbookFileOf([{ name: '报价单', rows: words }])], '母版.xlsx');
    const fields = { docCategory: 'QUOTATION', templateCode: 'B', templateName: '集团' };
    const templates = `${api}/document-templates`;
    // The same workbook is refused as a contract master: the category decides which kind of file
    // is expected, whatever the slots in it.
    const asContract = formOf({ ...fields, docCategory: 'PURCHASE_CONTRACT' }, master);
    expect((await as(tenantAdmin)('POST', templates, asContract)).answer).toMatchObject({
      message: '无法读取该文件，请上传有效的 Word (.docx) 母版。',
    });
    const uploaded = await as(tenantAdmin)('POST', templates, formOf(fields, master));
    const { id: templateId } = uploaded.answer as DocumentTemplate;
    // Not made the default, so the quotation gets this master just because it names the id.
    await as(tenantAdmin)('POST', `${templates}/${templateId}/publish`, { setAsDefault: false });
    const path = `opportunities/${own.id}/quotations`;
    const { answer } = await as(sales)('POST', `${api}/${path}`, {
      lines: [{ productId: product('CP-1001'), quantity: '1' }],
      requestId: 'a',
      templateId,
      validUntil: '2027-01-17',
    });
    const { id } = answer as QuotationSnapshot;
    const { preview } = await read<DocumentPreviewResult>(`${path}/${id}/preview`);
    expect(preview?.sheets?.[0]?.rows).toContainEqual(['有效期至：2027-01-17']);
  });

  it('every product that is offered for a quotation can be quoted', async () => {
    const { as, own, read } = world;
    const offered = await read<ActiveProduct[]>('products?status=ACTIVE');
    // Quotes the offered CNY products in a single round, so one that cannot be quoted makes the
    // whole request fail. The answer would then be a message without a version number.
    const lines = offered
      .filter(({ currency }) => currency === 'CNY')
      .map(({ id }) => ({ discountRate: '100', productId: id, quantity: '1' }));
    const { answer } = await as(sales)('POST', `${api}/opportunities/${own.id}/quotations`, {
      lines,
      requestId: 'a',
    });
    expect(answer).toMatchObject({ versionNo: 1 });
  });

  it('the files of a contract open and hold what their previews show', async () => {
    const { as, contract, gateway, read } = world;
    const path = `contracts/${contract.id}/generated-documents`;
    // Gives the first line a text that no other field holds, so finding it in the file proves that
    // the contract's own lines were written.
    Object.assign(contract.fields.lines[0] ?? {}, { specification: '直径 25 毫米' });
    await as(sales)('POST', `${api}/${path}`, { requestId: 'a', templateId: null });
    // The download has to be read as raw bytes, so the request goes straight to the gateway and
    // needs its own token, which the helper for users otherwise takes care of.
    const token = gateway.tokens.issue(sales.id).access_token;
    const bytesOf = async ({ id }: GeneratedContractDocument) => {
      const request = new Request(`http://gateway${api}/${path}/${id}/download`, {
        headers: { Authorization: `Bearer ${token}` },
      });
      return new Uint8Array(await (await gateway.fetch(request)).arrayBuffer());
    };
    const [docx, xlsx, pdf] = await Promise.all(
      (await read<GeneratedContractDocument[]>(path)).slice(0, 3).map(bytesOf),
    );
    if (!docx || !xlsx || !pdf) throw new Error('A file is missing');
    // If the entry were missing, the packed bytes would be searched in its place and the
    // expectations would fail on the text.
    const text = strFromU8(unzipSync(docx)['word/document.xml'] ?? docx);
    const buyer = gateway.part(customerBook).customers.get(contract.fields.customerId)?.name;
    const parties = [buyer, '澄海智能装备有限公司', '乙方（盖章）'];
    for (const said of [contract.fields.number, ...parties, '直径 25 毫米']) {
      expect(text).toContain(said);
    }
    const sheet = strFromU8(unzipSync(xlsx)['xl/sheet1.xml'] ?? xlsx);
    // The formula and its result are stored side by side, so a program that does not calculate
    // still shows the total, and it is that of the contract.
    expect(sheet).toContain(`</f><v>${contract.amountText}</v>`);
    // Column 8 holds the amounts. It has to be wider than the grouped total is long, or a
    // spreadsheet would show hash signs in place of the number.
    const [, room] = /<col min="8" max="8" width="(\d+)"/.exec(sheet) ?? [];
    expect(Number(room)).toBeGreaterThan(groupedAmount(contract.amountText).length);
    expect(strFromU8(pdf.slice(0, 8))).toBe('%PDF-1.5');
  });

  it.each(['CNY', 'USD'])(
    'a contract in %s that was changed after its paper waits for a new one',
    async (currency) => {
      const { as, product, read, trade } = world;
      const code = currency === 'CNY' ? 'CP-1001' : usdProduct(trade);
      // Serves just to borrow a customer for the contract made here.
      const [own] = trade.of('contracts').filter(({ ownerUserId }) => ownerUserId === sales.id);
      const line = { discountRate: '0', productId: product(code), quantity: '1', unitPrice: '100' };
      const fields = {
        currency,
        customerId: own?.fields.customerId,
        lines: [line],
        name: '测量机合同',
        number: 'HT-1',
        orderDate: '2026-12-18',
      };
      const records = `${api}/business-records/contracts`;
      const made = (await as(sales)('POST', records, { fields })).answer as BusinessRecord;
      // The contract keeps the product as it was agreed.
      const agreed = trade.find('products', line.productId)?.fields;
      // Changed after the contract was made and before its first paper, so a paper that looked the
      // product up again would show the new words.
      if (agreed) agreed.specification = '改型后的规格';
      const path = `contracts/${made.id}/generated-documents`;
      const customSlots = {
        buyer_address: '东风路 8 号',
        seller_bank: '工商银行',
        seller_bank_account_no: '6222 01',
      };
      const generate = (requestId: string, more: object) =>
        as(sales)('POST', `${api}/${path}`, { ...more, requestId, templateId: null });
      // The newest paper comes first, so this is the DOCX of the last generation and also the
      // right parent for the next one.
      const latest = async () => (await read<GeneratedContractDocument[]>(path))[0]?.id;
      const paper = async () => read<DocumentPreviewResult>(`${path}/${await latest()}/preview`);
      // Reads the record first because a change must name the time of the version it is based on.
      // An old time could be refused for that reason and hide the answer the test is after.
      const change = async (step: string, method: string, changes: object) => {
        const { data } = await read<BusinessRecord>(`business-records/contracts/${made.id}`);
        const body = { expectedUpdatedAt: data.updatedAt, fields: changes };
        return (await as(sales)(method, `${records}/${made.id}${step}`, body)).status;
      };

      expect((await generate('a', { customSlots })).status).toBe(200);
      const numerals = currency === 'CNY' ? '壹佰元整' : '美元壹佰元整';
      expect((await paper()).preview).toMatchObject({ currency, totalAmountUppercase: numerals });
      // Twenty at 100 make 2,000.00 where the paper still says 100. From here the paper counts as
      // outdated, and the contract cannot be submitted until a new one is written.
      const more = { ...fields, lines: [{ ...line, quantity: '20' }] };
      expect(await change('', 'PUT', more)).toBe(200);
      expect((await paper()).compliance).toEqual({ outdated: true, passed: false });
      expect(await change('/actions/SUBMIT', 'POST', {})).toBe(400);
      // Sends no slots of its own. The bank account expected below can only come from the parent
      // document, which shows that its entries are carried over.
      expect((await generate('b', { parentDocumentId: await latest() })).status).toBe(200);
      const renewed = await paper();
      expect(renewed.compliance?.passed).toBe(true);
      const scans = await read<ComplianceWorkbench>(`contracts/${made.id}/compliance-checks`);
      expect(scans.authoritativeSnapshot.totalAmountUppercase).toBe(
        renewed.preview?.totalAmountUppercase,
      );
      const sections = renewed.preview?.sections ?? [];
      expect(sections.map(({ text }) => text)).toContain('乙方收款账户：工商银行，6222 01');
      const priced = sections.flatMap(({ rows }) => rows ?? []);
      expect(priced.flat()).not.toContain('改型后的规格');
      // Leaves out number, name and specification. What stays is quantity, unit, price, percentage
      // paid and amount; the unit depends on the product, so any text will do.
      expect(priced.map((cells) => cells.slice(3))).toContainEqual([
        '20',
        expect.any(String),
        '100.00',
        '100%',
        '2,000.00',
      ]);
      // With another seller the buyer's address is still carried over, but the bank account is
      // not: it belonged to the former seller, and the buyer would pay the wrong company.
      const next = { parentDocumentId: await latest(), sellerName: '澄海服务有限公司' };
      expect((await generate('c', next)).status).toBe(200);
      const resold = JSON.stringify((await paper()).preview);
      expect(resold).toContain('东风路 8 号');
      expect(resold).not.toContain('6222 01');
      // The lines keep their prices, which are those of this currency.
      expect(await change('', 'PUT', { ...more, currency: 'HKD' })).toBe(400);
      // Works now because the refused change of currency left the contract as it was, so the
      // latest paper still matches it.
      expect(await change('/actions/SUBMIT', 'POST', {})).toBe(200);
    },
  );

  it('a mall order becomes one contract, also when it is sent again after its payment, and a new one once that is voided', async () => {
    const { as, gateway, trade } = world;
    const send = (body: object) => as(sales)('POST', `${api}/external-mall-orders/sync`, body);
    const before = trade.of('contracts').length;
    expect(await send({ ...mallOrder, requestId: 'a' })).toMatchObject({
      answer: { orderStatus: 'PENDING_SIGN', totalAmount: '179.98' },
    });
    // The same order number with a new requestId and a new status, as the shop sends it after
    // payment. It must be recognised by the order and not by the request.
    const paid = { ...mallOrder, orderStatus: 'EFFECTIVE' };
    expect(await send({ ...paid, requestId: 'b' })).toMatchObject({ status: 200 });
    // A known order may change its status, but another total or another buyer is refused. The
    // count below shows that none of these calls added a contract.
    expect(await send({ ...paid, requestId: 'c', totalAmount: '150' })).toMatchObject({
      status: 400,
    });
    const other = { ...paid, buyerName: '宁波另一家机械有限公司' };
    expect(await send({ ...other, requestId: 'd' })).toMatchObject({ status: 400 });
    expect(trade.of('contracts')).toHaveLength(before + 1);
    const first = trade.of('contracts').at(-1);
    // A voided contract no longer holds the order number, so the order that was just refused for
    // its other buyer now gets a contract with a number of its own.
    if (first) trade.setStatus(first, 'VOIDED', '买方有误');
    expect((await send({ ...other, requestId: 'e' })).answer).not.toMatchObject({
      contractNo: first?.fields.number,
    });
    expect(trade.of('contracts')).toHaveLength(before + 2);

    const own = [...gateway.part(customerBook).customers.values()].filter(
      ({ ownerUserId, status }) => ownerUserId === sales.id && status === 'ACTIVE',
    );
    const [merged, buyer] = own;
    // Makes one customer the merged remainder of another, with a name of its own to order under.
    // The contract has to land on the customer that lives on, not on the inactive record.
    Object.assign(merged ?? {}, { mergedInto: buyer?.id, name: '旧名', status: 'INACTIVE' });
    await send({ ...mallOrder, buyerName: '旧名', externalOrderNo: 'W-2', requestId: 'f' });
    expect(trade.of('contracts').at(-1)?.fields.customerId).toBe(buyer?.id);
  });

  it('a scan is judged, reviewed by somebody else, and opens the archive', async () => {
    const { as, contract, gateway, read } = world;
    const path = `contracts/${contract.id}/compliance-checks`;
    // The content is the same for each scan, so the differing verdicts below come from the file
    // name. The requestId travels in the address because the body is a form.
    const scan = (name: string, requestId: string) =>
      as(sales)('POST', `${api}/${path}?requestId=${requestId}`, formOf({}, new File(['x'], name)));
    // The name bears the number of another contract, which blocks at once. A name without a number
    // decides nothing and leaves the scan to a person.
    expect((await scan('HT-999.pdf', 'a')).answer).toMatchObject({
      contractComplianceStatus: 'NON_COMPLIANT_BLOCK',
    });
    expect((await scan('手写.pdf', 'b')).answer).toMatchObject({
      verdict: 'MANUAL_REVIEW_REQUIRED',
    });
    const own = await read<ComplianceWorkbench>(path);
    // Read as the salesperson who uploaded the scan, who may not review it. The 403 below shows
    // that the route holds to this as well, beyond what the workbench displays.
    expect(own).toMatchObject({ canArchive: false, canReview: false });
    const review = `${api}/${path}/${own.latestCheck?.id}/review`;
    const decision = { approved: true, comment: '已电话确认' };
    expect((await as(sales)('POST', review, decision)).status).toBe(403);
    expect((await as(tenantAdmin)('POST', review, decision)).answer).toMatchObject({
      contractComplianceStatus: 'VERIFIED_EFFECTIVE',
    });
    expect(await read<ComplianceWorkbench>(path)).toMatchObject({ canArchive: true });
    expect((await as(sales)('POST', `${api}/contracts/${contract.id}/archive`)).status).toBe(200);
    // An archived contract is closed: neither a further scan nor a newly generated paper is
    // accepted.
    expect((await scan('盖章件.pdf', 'c')).status).toBe(400);
    const papers = `contracts/${contract.id}/generated-documents`;
    const again = { requestId: 'd', templateId: null };
    expect((await as(sales)('POST', `${api}/${papers}`, again)).status).toBe(400);

    // The buyer was merged into another customer since.
    contract.fields.customerId = [...gateway.part(customerBook).customers.keys()].at(-1) ?? '';
    const [signed] = await read<GeneratedContractDocument[]>(papers);
    const { compliance } = await read<DocumentPreviewResult>(`${papers}/${signed?.id}/preview`);
    // The changed customer would no longer match the paper, yet a paper of an archived contract
    // keeps its result and does not turn outdated.
    expect(compliance).toEqual({ outdated: false, passed: true });
  });

  it('payments wait for the scan when the policy of the tenant says so', async () => {
    const { as, contract, trade } = world;
    // Set by hand so that the scan is surely still missing; otherwise the policy would have
    // nothing to hold back.
    contract.fields.complianceStatus = 'PENDING_SCAN';
    // The amount also goes into the number, so the two payments differ and the second cannot be
    // refused as a duplicate.
    const pay = async (amount: string) => {
      const fields = {
        amount,
        contractId: contract.id,
        number: `HK-${amount}`,
        paymentDate: '2026-12-18',
        paymentMethod: '银行转账',
      };
      return (await as(sales)('POST', `${api}/business-records/payments`, { fields })).status;
    };
    // Without the policy the missing scan does not matter. The same kind of payment is refused
    // after the policy is set, so the policy alone makes the difference.
    expect(await pay('1')).toBe(200);
    const policy = { blockPrepaymentUntilVerified: true, requireBuyerSignature: true };
    const path = `${api}/contracts/compliance-policy`;
    expect((await as(sales)('PUT', path, policy)).status).toBe(403);
    expect((await as(tenantAdmin)('PUT', path, policy)).status).toBe(204);
    expect(await pay('2')).toBe(400);
    // The rule is kept by tenant in the trade book, where the payments find it.
    expect(trade.paymentsWaitForScan.has(contract.tenantId)).toBe(true);
  });
});
