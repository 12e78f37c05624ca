/*
 * Plays the agent against the real page: each test hands a list of steps to the `agent` fixture,
 * which runs them in the browser, then checks the answer, the form on screen and the gateway's
 * books. Under the default approval mode a saving step stops the plan as AWAITING_USER_CONFIRM
 * until `agent.confirm` gets the same array. It must be that very array, since the fixture numbers
 * plans by array identity and equal steps in a new array are another plan. Where the page will ask
 * the user something, the run is left unawaited, answered through the page and awaited afterwards.
 */
import type { Page } from '@playwright/test';

import { customerBook } from '../gateway/services/customers/customer-book';
import { leadBook } from '../gateway/services/leads/lead-book';
import { followUpBook } from '../gateway/services/follow-ups';
import type { UiActionStep } from '../src/api/agent/ui-actions';
import { holdRequests } from './hold-requests';
import { expect, staff, test } from './page-bridge/fixtures';
import { dialog } from './questions';

// The page with the agent's way in is built once for all of them.
test.describe.configure({ mode: 'default' });

const { tenantId } = staff.sales;
const press = (page: Page, name: string) => page.getByRole('button', { exact: true, name }).click();

/** The next question has a button of that name as well. */
async function keepForm(page: Page) {
  const button = page.getByRole('button', { exact: true, name: '取消' });
  await button.click();
  // Without this wait a later call could still find the old question's button and leave the new
  // question unanswered.
  await expect(button).toBeHidden();
}

/**
 * The action type doubles as the step id, so two fills in one plan share an id unless `more`,
 * spread last, brings another.
 */
const step = (actionType: string, more: Partial<UiActionStep> = {}): UiActionStep => ({
  actionType,
  stepId: actionType,
  ...more,
});
const openForm = step('TRIGGER_TOOLBAR', { targetRef: 'OPEN_CREATE_DRAWER' });
const refresh = step('TRIGGER_TOOLBAR', { targetRef: 'REFRESH_LIST' });
const save = step('SAVE_NEW_DRAFT_RECORD', { summary: '保存这条新线索？' });
const submit = step('REQUEST_SUBMIT_CONFIRM');
const goTo = (routePath: string) => step('NAVIGATE_MENU', { routePath });
const fill = (fields: Record<string, string>) => step('FILL_FORM_DRAFT', { params: { fields } });
const filter = (filters: Record<string, string>) =>
  step('APPLY_QUERY_FILTER', { params: { filters } });

/**
 * The total, such as 共 12 条, stands for a loaded list; starting a plan earlier would mix its steps
 * with the first loading of the page.
 */
async function openList(page: Page, path: string) {
  await page.goto(`/#${path}`);
  await expect(page.getByText(/^共 \d+ 条$/)).toBeVisible();
}

test('a plan goes to the leads, fills in a new one and saves it once the user agreed', async ({
  agent,
  gateway,
  page,
  signIn,
}) => {
  const name = '冷链监控设备询价';
  // A function, because the book is read twice: it must hold no such lead before the confirmation
  // and one after it.
  const leads = () =>
    gateway
      .part(leadBook)
      .ofTenant(tenantId)
      .filter(({ lead }) => lead.name === name);
  await signIn('sales');
  await openList(page, '/sales/customers');

  const steps = [
    goTo('/sales/leads'),
    filter({ keyword: '冷链' }),
    openForm,
    fill({ companyName: '宁波海曙冷链物流有限公司', name }),
    save,
  ];
  const waiting = await agent.run(steps);
  expect(waiting).toMatchObject({ state: 'AWAITING_USER_CONFIRM', summary: '保存这条新线索？' });
  const form = dialog(page, '新增人工线索');
  await expect(form.getByLabel('企业名称')).toHaveValue('宁波海曙冷链物流有限公司');
  // Typed by hand while the plan waits. The saved lead must carry this name, which shows that the
  // confirmation saves the form as it stands then, not a copy of what the plan filled in.
  await form.getByLabel('联系人姓名').fill('乐晓峰');
  expect(leads()).toEqual([]);
  const fields = ['companyName', 'contactName', 'intention', 'name', 'sourceNote'];
  const filters = ['keyword', 'lifecycle', 'sourceType', 'status'];
  // An empty answer means that all nine keys, five of the form and four of the filter, have a
  // marked field in the document. The form has to be open for this, so the check comes before the
  // confirmation.
  expect(await agent.hiddenFields(...fields, ...filters)).toEqual([]);

  const done = await agent.confirm(steps);
  const [saved] = leads();
  expect(saved?.control.contactName).toBe('乐晓峰');
  // All five steps are reported, also the four that ran before the pause. The first one began on
  // the customers page but already carries the path it led to.
  expect(done).toMatchObject({
    createdDraftReceipt: { entityType: 'lead', targetId: saved?.lead.id },
    overallStatus: 'EXECUTED',
    stepOutcomes: steps.map(() => ({ routePath: '/sales/leads', status: 'EXECUTED' })),
  });
  // The answer of a second view of the same session.
  expect(await agent.run(steps)).toEqual(done);
  // The repeated run had the same gate id and got the earlier answer, so no second lead was
  // written.
  expect(leads()).toHaveLength(1);
});

