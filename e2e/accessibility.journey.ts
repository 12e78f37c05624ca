/*
 * Drives the application in a browser and has axe check it for breaches of WCAG, first in chosen
 * dialogs, forms and results, then on every address of each area on desktop and phone. The chosen
 * states are checked in the theme at hand, the addresses in light and dark. Each check reads the
 * page as it stands at that moment, so a test first waits for something that appears only when the
 * wanted state is there. The checks are soft: a fault is recorded and the test goes on to the next
 * state, while a failed step ends it.
 */
import axe from 'axe-core';
import type { AxeResults } from 'axe-core';
import type { Page, Request } from '@playwright/test';

import packageFile from '../package.json' with { type: 'json' };
import type { Gateway } from '../gateway/core/types';
import { type Address, areas, grantedAddresses, openAddresses } from './addresses';
import { type Who, expect, phone, test } from './fixtures';
import { commandsBeyondEdge, listsBeyondEdge } from './in-view';
import { act, button, dialog, field, fromMore, tab } from './questions';

/**
 * Name of the localStorage entry that the tests of all addresses fill before the page loads. It
 * holds the version from the package file, so it follows when that changes.
 */
const preferences = `corvane-crm-console-${packageFile.version}-prod-preferences`;

/**
 * These are tags of axe, each standing for many rules, while the list below names single rules.
 * Axe takes either kind in `runOnly` but refuses a list that mixes them.
 */
const everyRule = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'];
const rulesOfColours = ['color-contrast', 'link-in-text-block'];

/** What breaks WCAG 2.2 AA, each with the elements that do. */
async function faultsOf(page: Page, rules = everyRule): Promise<string[]> {
  // Its script and what it finds in order are large: they are sent once for each page, and never.
  if (!(await page.evaluate<boolean>(`'axe' in window`))) await page.evaluate(axe.source);
  // The options become part of a script in text form, so they must survive JSON.
  const options = JSON.stringify({ resultTypes: ['violations'], runOnly: rules });
  // An expression given as text: Playwright waits for its promise and brings back the violations
  // alone, not the whole result.
  const violations = await page.evaluate<AxeResults['violations']>(
    `axe.run(${options}).then(({ violations }) => violations)`,
  );
  // One text for each element, not for each rule: a rule broken by three elements and another by
  // one give four entries. An empty list means that nothing was found, which is what the tests
  // compare with.
  return violations.flatMap(({ help, nodes }) =>
    nodes.map(({ failureSummary = '', html }) => `${help}: ${html}\n${failureSummary}`),
  );
}

/** In the light theme everything, in the dark one what its colours change. */
async function faultsInBothThemes(page: Page): Promise<string[]> {
  // The full check must come while the page is still light, as the second one covers only the
  // rules of colours.
  const faults = await faultsOf(page);
  // This reaches the page only when its theme follows the system, so the caller has to store the
  // mode "auto" before loading.
  await page.emulateMedia({ colorScheme: 'dark' });
  // The class shows that the page has taken up the change. Without this wait the light colours
  // could be measured and reported as dark.
  await expect(page.locator('html.dark')).toHaveCount(1);
  faults.push(...(await faultsOf(page, rulesOfColours)).map((fault) => `dark: ${fault}`));
  // The same page is used further, and the next full check expects the light theme.
  await page.emulateMedia({ colorScheme: 'light' });
  return faults;
}

