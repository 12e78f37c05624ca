/*
 * Follows purchase contracts from the Word master through the generated documents to the stamped
 * scan, and orders from an external shop that become contracts. The journeys on existing contracts
 * take them from the gateway's trade book, then work through the dialogs of the contracts page.
 * Faults are armed just before the request they are meant for, and the retry or reload that
 * follows has to end in one consistent result.
 */
import type { Page } from '@playwright/test';

import { wordFileOf } from '../gateway/core/word-file';
import type { GatewayInstance } from '../gateway/core/types';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, staff, test } from './fixtures';
import { act, button, dialog, row } from './questions';

/**
 * Picks the contracts owned by the sales account whose scan is still pending. `filter` yields a
 * new array, so sorting it leaves the book's order alone; contracts of equal status keep the order
 * they had.
 */
function ownContracts(gateway: GatewayInstance) {
  const found = gateway
    .part(tradeBook)
    .of('contracts')
    .filter(
      ({ fields, ownerUserId }) =>
        ownerUserId === staff.sales.id && fields.complianceStatus === 'PENDING_SCAN',
    );
  return found.sort((one, other) => one.status.localeCompare(other.status));
}

/**
 * Throws when the sample data holds no approved contract, so a journey stops with a clear reason
 * instead of opening an address without an id.
 */
function ownContract(gateway: GatewayInstance) {
  const found = ownContracts(gateway).find(({ status }) => status === 'APPROVED');
  if (!found) throw new Error('No contract to start from');
  return found;
}

const openContracts = (page: Page, id: string) =>
  page.goto(`/#/sales/commercial?tab=contracts&entityId=${id}`);

/**
 * The content is no more than a PDF header and is the same for each file, so files made here
 * differ by name alone.
 */
const pdf = (name: string) => ({
  buffer: Buffer.from('%PDF-1.4'),
  mimeType: 'application/pdf',
  name,
});

test('a master is offered once it is complete and published; missing facts of the buyer are asked for', async ({
  gateway,
  page,
  signIn,
}) => {
  const { id } = ownContract(gateway);
  // Builds a real Word file with a single paragraph, so the placeholders in `text` are the only
  // ones the check can find.
  const masterOf = async (text: string) => ({
    buffer: Buffer.from(await wordFileOf([{ kind: 'PARAGRAPH', text }]).arrayBuffer()),
    mimeType: 'application/octet-stream',
    name: '母版.docx',
  });
  // Leaves out `{{total_amount}}` on purpose. `{{total_amount_uppercase}}` does not stand in for
  // it, so the first upload is turned down and names the missing placeholder.
  const places = '{{contract_no}} {{buyer_name}} {{seller_name}} {{total_amount_uppercase}}';
  await signIn('tenantAdmin');
  await openContracts(page, id);
  await button(page, '合同母版管理').click();
  const masters = dialog(page, /^企业购买合同与报价单母版管理/);
  await masters.getByLabel('母版编码').fill('GROUP_V1');
  await masters.getByLabel('母版名称').fill('集团采购合同母版');
  const file = masters.getByLabel('选择 Word 合同母版文件');
  await file.setInputFiles(await masterOf(places));
  const upload = masters.getByRole('button', { name: '上传校验并保存草稿' });
  await upload.click();
  await expect(masters.getByText('母版缺少必需占位符：{{total_amount}}。')).toBeVisible();
  await masters.getByRole('button', { exact: true, name: '关闭' }).click();
  // Cancelling the question about discarding returns to the dialog with its input, so only the
  // file has to be chosen again.
  await dialog(page, /^放弃/).getByRole('button', { name: '取消' }).click();
  await expect(masters.getByLabel('母版编码')).toHaveValue('GROUP_V1');
  // The same four places plus the missing one make the master complete.
  await file.setInputFiles(await masterOf(`${places} {{total_amount}}`));
  await upload.click();
  await expect(masters.getByText(/^已上传合同母版草稿 集团采购合同母版/)).toBeVisible();
  await masters.getByRole('button', { name: '发布并设为默认母版' }).click();
  await expect(masters.getByText(/^已发布并设为企业默认母版：/)).toBeVisible();
  await masters.getByRole('button', { exact: true, name: '关闭' }).click();

  await act(page, '已通过', '购买合同');
  const documents = dialog(page, /^购买合同与明细附表预览 · HT-/);
  // The master just published must already be selected, without the user choosing it.
  await expect(documents.getByRole('combobox', { name: '选用购买合同母版' })).toHaveText(
    '集团采购合同母版 (GROUP_V1) [企业默认]',
  );
  // The buyer has no registered address, so generating first brings up the dialog for the missing
  // facts. An empty address is refused there; a filled one is saved and the generation goes on by
  // itself.
  await documents.getByRole('button', { name: /^立即生成同步文档/ }).click();
  const facts = dialog(page, '补充客户（甲方）合同签约信息');
  await expect(facts.getByText(/^当前合同缺失客户（甲方）必填信息（注册地址）/)).toBeVisible();
  await facts.getByRole('button', { name: '保存并生成合同' }).click();
  await expect(facts.getByText('请填写客户注册地址')).toBeVisible();
  await facts.getByLabel('注册地址').fill('杭州市滨江区江虹路 1750 号');
  await facts.getByRole('button', { name: '保存并生成合同' }).click();
  await expect(documents.getByText(/^已生成 V2 购买合同.*校验通过。$/)).toBeVisible();
  await expect(documents.getByRole('combobox', { name: '选择合同文档版本' })).toHaveText('V2 版本');
  await documents.getByRole('tab', { name: 'PDF 签章版预览 (.pdf)' }).click();
  // A `blob:` address means that the preview is fed from data held in the browser and not from a
  // direct link to the gateway.
  await expect(documents.getByTitle('购买合同PDF版式预览')).toHaveAttribute('src', /^blob:/);
});

