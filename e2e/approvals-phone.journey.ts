/*
 * Covers approvals in the phone layout: applying, deciding, following links and handing a task on.
 * The tests pick applications from the gateway's approval book by who has to decide next, sign
 * that person or an administrator in, and work through the page. Interruptions are placed between
 * opening a sheet and confirming it, by cutting the network, arming a failure or concluding the
 * application directly. What is checked is mainly that typed words survive and that the page tells
 * how things stand.
 */
import { approvalBook } from '../gateway/services/approvals/approval-book';
import { pendingTasks } from '../gateway/services/approvals/pending-tasks';
import { pendingTaskOf } from '../gateway/services/approvals/stored-approval';
import { expect, phone, staff, test } from './fixtures';
import { button, countIn, title } from './questions';

// At the top level this holds for all tests of the file.
test.use(phone);

test('an application typed without a network is sent later, and taken back', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/office/approvals');
  await button(page, '提交申请').click();
  await page.getByRole('radio', { name: '办公申请 · 版本 2' }).click();
  await page.getByLabel('申请标题').fill('展厅用电申请');
  // Unlike with a lost answer, the request never leaves the phone. Nothing is in doubt, and the
  // form can simply be sent again.
  await context.setOffline(true);
  // Once the form is open, more than one button may match this name, and a click on several
  // matches would be refused.
  await button(page, '提交申请').last().click();
  await expect(page.getByText('无法连接服务器，请检查网络后重试。')).toBeVisible();
  await expect(page.getByLabel('申请标题')).toHaveValue('展厅用电申请');
  await context.setOffline(false);
  await button(page, '提交申请').last().click();
  await expect(page.getByText('申请已提交')).toBeVisible();
  await expect(page.getByText('当前：第 1 节点 · 部门负责人审批')).toBeVisible();

  await button(page, '撤回申请').click();
  await button(page, '确认撤回').click();
  await expect(page.getByText('申请已撤回')).toBeVisible();
  // The book lists the newest application first, so the one just sent is at the head. The next
  // test takes its oldest from the end.
  const [approval] = gateway.part(approvalBook).ofTenant('1001');
  expect(approval).toMatchObject({ status: 'WITHDRAWN', title: '展厅用电申请' });
});

test('a decision counts down what waits, and is no news on return', async ({
  gateway,
  page,
  signIn,
}) => {
  const { of } = gateway.part(pendingTasks);
  // Counted before the decision; with 5 waiting, the button must read 5 now and 4 afterwards.
  const count = of(staff.manager).length;
  const oldest = gateway
    .part(approvalBook)
    .ofTenant('1001')
    .filter((approval) => pendingTaskOf(approval)?.approverUserId === staff.manager.id)
    .filter(({ nodes }) => nodes.length > 1)
    .at(-1);
  if (!oldest) throw new Error('Nothing goes on after the manager');
  await signIn('manager');
  await page.goto('/#/office/approvals');
  await expect(button(page, `待我审批 ${count}`)).toBeVisible();
  const todos = await countIn(page.getByText(/^，\d+ 项待办$/));
  await page.getByRole('searchbox').fill(oldest.title);
  await page.getByRole('searchbox').press('Enter');
  await button(page, `办理：${oldest.title}`).last().click();
  await button(page, '通过').click();
  await button(page, '确认通过').click();
  await expect(page.getByText('当前节点已通过，申请继续等待下一节点')).toBeVisible();
  await page.getByRole('button', { name: '返回' }).first().click();
  await expect(button(page, `待我审批 ${count - 1}`)).toBeVisible();
  // Asks only that the text is in the document, not that it can be seen.
  await expect(page.getByText(`，${todos - 1} 项待办`)).toBeAttached();
  // The list did change, but by the user's own hand, which is not to be announced as news.
  await expect(page.getByText(/^列表已更新/)).toBeHidden();
});