/** Waits until a page that stays open from address to address shows all that it asked for. */
function settling(page: Page) {
  // Requests still under way. The objects themselves are kept, not their addresses, so two
  // requests to one address count as two.
  const open = new Set<Request>();
  let quietSince = 0;
  const end = (request: Request) => {
    open.delete(request);
    quietSince = Date.now();
  };
  page.on('request', (request) => open.add(request));
  page.on('requestfinished', end);
  // Requests broken off by a navigation end as failed. If they were not taken out here, the set
  // would never become empty and each later wait would run into its timeout.
  page.on('requestfailed', end);
  return async () => {
    // Starts the quiet time anew for each address. If the last request ended two seconds ago, the
    // 150 ms would otherwise be over at once, before the new page has asked for anything.
    quietSince = Date.now();
    // The pause bridges requests that follow from one another: when the second starts 100 ms after
    // the first has ended, the page does not yet count as quiet.
    const isQuiet = () => open.size === 0 && Date.now() - quietSince > 150;
    await expect.poll(isQuiet, { intervals: [50] }).toBe(true);
    // Quiet requests do not yet mean a drawn page, so a heading has to stand as well.
    await expect(page.getByRole('heading').first()).toBeVisible();
    // A busy button shows a turning ring in place of its words.
    await expect(page.locator('[aria-busy="true"], [data-busy]')).toHaveCount(0);
  };
}

/** What users act on, on the page and in the form of a new record */
async function expectInView(page: Page, path: string) {
  expect.soft(await listsBeyondEdge(page), `lists of ${path}`).toEqual([]);
  const start = button(page, '新增').first();
  // This answers at once without waiting, so the page must have settled before; otherwise a button
  // that comes late is taken for a missing one and the form goes unchecked.
  const starts = await start.isVisible();
  if (starts) {
    await start.click();
    await expect(page.getByRole('dialog')).toBeVisible();
  }
  // A drawer follows the size of the window a moment later.
  await expect
    .configure({ soft: true })
    .poll(() => commandsBeyondEdge(page), `commands of ${path}`)
    .toEqual([]);
  // The caller goes on to look for a record on the page beneath, so the form must not stay open.
  if (starts) await page.keyboard.press('Escape');
}

// Takes the assistant through a command that writes, a request that needs more detail, and its
// wide view. The write has to be confirmed in its dialog before the documents are reported.
test('the assistant at work can be heard by all', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/');
  const box = field(page, '输入智能指挥指令');
  await box.fill('生成文档 杭州云杉 · 三坐标测量设备');
  await box.press('Control+Enter');
  await dialog(page, '待您单次确认草稿写入').getByRole('button', { name: '确认本次写入' }).click();
  await expect(page.getByText(/^已为商机 .+ 生成4份文档。/)).toBeVisible();
  await box.fill('帮助');
  await box.press('Control+Enter');
  await expect(dialog(page, '需要您补充或消歧')).toBeVisible();
  // Checked while the dialog is open; the Escape after it clears the way to the button of the wide
  // view.
  expect.soft(await faultsOf(page), 'a question').toEqual([]);
  await page.keyboard.press('Escape');
  await button(page, '宽屏展开智能助手').click();
  await expect(dialog(page, /宽屏视图/)).toBeVisible();
  expect.soft(await faultsOf(page), 'the wide view').toEqual([]);
});

test('answers about figures and about the system can be heard by all', async ({ page, signIn }) => {
  await signIn('everything');
  await page.goto('/#/sales/leads');
  await tab(page, '问数与帮助').click();
  await field(page, '输入操作问题').fill('怎样新增线索');
  await button(page, '提问').click();
  await expect(page.getByText('请按“新增线索”的步骤操作。')).toBeVisible();
  expect.soft(await faultsOf(page), 'help').toEqual([]);
  await tab(page, '数据问数').click();
  await field(page, '输入数据问题').fill('今年新增线索按来源分布');
  await button(page, '发送').click();
  await page.getByText('查看明细（单独计量）').click();
  // The details are read only on demand, so the region awaited below does not come without this
  // click.
  await button(page, '读取当前有权明细').click();
  await expect(page.getByRole('region', { name: '指标明细' }).first()).toBeVisible();
  expect.soft(await faultsOf(page), 'figures').toEqual([]);
  await button(page, '示例问题').click();
  await expect(dialog(page, '示例问题')).toBeVisible();
  expect.soft(await faultsOf(page), 'examples').toEqual([]);
});