test('clauses stay with their contract, also when only the buyer is completed', async ({
  gateway,
  page,
  signIn,
}) => {
  // Two different contracts are needed, because the journey checks that what is written for one
  // does not turn up in the other.
  const [first, second] = ownContracts(gateway);
  if (!first || !second) throw new Error('No contracts to start from');
  const clause = '乙方另派两名工程师驻场三个月。';
  const documents = dialog(page, /^购买合同与明细附表预览/);
  const special = documents.getByLabel('补充商务约定（可选）');
  const generate = documents.getByRole('button', { name: /^立即生成同步文档/ });
  const facts = dialog(page, '补充客户（甲方）合同签约信息');
  const written = documents.getByText(clause);
  const open = ({ fields }: typeof first) => act(page, fields.number, '购买合同');
  await signIn('sales');
  await page.goto('/#/sales/commercial?tab=contracts');
  await open(first);
  await special.fill(clause);
  await documents.getByLabel('卖方（乙方）签约主体名称').fill('杭州宁泽科技有限公司');
  await generate.click();
  // Filling in later still generates the document, with the clause in it and the address left
  // open.
  await facts.getByRole('button', { name: '稍后填写' }).click();
  await expect(written).toBeVisible();
  await documents.getByRole('button', { name: '关闭' }).click();

  await open(second);
  // The two fields behave differently: the clause belongs to one contract and starts empty here,
  // while the seller's name is carried over to the next contract.
  await expect(special).toHaveValue('');
  await expect(documents.getByLabel('卖方（乙方）签约主体名称')).toHaveValue(
    '杭州宁泽科技有限公司',
  );
  await generate.click();
  await facts.getByRole('button', { name: '稍后填写' }).click();
  await expect(documents.getByText('标的与价款')).toBeVisible();
  await expect(written).toBeHidden();

  // The reload clears what the page held in memory, so the clause expected in V2 cannot come from
  // a field left open.
  await page.reload();
  await open(first);
  await facts.getByLabel('注册地址').fill('杭州市滨江区江虹路 1750 号');
  // The document is generated but its answer is lost. The page has to look it up and load V2
  // without leaving an alert about a failure.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /generated-documents$/ });
  await facts.getByRole('button', { name: '保存并生成合同' }).click();
  await expect(documents.getByText(/已核对并载入新版本 V2/)).toBeVisible();
  await expect(documents.getByRole('alert').filter({ hasText: '失败' })).toBeHidden();
  // Only the address was completed this time and the clause was not typed again, yet the new
  // version must still contain it.
  await expect(written).toBeVisible();
});

