/*
 * Follows opportunities on the phone from creation to a later stage or a lost deal, with a fault
 * in the gateway at the step where data is written. What each test proves is how the page
 * recovers: a repeated save is accepted, or a check finds out whether the change arrived. Records
 * to work on are picked from the gateway's books by owner and stage instead of by fixed ids, and
 * the last test also reads its record there at the end.
 */
import { customerBook } from '../gateway/services/customers/customer-book';
import { followUpBook } from '../gateway/services/follow-ups';
import { opportunityBook } from '../gateway/services/opportunities/opportunity-book';
import { expect, phone, staff, test } from './fixtures';
import { button, field, typeTime } from './questions';

test.use(phone);

const api = '/crm-api/v1/opportunities';

test('a new opportunity moves on with the confirmation that the customer sent back', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/opportunities');
  await button(page, '新增商机').click();
  await button(page, /^所属客户/).click();
  await page.getByPlaceholder('搜索客户名称').fill('云杉');
  await page.getByRole('radio').first().click();
  await field(page, '商机名称').fill('洁净室改造');
  await field(page, '预计金额').fill('360000');
  await button(page, '保存').click();
  // The date was left out on purpose; the fault is armed after this refusal, so that it meets the
  // complete form.
  await expect(page.getByText('请选择有效的预计成交日期。').first()).toBeVisible();
  await typeTime(page, '预计成交日期', '2027-01-15');
  // Saved all the same, it does not stand in its own way.
  gateway.fail({ kind: 'status-after', method: 'POST', path: api, status: 503 });
  await button(page, '保存').click();
  await expect(page.getByText(/^服务暂时不可用/).first()).toBeVisible();
  // Customer and name are now those of an opportunity that already exists, which would normally
  // count as a duplicate. The repeated save must be taken as the same one and end in success.
  await button(page, '保存').click();
  await expect(page.getByText('已新建商机')).toBeVisible();

  await button(page, '推进阶段').click();
  await field(page, '详细需求').fill('两间洁净室，含验收与年度维护');
  await button(page, '确认推进').click();
  await expect(page.getByText('请关联需求确认单。').first()).toBeVisible();
  await button(page, '上传客户确认文档').click();
  // The wait starts before the click and is awaited after it. Awaited here, it would hold up the
  // very click that opens the chooser; started later, it could miss the event.
  const chooser = page.waitForEvent('filechooser');
  await button(page, /^选择文件/).click();
  // The file is built in memory, so the test needs none on disk.
  await (
    await chooser
  ).setFiles({ buffer: Buffer.from('已确认'), mimeType: 'text/plain', name: '需求确认单.txt' });
  await expect(page.getByText(/已选中$/)).toBeVisible();
  await button(page, '确认推进').click();
  await expect(page.getByText('已推进到“需求确认”')).toBeVisible();
  await expect(page.getByText(/^当前阶段：需求确认/)).toBeVisible();
});

test('a follow-up becomes one opportunity, though the answer was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  const customers = gateway.part(customerBook);
  // Follow-ups can belong to other kinds of subject, so the type is checked before the id is
  // looked up among the customers. Both the follow-up and its customer must be the sales user's
  // own.
  const followUp = [...gateway.part(followUpBook).records.values()].find(
    ({ ownerUserId, subjectId, subjectType }) =>
      subjectType === 'CUSTOMER' &&
      ownerUserId === staff.sales.id &&
      customers.customers.get(subjectId)?.ownerUserId === staff.sales.id,
  );
  const customerId = followUp?.subjectId ?? '';
  await signIn('sales');
  const convert = async () => {
    await page.goto(`/#/sales/customers?entityId=${customerId}`);
    await button(page, '转商机').first().click();
  };
  await convert();
  await expect(field(page, '商机名称')).not.toHaveValue('');
  // Leaving and coming back must fill in the name again, not open an empty form.
  await page.goBack();
  await button(page, '转商机').first().click();
  await expect(field(page, '商机名称')).not.toHaveValue('');
  await field(page, '商机名称').fill('年度测量服务');
  await field(page, '预计金额').fill('120000');
  await typeTime(page, '预计成交日期', '2027-01-15');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /from-follow-up/ });
  await button(page, '保存').click();
  // The check finds the stored opportunity and leads to it, with no second save.
  await button(page, '刷新核对').click();
  await expect(page).toHaveURL(/sales\/opportunities/);
  await expect(button(page, '查看：年度测量服务')).toBeVisible();

  // Starting over from the same customer shows the other guard: the link is now known, so saving
  // is disabled and the page offers the existing opportunity.
  await convert();
  await expect(page.getByText('该跟进记录已关联商机「年度测量服务」。')).toBeVisible();
  await expect(button(page, '保存')).toBeDisabled();
  await button(page, '查看该商机').click();
  await expect(button(page, '查看：年度测量服务')).toBeVisible();
});

