/*
 * Mounts CrmRecordList in a real browser and checks it by what a user can see, press and focus,
 * with some looks at measured geometry and localStorage. The tests share a set of columns,
 * numbered rows and a bodyCell slot that puts CrmRowActions into the actions column. They drive
 * the list by mouse, keyboard or new props, then read the DOM or the calls that mocked callbacks
 * received. The window's width decides between full table, folded actions and cards, so it is
 * reset before every test and changed inside those that need another.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page, userEvent } from 'vitest/browser';
import { h } from 'vue';

import '@/styles/index.css';

import CrmRecordList from './CrmRecordList.vue';
import CrmRowActions from './CrmRowActions.vue';
import TypingPage from './fixtures/TypingPage.vue';
import type { ListPagination } from './table/use-list-paging';

const columns = [
  { key: 'select', title: '选择' },
  { key: 'name', title: '客户' },
  { dataIndex: 'status', title: '业务状态' },
  { key: 'actions', title: '操作' },
];
/**
 * Numbers start at 1, so rows(45) ends with 客户 45. The names are distinct, which lets rowKey use
 * them as keys.
 */
const rows = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ name: `客户 ${index + 1}`, status: '合作中' }));
const rowKey = (row: object) => (row as { name: string }).name;
/**
 * Returning undefined leaves a cell to the list itself: the status column gets no content here,
 * yet the card test below finds 合作中 in it.
 */
const cell = (onSelect?: (key: string, row: object) => void) => ({
  bodyCell: ({ column, record }: { column: { key: string }; record: object }) => {
    if (column.key === 'name') return rowKey(record);
    if (column.key !== 'actions') return undefined;
    return h(CrmRowActions, {
      actions: [{ key: 'view', label: '查看' }],
      more: [
        { key: 'share', label: '共享' },
        { key: 'delete', label: '删除' },
      ],
      onSelect: (key: string) => onSelect?.(key, record),
    });
  },
});

beforeEach(async () => {
  // Some tests set another width and do not put it back, so it has to be set again before the next
  // one.
  await page.viewport(1280, 800);
  // What listens to the width hears of it with the next frame.
  await new Promise(requestAnimationFrame);
});
// Column widths are stored under the pageKey, and several tests share 'test.list'. A width dragged
// in one would otherwise come back in the next.
afterEach(() => localStorage.clear());

describe('a list that pages its own rows', () => {
  test('stays within them when they become fewer', async () => {
    const props = { columns, pagination: { mode: 'client', pageSize: 20 } as const, rowKey };
    const screen = await render(CrmRecordList, {
      props: { ...props, dataSource: rows(45) },
      slots: cell(),
    });
    // 45 rows at 20 a page make three pages, the last with 客户 41 to 45.
    await page.getByRole('button', { name: '第 3 页' }).click();
    await expect.element(page.getByText('客户 45')).toBeVisible();
    // 15 rows fill a single page, so staying on page 3 would show nothing. The exact match below
    // matters because 客户 1 is also the beginning of 客户 10 to 客户 15.
    await screen.rerender({ dataSource: rows(15) });
    await expect.element(page.getByText('客户 1', { exact: true })).toBeVisible();
    await expect.element(page.getByText('共 15 条')).toBeVisible();
  });

  test('keeps to its size when it pages only once its rows have come', async () => {
    // The assertion keeps the type at the whole of ListPagination instead of the literal false, as
    // the same property becomes an object later.
    const unpaged = false as ListPagination;
    const props = { columns, dataSource: rows(0), pagination: unpaged, rowKey };
    const screen = await render(CrmRecordList, { props, slots: cell() });
    // Rows and paging arrive in one update. With 12 rows and a size of 10, the first page has to
    // end at 客户 10.
    await screen.rerender({
      dataSource: rows(12),
      pagination: { mode: 'client', pageSize: 10 },
    });
    await expect.element(page.getByText('客户 10')).toBeVisible();
    await expect.element(page.getByText('客户 11')).not.toBeInTheDocument();
  });
});