test('dialogs and questions of the desktop can be heard by all', async ({ page, signIn }) => {
  await signIn('everything');
  await page.goto('/#/sales/opportunities');
  await act(page, '杭州云杉 · 三坐标测量设备', '推进阶段');
  await expect(dialog(page, '推进商机阶段')).toBeVisible();
  expect.soft(await faultsOf(page), 'a dialog').toEqual([]);
  await page.keyboard.press('Escape');

  await page.goto('/#/sales/contacts');
  await button(page, '新增').click();
  // A form with something typed in it asks before it is given up. The name is there to make Escape
  // raise that question.
  await field(page, '姓名').fill('周文博');
  await page.keyboard.press('Escape');
  await expect(dialog(page, /^放弃/)).toBeVisible();
  expect.soft(await faultsOf(page), 'a question').toEqual([]);

  // The question is still open here. A change after the # alone would keep the document, whereas a
  // new query loads it anew and leaves the question behind.
  await page.goto('/?at=contracts#/sales/commercial?tab=contracts');
  await page.getByRole('combobox', { name: '客户' }).click();
  // The thirteenth option proves that the long list has been filled. It need only be attached, as
  // it may lie outside the part of the list that is scrolled into view.
  await expect(page.getByRole('option').nth(12)).toBeAttached();
  expect.soft(await faultsOf(page), 'a long list to choose from').toEqual([]);
  await page.keyboard.press('Escape');
  await act(page, 'HT-202612-0010', '状态历史');
  await expect(dialog(page, '状态历史').getByText(/^HT-202612-0010/)).toBeVisible();
  expect.soft(await faultsOf(page), 'a history').toEqual([]);
});

test('an analysis with its basis, and a checklist, can be heard by all', async ({
  page,
  signIn,
}) => {
  await signIn('everything');
  await page.goto('/#/sales/follow-ups');
  await page.getByRole('button', { name: /^苏州澄观光电/ }).click();
  await button(page, '开始分析').click();
  await button(page, '查看依据').click();
  await expect(page.getByRole('region', { name: '分析依据' })).toBeVisible();
  expect.soft(await faultsOf(page), 'an analysis').toEqual([]);
  await fromMore(page.getByRole('region', { name: '客户沟通与跟进动态' }), '生成需求确认清单');
  await dialog(page, '生成需求确认清单').getByRole('button', { name: '开始分析' }).click();
  // The button is enabled once there is something to download, so this waits for the end of the
  // analysis.
  await expect(button(page, '下载 Excel (.xlsx)')).toBeEnabled();
  expect.soft(await faultsOf(page), 'a checklist').toEqual([]);
});

test('a communication with its analysis, and the rule behind its grade, can be heard by all', async ({
  page,
  signIn,
}) => {
  await signIn('everything');
  await page.goto('/#/sales/follow-ups');
  await page.getByRole('button', { name: /^苏州澄观光电/ }).click();
  await page.getByRole('combobox', { name: '跟进方式' }).click();
  await page.getByRole('option', { name: '电话' }).click();
  await page.getByText('新增沟通音频').click();
  // Waits for the communication added just before, then opens the last one in the list.
  await button(page, '查看沟通原文／转写').last().click();
  await button(page, '核对原任务').click();
  await expect(page.getByRole('heading', { name: '已审核的参考策略' })).toBeVisible();
  expect.soft(await faultsOf(page), 'a communication').toEqual([]);
  await button(page, '采纳为我的待办').first().click();
  await expect(dialog(page, '确认行动并建立待办')).toBeVisible();
  expect.soft(await faultsOf(page), 'its task').toEqual([]);

  // The dialog of the task is still open, and the new query drops it by loading the page anew.
  await page.goto('/?at=rule#/agent/sales-intelligence');
  await tab(page, '销售方法与实战经验').click();
  await button(page, '新增草稿').click();
  await expect(field(page, '正文')).toBeVisible();
  expect.soft(await faultsOf(page), 'a draft').toEqual([]);
  await page.keyboard.press('Escape');
  await tab(page, '意向分级规则').click();
  await expect(button(page, '确认发布规则')).toBeVisible();
  expect.soft(await faultsOf(page), 'the rule').toEqual([]);
});