test('a link to another application asks before typed words go, and then leads there', async ({
  gateway,
  page,
  signIn,
}) => {
  const [first, second] = gateway
    .part(approvalBook)
    .ofTenant('1001')
    .filter((known) => pendingTaskOf(known)?.approverUserId === staff.manager.id);
  await signIn('manager');
  await page.goto(`/#/office/approvals?instanceId=${first?.id}`);
  // Changes only the address within the open page, as a tapped link would, so the sheet is still
  // there to object.
  const follow = () => page.goto(`/#/office/approvals?instanceId=${second?.id}`);
  const sheet = page.getByRole('dialog', { name: '驳回申请' });
  await button(page, '驳回').click();
  await sheet.getByRole('textbox').fill('预算没有列入明年');
  await follow();
  await button(page, '继续编辑').click();
  await expect(sheet.getByRole('textbox')).toHaveValue('预算没有列入明年');
  // The first attempt ended in staying; the same link must ask again, and this time the words are
  // given up.
  await follow();
  await button(page, '放弃修改').click();
  await expect(sheet).toBeHidden();
  await expect(title(page, second?.title ?? '')).toBeVisible();

  // A sheet without words of the user's goes by itself.
  await button(page, '通过').click();
  await page.goto(`/#/office/approvals?instanceId=${first?.id}`);
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(title(page, first?.title ?? '')).toBeVisible();

  // Left while nobody knows what became of it, it is looked up in the application itself.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /approve$/ });
  await button(page, '通过').click();
  await button(page, '确认通过').click();
  await expect(page.getByText('结果未知，请先刷新核对，不要重复提交。')).toBeVisible();
  // Closing the sheet is what makes the page look. The approval did count, so rejecting is no
  // longer on offer.
  await button(page, '取消').click();
  await expect(button(page, '驳回')).toBeHidden();

  // Of one that is taken back meanwhile, the words can still be copied.
  await follow();
  await button(page, '驳回').click();
  await sheet.getByRole('textbox').fill('请补充比价单');
  // Withdrawn while the sheet is open with words in it. The reason given here is the one that the
  // page shows at the end.
  if (second) gateway.part(approvalBook).conclude(second, 'CANCELED', '重复提交');
  await button(page, '确认驳回').click();
  await expect(sheet.getByText(/您填写的内容仍在/)).toBeVisible();
  await expect(sheet.getByRole('textbox')).toHaveValue('请补充比价单');
  await button(page, '取消').click();
  await expect(page.getByText('这条申请已不需要您处理。')).toBeVisible();
  await expect(page.getByText('撤回原因：重复提交')).toBeVisible();
});

test('a task that somebody else decided meanwhile is explained in place of its hand-off', async ({
  gateway,
  page,
  signIn,
}) => {
  const approvals = gateway.part(approvalBook);
  const approval = approvals
    .ofTenant('1001')
    .find(
      (known) =>
        pendingTaskOf(known)?.approverUserId === staff.manager.id &&
        known.applicantUserId === staff.sales.id,
    );
  if (!approval) throw new Error('The manager has nothing to decide');
  await signIn('tenantAdmin');
  // The link leads on without the list.
  gateway.fail({ kind: 'status', method: 'GET', path: /approval-tasks$/, status: 500, times: 9 });
  await page.goto(`/#/office/approvals?instanceId=${approval.id}`);
  await button(page, '改派').click();
  await page.getByPlaceholder('搜索姓名或部门').fill('陈思远');
  await page.getByRole('radio', { name: /陈思远/ }).click();
  await page.getByLabel('改派原因').fill('部门负责人出差');
  // The choice and the reason are already filled in, so the page learns of the decision only from
  // the answer to its confirmation.
  approvals.conclude(approval, 'APPROVED', null);
  await button(page, '确认改派').click();
  await expect(page.getByText('这个节点已由他人处理。')).toBeVisible();
  await button(page, '返回申请详情').click();
  await expect(page.getByText('何静怡').first()).toBeVisible();
});