test('the page of a service is asked for in its own words, a new size from the start', async () => {
  const onPageChange = vi.fn();
  // A server-paged list gets the rows of one page only; the number of pages comes from total: 90
  // at 20 a page gives five.
  await render(CrmRecordList, {
    props: {
      columns,
      dataSource: rows(20),
      onPageChange,
      pagination: {
        convention: { base: 0, kind: 'page' },
        current: 3,
        mode: 'server',
        pageSize: 20,
        total: 90,
      },
      rowKey,
    },
  });
  // Page 3 is the current one, so pressing it must not ask the service again.
  await page.getByRole('button', { name: '第 3 页' }).click();
  expect(onPageChange).not.toHaveBeenCalled();
  // current counts from 1, while the query follows the convention's base of 0: page 4 is asked for
  // as page 3.
  await page.getByRole('button', { name: '第 4 页' }).click();
  expect(onPageChange).toHaveBeenLastCalledWith({
    current: 4,
    pageSize: 20,
    query: { page: 3, size: 20 },
  });
  // Another size moves every page boundary, so the list returns to the start: current 1, which is
  // page 0 in the query.
  await page.getByRole('combobox', { name: '每页条数' }).click();
  await page.getByRole('option', { name: '50 条/页' }).click();
  expect(onPageChange).toHaveBeenLastCalledWith({
    current: 1,
    pageSize: 50,
    query: { page: 0, size: 50 },
  });
});

test('one menu serves every row and works by keyboard', async () => {
  const chosen = vi.fn();
  // The focused element's text is taken inside the callback, since what counts is where the focus
  // is at the moment the choice is reported, not some time later.
  await render(CrmRecordList, {
    props: { columns, dataSource: rows(3), rowKey },
    slots: cell((key, row) => chosen(key, rowKey(row), document.activeElement?.textContent)),
  });
  const more = page.getByRole('row', { name: '客户 2' }).getByRole('button', { name: '更多' });
  (more.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menu')).toBeInViewport();
  // The menu opens with 共享 active, so one step down reaches 删除.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.poll(() => chosen).toHaveBeenCalledOnce();
  const [key, row, focused] = chosen.mock.calls[0] ?? [];
  expect([key, row, focused?.trim()]).toEqual(['delete', '客户 2', '更多']);

  // No click or focus call comes before this: Enter opens the menu again only if the focus really
  // went back to the button.
  await userEvent.keyboard('{Enter}');
  await expect.element(more).toHaveAttribute('aria-expanded', 'true');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await expect.element(more).toHaveFocus();
});

test('Tab goes from row to row and out of the table, arrows along a row', async () => {
  // The button after the table gives Tab somewhere to land once it has passed the last row.
  await render(() => [
    h(CrmRecordList, { columns, dataSource: rows(2), rowKey } as never, cell()),
    h('button', '旁边'),
  ]);
  const button = (row: string, name: string) =>
    page.getByRole('row', { name: row }).getByRole('button', { name });
  (button('客户 1', '查看').element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(button('客户 1', '更多')).toHaveFocus();
  // From the second button of row 1, Tab lands on the first of row 2. In row 2 it leaves from 查看
  // and skips 更多, so a row is a single tab stop.
  await userEvent.tab();
  await expect.element(button('客户 2', '查看')).toHaveFocus();
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: '旁边' })).toHaveFocus();
});