test('a sales report with its explanation can be heard by all', async ({ page, signIn }) => {
  await signIn('sales');
  await page.goto('/#/agent/reports');
  await button(page, '查看报告').first().click();
  await button(page, '开始分析').click();
  // Stands for the finished explanation: it can be taken into the draft only when there is one.
  await expect(button(page, '核对后填入草稿')).toBeVisible();
  expect.soft(await faultsOf(page), 'a report').toEqual([]);
});

test('boards of the cockpit and what opens over them can be heard by all', async ({
  page,
  signIn,
}) => {
  await signIn('tenantAdmin');
  await page.goto('/#/bi/reports');
  await tab(page, '遗忘提醒').click();
  await expect(page.getByRole('heading', { name: '十类销售事项（规则计算）' })).toBeVisible();
  await button(page, '全部明细').click();
  await expect(dialog(page, /业务明细$/)).toBeVisible();
  expect.soft(await faultsOf(page), 'reminders and details').toEqual([]);
  await page.keyboard.press('Escape');
  await tab(page, '合同/回款目标').click();
  await button(page, '新增月度目标').click();
  await expect(field(page, '目标金额')).toBeVisible();
  expect.soft(await faultsOf(page), 'targets and their form').toEqual([]);
  await page.keyboard.press('Escape');
  await button(page, '阶段销售总结 (.docx/.xlsx)').click();
  await button(page, '冻结指标并生成 .docx + .xlsx').click();
  // The files take a moment to generate, and the preview is offered when they are there.
  await expect(button(page, '在线预览').first()).toBeVisible();
  expect.soft(await faultsOf(page), 'a summary').toEqual([]);
});

test('a package and its generation can be heard by all', async ({ page, signIn }) => {
  await signIn('manager');
  await page.goto('/#/agent/new-media-growth');
  await tab(page, '② 问题选题与内容成品').click();
  await button(page, '+ 生成内容成品包').click();
  await expect(dialog(page, /^生成图文/)).toBeVisible();
  expect.soft(await faultsOf(page), 'the generation').toEqual([]);
  await page.keyboard.press('Escape');
  await button(page, '预览与审核').first().click();
  await expect(page.getByLabel('成片试看')).toBeVisible();
  expect.soft(await faultsOf(page), 'a package').toEqual([]);
});

test('plans and what opens over them can be heard by all', async ({ page, signIn }) => {
  await signIn('manager');
  await page.goto('/#/agent/new-media-growth');
  await tab(page, '③ 发布回执与线索复盘').click();
  // The row is found by a text in it and the action by its name, so the sample data must keep a
  // plan with this text.
  await act(page, '抖音 · 老周讲检测', '手机扫码发布');
  await expect(dialog(page, '手机扫码发布')).toBeVisible();
  expect.soft(await faultsOf(page), 'plans and a hand-off').toEqual([]);
  await page.keyboard.press('Escape');
  await act(page, '超日限已暂停', '投流与转化');
  await expect(dialog(page, '投流与转化')).toBeVisible();
  expect.soft(await faultsOf(page), 'advertisements').toEqual([]);
  await page.keyboard.press('Escape');
  await page.getByText(/^14·30·60天获客复盘/).click();
  await button(page, '+ 登记咨询/预约').click();
  await expect(dialog(page, /^登记咨询互动/)).toBeVisible();
  expect.soft(await faultsOf(page), 'the funnel and a booking').toEqual([]);
});

// Opens the forms of one entry without closing any, so that the last check sees them together,
// where clashes such as labels or ids used twice would show.
test('a staff entry and its work contact can be heard by all', async ({ page, signIn }) => {
  await signIn('hrManager');
  await page.goto('/#/hr/employees');
  await button(page, '关联账号').first().click();
  await expect(dialog(page, '关联员工账号')).toBeVisible();
  expect.soft(await faultsOf(page), 'accounts to link').toEqual([]);
  await page.keyboard.press('Escape');
  await button(page, '编辑').first().click();
  await button(page, '编辑工作联络资料').click();
  await button(page, '新增办公点').click();
  await expect(button(page, '保存办公点')).toBeVisible();
  expect.soft(await faultsOf(page), 'all forms open').toEqual([]);
});