test('an opportunity that was lost is closed once, though the answer was lost', async ({
  gateway,
  page,
  signIn,
}) => {
  const stored = gateway
    .part(opportunityBook)
    .readableBy(staff.sales)
    .find((one) => one.stage === 'NEGOTIATION' && one.ownerUserId === staff.sales.id);
  await signIn('sales');
  await page.goto(`/#/sales/opportunities?entityId=${stored?.id}`);
  await button(page, '推进阶段').click();
  await page.getByRole('radio', { name: /^失单/ }).click();
  await field(page, '变更说明').fill('客户预算取消');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: `${api}/${stored?.id}/stage` });
  await button(page, '确认推进').click();
  await button(page, '刷新核对').click();
  await expect(page.getByText('客户预算取消').first()).toBeVisible();
  // A closed opportunity has no further stage, so the button must be gone and not merely disabled.
  await expect(button(page, '推进阶段')).toHaveCount(0);
});

test('a changed amount that never arrived is told apart from a colleague’s change', async ({
  gateway,
  page,
  signIn,
}) => {
  const book = gateway.part(opportunityBook);
  const stored = book
    .readableBy(staff.sales)
    .find((one) => one.stage === 'PROPOSAL' && one.ownerUserId === staff.sales.id);
  if (!stored) throw new Error('No opportunity to edit');
  await signIn('sales');
  await page.goto(`/#/sales/opportunities?entityId=${stored.id}`);
  await button(page, '编辑商机').click();
  await field(page, '预计金额').fill('990000');
  gateway.fail({ kind: 'drop-before', method: 'PUT', path: `${api}/${stored.id}` });
  await button(page, '保存').click();
  // Waiting for this button makes sure that the lost edit is over before the colleague's change is
  // made.
  await expect(button(page, '刷新核对')).toBeVisible();
  // The record now differs from what the page loaded, though not in its amount. The check must not
  // take this change for the arrival of its own edit.
  book.changeStage(stored, staff.tenantAdmin, {
    changedByUserId: staff.tenantAdmin.id,
    evidence: {
      approvedContractId: '',
      demandDetails: '',
      demandFileId: '',
      negotiationDetails: '已谈定付款方式',
      quotationFileId: '',
      revisedQuotationFileId: '',
      solutionFileId: '',
    },
    expectedStage: 'PROPOSAL',
    expectedUpdatedAt: stored.updatedAt,
    reason: '',
    stage: 'NEGOTIATION',
  });
  await button(page, '刷新核对').click();
  await expect(page.getByText(/^已核对：修改没有保存。/)).toBeVisible();
  await button(page, '重新提交').click();
  await button(page, '保存').click();
  await expect(page.getByText('已保存', { exact: true })).toBeVisible();
  // The typed 990000 is stored with two decimals, and the stage is still the colleague's: the
  // repeated edit has not undone the other change.
  expect([stored.expectedAmountText, stored.stage]).toEqual(['990000.00', 'NEGOTIATION']);
});