test('an order of the shop whose answer got lost becomes one contract', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/commercial?tab=contracts');
  await button(page, '外部商城订单接入').click();
  const orders = dialog(page, /^外部官网/);
  await orders.getByLabel('外部商城订单号').fill('WEB-1');
  await orders.getByLabel('买方（客户）企业全称').fill('宁波新客机械有限公司');
  await orders.getByLabel('SKU编码').fill('CP-1003');
  await orders.getByLabel('商品名称').fill('陶瓷标准球');
  await orders.getByLabel('含税单价').fill('2600');
  await expect(orders.getByText('¥2,600.00')).toBeVisible();
  // The order reaches the gateway and only the answer is lost, so the page reports a failure for
  // something that was done. Sending the unchanged form again must lead to the same contract.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /external-mall-orders\/sync$/ });
  const send = orders.getByRole('button', { name: /^幂等同步订单/ });
  await send.click();
  await expect(orders.getByText('同步外部商城订单并生成购买合同失败。')).toBeVisible();
  await send.click();
  await expect(orders.getByText(/^外部订单 WEB-1 已同步生成合同 .*待签署价格冻结版/)).toBeVisible();
  const made = gateway
    .part(tradeBook)
    .of('contracts')
    .filter(({ fields }) => fields.name.startsWith('宁波新客机械'));
  // The buyer's name is used in this journey alone, so one match in the book proves that the two
  // requests with order number WEB-1 made one contract.
  expect(made).toHaveLength(1);
  await orders.getByRole('button', { exact: true, name: '关闭' }).click();
  await button(page, '外部商城订单接入').click();
  // Closing the dialog keeps the order, so its contract can still be opened from there.
  await expect(orders.getByLabel('外部商城订单号')).toHaveValue('WEB-1');
  await orders.getByRole('button', { name: '在线预览 / 下载合同' }).click();
  const documents = dialog(page, /^购买合同与明细附表预览/);
  await expect(documents.getByRole('heading', { name: /商城订单购买合同$/ })).toBeVisible();
});

test('a stamped scan is judged, and a link to the contract leads to it', async ({
  gateway,
  page,
  signIn,
}) => {
  const contract = ownContract(gateway);
  await signIn('sales');
  // With `contractId` in the address the documents dialog opens by itself, without a click on the
  // row.
  await page.goto(`/#/sales/commercial?tab=contracts&contractId=${contract.id}`);
  const documents = dialog(page, `购买合同与明细附表预览 · ${contract.fields.number}`);
  await documents.getByRole('button', { name: '扫描件合规核验' }).click();
  const scans = dialog(page, /^盖章合同扫描件多模态合规核验/);
  const file = scans.getByLabel('选择已盖章合同扫描件');
  const upload = scans.getByRole('button', { name: '上传盖章扫描件核验' });
  // This scan and the next have identical bytes. The one whose name carries the number
  // HT-000000-0001 is blocked, the one without a number passes.
  await file.setInputFiles(pdf('HT-000000-0001 盖章件.pdf'));
  await upload.click();
  await expect(scans.getByText(/：合规阻断（合同状态：合规阻断）。$/)).toBeVisible();

  await file.setInputFiles(pdf('盖章件.pdf'));
  // The request is lost before it reaches the gateway, so it does not count: the blocked scan was
  // the first check and the next upload is reported as the second. The chosen file stays selected
  // for it.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: /compliance-checks$/ });
  await upload.click();
  await expect(scans.getByText(/^执行盖章扫描件多模态合规核验失败/)).toBeVisible();
  await expect(scans.getByText('已选择：盖章件.pdf')).toBeVisible();
  await upload.click();
  await expect(scans.getByText(/第 2 次.*合规通过（合同状态：已核验生效）。$/)).toBeVisible();
  await expect(scans.getByRole('img', { name: '合同扫描件第 3 页' })).toBeVisible();
  await scans.getByRole('button', { exact: true, name: '关闭' }).click();
  await expect(scans).toBeHidden();
  await expect(row(page, contract.fields.number)).toContainText('扫描件已生效');

  // Leaves the contracts page in between, so that following the same link again is a real change
  // of address and has to open the documents once more.
  await page.goto('/#/sales/customers');
  await expect(button(page, '新增')).toBeVisible();
  await page.goto(`/#/sales/commercial?tab=contracts&contractId=${contract.id}`);
  await expect(documents).toBeVisible();
});