test('what the user types between two steps stays, unless they give it up', async ({
  agent,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openList(page, '/sales/leads');
  const form = dialog(page, '新增人工线索');
  const name = form.getByLabel('线索名称');

  const steps = [openForm, fill({ name: '助手填写' }), refresh, fill({ name: '助手改写' })];
  // Refreshing asks for the lead list again. Holding that request stops the plan between its two
  // fills, which gives the test time to type; it has to be set up before the run starts.
  const goOn = await holdRequests(page, /\/v1\/lead-records\?/);
  const running = agent.run(steps);
  await expect(name).toHaveValue('助手填写');
  await name.fill('手工填写');
  // Released after the typing, so that the second fill meets text which the plan did not write and
  // has to ask.
  goOn();
  await press(page, '保留当前输入');
  expect((await running).overallStatus).toBe('BLOCKED_DIRTY_DRAFT');
  await expect(name).toHaveValue('手工填写');

  const reopening = agent.run([openForm]);
  await keepForm(page);
  expect((await reopening).summary).toBe('用户保留当前未保存的线索输入');
  // Leaving the page would lose the typed text just as reopening the form would, so this plan is
  // blocked at its first step.
  const leaving = agent.run([goTo('/sales/customers'), openForm]);
  await keepForm(page);
  expect((await leaving).overallStatus).toBe('BLOCKED_DIRTY_DRAFT');
  await expect(name).toHaveValue('手工填写');

  // The same kind of fill as the one refused above; this time the user gives the text up and the
  // plan runs through.
  const overwriting = agent.run([fill({ name: '助手改写' })]);
  await press(page, '允许覆盖草稿');
  expect((await overwriting).overallStatus).toBe('EXECUTED');
  await expect(name).toHaveValue('助手改写');
});

test('a form that was closed before the confirmation saves nothing', async ({
  agent,
  gateway,
  page,
  signIn,
}) => {
  const customers = gateway.part(customerBook).ofTenant(tenantId);
  // Kept as text because the book hands out its live records: a changed customer would otherwise
  // change on both sides of the last comparison.
  const before = JSON.stringify(customers);
  await signIn('sales');
  await openList(page, '/sales/customers');
  const cancelled = { createdDraftReceipt: null, overallStatus: 'CANCELLED_EPOCH_CHANGED' };

  const creation = [openForm, fill({ name: '温州瓯江阀门有限公司', reason: '展会名片' }), save];
  expect((await agent.run(creation)).state).toBe('AWAITING_USER_CONFIRM');
  expect(await agent.hiddenFields('customerNumber', 'name', 'ownerUserId', 'reason')).toEqual([]);
  // Closes the form under the waiting save. The press after it answers the question about the
  // unsaved input, and the confirmation then finds the form gone.
  await dialog(page, '新增客户').getByRole('button', { name: '取消' }).click();
  await press(page, '确认');
  expect(await agent.confirm(creation)).toMatchObject(cancelled);

  const edit = async () => {
    await page.getByRole('button', { name: '编辑' }).first().click();
    // Focus on the name shows that the form is open and ready, so the plan does not fill a form
    // that is still appearing.
    await expect(dialog(page, '编辑客户').getByLabel('客户名称')).toBeFocused();
  };
  const change = [fill({ name: '改名公司' }), submit];
  await edit();
  expect((await agent.run(change)).state).toBe('AWAITING_USER_CONFIRM');
  await dialog(page, '编辑客户').getByRole('button', { exact: true, name: '取消' }).click();
  await press(page, '确认');
  // An edit form is open again when the confirmation arrives, but it is not the one the plan
  // filled. Finding some open form must not be enough to submit.
  await edit();
  expect(await agent.confirm(change)).toMatchObject(cancelled);
  expect(JSON.stringify(gateway.part(customerBook).ofTenant(tenantId))).toBe(before);
});

test('a form that was saved by hand before the confirmation leaves the next one alone', async ({
  agent,
  gateway,
  page,
  signIn,
}) => {
  const named = (text: string) =>
    gateway
      .part(leadBook)
      .ofTenant(tenantId)
      .filter(({ lead }) => lead.name === text);
  await signIn('sales');
  await openList(page, '/sales/leads');
  const form = dialog(page, '新增人工线索');
  const steps = [openForm, fill({ name: '绍兴纺机改造' }), save];
  expect((await agent.run(steps)).state).toBe('AWAITING_USER_CONFIRM');
  await form.getByRole('button', { exact: true, name: '保存' }).click();
  await press(page, '确认');
  await expect(page.getByText('线索已建立。').first()).toBeVisible();
  // Escape goes to whatever has the focus, so the details that open after saving must have it
  // before the key is pressed.
  await expect(dialog(page, '线索详情')).toBeFocused();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { exact: true, name: '新增' }).click();
  // The new form has the same title as the one the plan filled. A late confirmation that went by
  // the title would save this unfinished text.
  await form.getByLabel('线索名称').fill('还没写完');
  expect((await agent.confirm(steps)).overallStatus).toBe('CANCELLED_EPOCH_CHANGED');
  await expect(form.getByLabel('线索名称')).toHaveValue('还没写完');
  // One lead from the save by hand, and none from the second form.
  expect([named('绍兴纺机改造').length, named('还没写完').length]).toEqual([1, 0]);
});