test('in a medium window the first action of a row stands beside a menu of all others', async () => {
  await page.viewport(1024, 768);
  const chosen = vi.fn();
  const draw = (keys: string[]) => ({
    bodyCell: ({ column }: { column: { key: string } }) =>
      column.key === 'actions'
        ? h(CrmRowActions, {
            actions: keys.map((key) => ({ key, label: key })),
            onSelect: chosen,
          })
        : '客户 1',
  });
  const props = { columns, dataSource: rows(1), pageKey: 'test.folded', rowKey };
  // With two actions a menu would hold just one entry, so both stay as buttons even at this width.
  const single = await render(CrmRecordList, { props, slots: draw(['view', 'edit']) });
  await expect.element(page.getByRole('button', { name: 'edit' })).toBeVisible();
  // The first list has to go, or its own edit button would still be found by the check that none
  // is left.
  await single.unmount();
  await render(CrmRecordList, { props, slots: draw(['view', 'edit', 'share']) });
  await expect.element(page.getByRole('button', { name: 'edit' })).not.toBeInTheDocument();
  // Tab reaches view, the arrow goes on to the menu button and Enter opens it. The first entry is
  // then edit, because view stays outside the menu.
  await userEvent.tab();
  await userEvent.keyboard('{ArrowRight}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: 'edit' })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => chosen).toHaveBeenCalledWith('edit');
});

test('where not all columns fit, one stands below the name and a rare one goes', async () => {
  // Both limits are 1400, so they apply at the 1280 set before the test and no longer at 1440.
  const captioned = [
    { key: 'select', title: '选择' },
    { key: 'name', title: '客户' },
    { captionBelow: 1400, key: 'status', title: '业务状态' },
    { key: 'updated', rareBelow: 1400, title: '更新时刻' },
  ];
  await render(CrmRecordList, {
    props: { columns: captioned, dataSource: rows(1), pageKey: 'test.caption', rowKey },
    slots: {
      bodyCell: ({ column }: { column: { key: string } }) =>
        column.key === 'name' ? '客户 1' : '合作中',
    },
  });
  const head = (title: string) => page.getByRole('columnheader', { exact: true, name: title });
  await expect.element(head('客户 / 业务状态')).toBeVisible();
  // Cell 1 is the second one, after select. The caption's text follows the name directly, hence no
  // space between them.
  await expect.element(page.getByRole('cell').nth(1)).toHaveTextContent('客户 1合作中');
  await expect.element(head('更新时刻')).not.toBeInTheDocument();
  await page.viewport(1440, 800);
  await expect.element(head('业务状态')).toBeVisible();
  await expect.element(head('更新时刻')).toBeVisible();
  // A plain string would match part of the text and pass with the caption still there; the
  // anchored pattern demands the name alone.
  await expect.element(page.getByRole('cell').nth(1)).toHaveTextContent(/^客户 1$/);
});

test('a dragged edge sets the width of its column and is remembered', async () => {
  const props = { columns, dataSource: rows(2), pageKey: 'test.list', rowKey };
  const { container } = await render(CrmRecordList, { props, slots: cell() });
  const head = page.getByRole('columnheader', { name: '客户' });
  // The starting width is measured only once the col elements are there, so that the drag is
  // compared with a settled layout.
  await expect.poll(() => container.querySelector('col')).not.toBeNull();
  const before = head.element().getBoundingClientRect().width;
  // The edge between name and status is gripped from the head on its right: the grip lies in the
  // third head, but the width it sets is that of the second column.
  const grip = container.querySelector('.crm-table__sticky th:nth-child(3) > .crm-table__grip');
  const drag = (type: string, clientX: number) =>
    grip?.dispatchEvent(new PointerEvent(type, { button: 0, clientX, pointerId: 1 }));
  // The events are made by script, and the browser throws when asked to capture a pointer that is
  // not active.
  vi.spyOn(HTMLElement.prototype, 'setPointerCapture').mockImplementation(() => {});
  drag('pointerdown', 100);
  drag('pointermove', 60);
  // With the capture replaced, the browser sends no such event itself, so the end of the drag has
  // to be dispatched.
  drag('lostpointercapture', 60);
  // From 100 to 60 the pointer moves 40 pixels left. A column of 200.4 pixels would be expected at
  // 200 - 40 = 160.
  const width = Math.round(before) - 40;
  await expect.poll(() => head.element().getBoundingClientRect().width).toBeCloseTo(width, 0);
  // The text is compared as a whole, so the order of its properties counts too. Just the dragged
  // column gets a width.
  await expect
    .poll(() => localStorage.getItem('corvane-crm.table-columns.v1:test.list'))
    .toBe(JSON.stringify({ hidden: [], order: [], widths: { name: width } }));
});

test('the head that stays in view keeps to the columns when other records come', async () => {
  const props = { columns, dataSource: rows(2), pageKey: 'test.list', rowKey, scroll: { x: 0 } };
  const { container, rerender } = await render(CrmRecordList, { props, slots: cell() });
  // Left edges of the heads, rounded so that fractions of a pixel do not count as a difference.
  const edges = (head: string) =>
    [...container.querySelectorAll(`${head} th`)].map((th) =>
      Math.round(th.getBoundingClientRect().left),
    );
  const before = edges('.crm-table__scroll');
  await expect.poll(() => edges('.crm-table__sticky')).toEqual(before);
  await rerender({
    dataSource: [{ name: '很长的客户名称'.repeat(6), status: '合作中' }, ...rows(1)],
  });
  // Makes sure that the long name really moved the columns; otherwise the comparison that follows
  // would prove nothing.
  expect(edges('.crm-table__scroll')).not.toEqual(before);
  // Both heads are measured anew at every poll, since either may still be moving.
  const areApart = () => edges('.crm-table__sticky').join() !== edges('.crm-table__scroll').join();
  const keepsTo = () => expect.poll(areApart).toBe(false);
  await keepsTo();

  // A table of 2000 pixels is wider than the window, so the head must follow sideways scrolling as
  // well as the widths.
  await rerender({ scroll: { x: 2000 } });
  container.querySelector('.crm-table__scroll')?.scrollTo(300, 0);
  await keepsTo();
  // Without rows it goes, and joins a table that is still scrolled.
  await rerender({ dataSource: [] });
  await rerender({ dataSource: rows(2) });
  await keepsTo();
});

test('what takes the focus comes out from behind the head and column that stay in view', async () => {
  const { container } = await render(CrmRecordList, {
    props: { columns, dataSource: rows(40), pageKey: 'test.list', rowKey, scroll: { x: 2000 } },
    slots: {
      bodyCell: ({ column, record }: { column: { key: string }; record: object }) =>
        h('button', `${column.key} ${rowKey(record)}`),
    },
  });
  const table = container.querySelector('.crm-table__scroll');
  await expect.poll(() => container.querySelector('col')).not.toBeNull();
  const button = page.getByRole('button', { name: 'select 客户 20' }).element() as HTMLElement;
  const { left, top } = button.getBoundingClientRect();
  // Puts the button 4 pixels from the window's left and top edges, where the fixed column and the
  // head lie over it. It is within the window, but covered.
  table?.scrollTo(left - 4, 0);
  scrollTo(0, top - 4);
  button.focus();
  const box = button.getBoundingClientRect();
  // elementFromPoint returns what is uppermost, so it gives the button only if nothing covers its
  // corner any more.
  expect(document.elementFromPoint(box.left + 2, box.top + 2)).toBe(button);
});

test('without rows it says why, offers another try or shows that it loads', async () => {
  const onRetry = vi.fn();
  const screen = await render(CrmRecordList, {
    props: { columns, dataSource: [], emptyKind: 'no-permission', onRetry, rowKey },
  });
  await expect.element(page.getByText(/您无权查看记录/)).toBeVisible();
  // Properties not named keep their values: the error takes the place of the empty text, and later
  // loading hides the alert although error is still set.
  await screen.rerender({ error: '无法连接服务器' });
  await expect.element(page.getByRole('alert')).toHaveTextContent('无法连接服务器');
  // The pattern allows a space between the two characters of the label.
  await page.getByRole('button', { name: /重\s?试/ }).click();
  expect(onRetry).toHaveBeenCalledOnce();
  await screen.rerender({ loading: true });
  await expect.element(page.getByRole('status')).toHaveTextContent('正在加载资料…');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a narrow window shows each record as a card', async () => {
  await page.viewport(390, 800);
  const screen = await render(CrmRecordList, {
    props: { columns, dataSource: rows(1), emptySubject: '客户', rowKey },
    slots: cell(),
  });
  // The name column becomes the card's heading. Status is the one column left as a term with its
  // definition, as a locator matching several elements would fail here.
  await expect.element(page.getByRole('heading', { level: 2 })).toHaveTextContent('客户 1');
  await expect.element(page.getByRole('term')).toHaveTextContent('业务状态');
  await expect.element(page.getByRole('definition')).toHaveTextContent('合作中');
  await expect.element(page.getByRole('button', { name: '查看' })).toBeVisible();
  await screen.rerender({ dataSource: [] });
  await expect.element(page.getByText('暂无匹配客户，请调整查询条件')).toBeVisible();
});

test('typing beside the table draws no cell, however the page writes its properties', async () => {
  const drawn = vi.fn();
  await render(TypingPage, { props: { drawn, records: rows(3) } });
  await expect.element(page.getByText('客户 3')).toBeVisible();
  // Drops the calls of the first drawing, so that just those caused by typing count.
  drawn.mockClear();
  await page.getByLabelText('关键词').fill('云杉');
  // Waiting for the typed word to appear as text on the page shows that the page has drawn again.
  // Without it the next check could pass too early.
  await expect.element(page.getByText('云杉')).toBeVisible();
  expect(drawn).not.toHaveBeenCalled();
});