test.describe('on a phone', () => {
  test.use(phone);

  test('sheets and questions can be heard by all', async ({ page, signIn }) => {
    await signIn('manager');
    await page.goto('/#/sales/commercial?tab=visits');
    await page.getByRole('button', { name: /^完成/ }).first().click();
    // Both fields must stand before the check, or it would read a sheet that is half built.
    for (const name of [/^完成时间/, /^下次跟进时间/])
      await expect(field(page, name)).toBeVisible();
    expect.soft(await faultsOf(page), 'a sheet').toEqual([]);

    await page.goto('/?at=form#/sales/leads');
    await button(page, '新增线索').click();
    await field(page, '线索名称').fill('齿轮箱壳体检测');
    // Leaving by the button in the banner must raise the same kind of question as Escape does on
    // the desktop, since the name of the lead has been typed.
    await page.getByRole('banner').getByRole('button', { name: /^返回/ }).click();
    await expect(dialog(page, /^放弃/)).toBeVisible();
    expect.soft(await faultsOf(page), 'a question').toEqual([]);

    await page.goto('/?at=choices#/sales/customers');
    await button(page, '新增客户').click();
    await expect(button(page, /^负责人：/)).toBeVisible();
    expect.soft(await faultsOf(page), 'a form with choices').toEqual([]);
  });
});

/** Side by side, as there are many */
const parts: [string, (gateway: Gateway) => Address[]][] = [
  ['open', openAddresses],
  ...areas().map((area): (typeof parts)[number] => [
    area,
    (gateway) => grantedAddresses(gateway, area),
  ]),
];

// Makes one test for each pair of face and part: with the open pages and four areas, for example,
// that would be ten.
for (const face of ['desktop', 'phone'] as const) {
  test.describe(face, () => {
    if (face === 'phone') test.use(phone);

    // The parts hold functions instead of finished lists, because the gateway is a fixture and
    // exists only inside a running test.
    for (const [part, addressesOf] of parts) {
      test(`all ${part} pages can be seen and heard by all`, async ({ gateway, page, signIn }) => {
        // Triples the time limit, as a single test walks through all addresses of its part.
        test.slow();
        // Runs before the scripts of the page at each load, so the first drawing already follows
        // the system's theme. The check in both themes relies on it.
        await page.addInitScript(
          ([key = '', value = '']) => localStorage.setItem(key, value),
          [preferences, JSON.stringify({ theme: { mode: 'auto' } })],
        );
        // Has to listen before the first navigation, or requests already under way would be
        // missed.
        const settle = settling(page);
        let signedIn: Who | undefined;
        for (const { path, who } of addressesOf(gateway)) {
          // Loading anew is kept for a change of user and for pages without one. For sales, sales,
          // manager the page loads, changes its hash, then signs in again and loads.
          if (!who || who !== signedIn) {
            if (who) await signIn(who);
            // Another query has the whole page loaded anew.
            await page.goto(`/?at=${who ?? path.split('#')[0]}#${path}`);
          } else await page.evaluate((to) => (location.hash = to), path);
          // An open address sets this to undefined, so the next address that needs a user signs in
          // again even if it is the same one.
          signedIn = who;
          await settle();
          // The path serves as the message, which tells the faults of many addresses in one test
          // apart.
          expect.soft(await faultsInBothThemes(page), path).toEqual([]);
          if (face === 'desktop') await expectInView(page, path);
          // Matches "查看" alone or followed by a colon and a name, but not other commands that
          // begin alike, such as "查看报告".
          const record = page.getByRole('button', { name: /^查看(：|$)/ }).first();
          if (await record.isVisible()) {
            await record.click();
            // Opening a record may ask for more data, so the same wait is needed before it is
            // checked.
            await settle();
            expect.soft(await faultsInBothThemes(page), `a record of ${path}`).toEqual([]);
          }
        }
      });
    }
  });
}