test('a plan that may save drafts files a customer without a question and moves on', async ({
  agent,
  gateway,
  page,
  signIn,
}) => {
  const name = '台州湾注塑机械有限公司';
  await signIn('sales');
  await openList(page, '/sales/leads');
  const leaving = [refresh, submit];
  // With this approval mode the save does not pause, so the steps after it run in the same call
  // and the result is final at once.
  const result = await agent.run(
    [
      goTo('/sales/customers'),
      { ...filter({ keyword: '台州湾' }), targetSurface: 'sales.customers' },
      openForm,
      fill({ name, reason: '老客户介绍' }),
      save,
      goTo('/sales/leads?status=NEW'),
      step('TRIGGER_TOOLBAR', { targetRef: 'RESET_FILTER' }),
      refresh,
    ],
    { approvalMode: 'AUTO_SAVE_DRAFTS' },
  );
  const stored = gateway
    .part(customerBook)
    .ofTenant(tenantId)
    .find((one) => one.name === name);
  expect(result).toMatchObject({
    createdDraftReceipt: { targetId: stored?.id },
    overallStatus: 'EXECUTED',
  });
  // The plan went to the leads with `status=NEW` in the address; the pattern ends right after the
  // path, so resetting the filter must have removed the query.
  await expect(page).toHaveURL(/#\/sales\/leads$/);

  // The approval mode counted for that one run. This one falls back to the fixture's default and
  // waits at the submit step.
  expect((await agent.run(leaving)).state).toBe('AWAITING_USER_CONFIRM');
  await page.getByRole('link', { name: '联系人' }).click();
  // The confirmation must come after the page has changed, or it would still find the leads it was
  // asked on.
  await expect(page).toHaveURL(/#\/sales\/contacts$/);
  expect((await agent.confirm(leaving)).overallStatus).toBe('CANCELLED_EPOCH_CHANGED');
});

test('a follow-up is written on the record that a plan selects, once the user gave up theirs', async ({
  agent,
  gateway,
  page,
  signIn,
}) => {
  const [mine, theirs] = ['长沙岳麓生物科技有限公司', '西安雁塔软件服务有限公司'];
  const content = '确认安装日期';
  const written = () =>
    [...gateway.part(followUpBook).records.values()].filter((record) => record.content === content);
  await signIn('sales');
  await page.goto('/#/sales/follow-ups');
  await page.getByRole('button', { name: mine }).click();
  const text = page.getByRole('textbox', { name: '跟进内容' });
  await text.fill('手工填写');

  // The step selects its record by id, so the id is looked up in the book under the name that the
  // page shows.
  const targetId = gateway
    .part(customerBook)
    .ofTenant(tenantId)
    .find(({ name }) => name === theirs)?.id;
  const select = step('SELECT_ENTITY_REF', { params: { selector: 'subject', targetId } });
  const steps = [select, fill({ activityType: 'CALL', content }), save];
  // Selecting another customer would drop the text typed for the first one, so the question comes
  // at the first step and a refusal leaves both as they were.
  const kept = agent.run(steps);
  await keepForm(page);
  expect(await kept).toMatchObject({ summary: '用户保留当前未保存的跟进输入' });
  await expect(text).toHaveValue('手工填写');

  // The same array and so the same gate id as the blocked run, yet it is carried out: a blocked
  // answer is not final. Saving drafts unasked does not cover the user's own text, so that
  // question still has to be answered.
  const given = agent.run(steps, { approvalMode: 'AUTO_SAVE_DRAFTS' });
  await press(page, '确认');
  expect(await given).toMatchObject({ overallStatus: 'EXECUTED' });
  await expect(page.getByRole('listitem').filter({ hasText: content })).toBeVisible();
  await expect(page.getByText(`对象：客户 · ${theirs}；作者为当前账号。`)).toBeVisible();
  expect(written()).toHaveLength(1);
  const keys = ['activityType', 'content', 'occurredAt', 'nextContactAt', 'visibility'];
  expect(await agent.hiddenFields(...keys)).toEqual([]);
});
