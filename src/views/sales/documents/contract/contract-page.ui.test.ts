/*
 * Renders the contract page 320 pixels wide in a real browser, with the global styles loaded, and
 * measures the layout of the long amount in words and of the figures in the table.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-vue';
import { page } from 'vitest/browser';

import '@/styles/index.css';

import ContractPage from './ContractPage.vue';

test('on a phone, no figure of a contract is broken, and its amount in words is whole', async () => {
  const uppercase = '美元玖亿玖仟玖佰玖拾玖万玖仟玖佰玖拾玖元玖角玖分';
  const headers = [
    '序号',
    '产品名称',
    '规格说明',
    '数量',
    '单位',
    '单价（美元）',
    '折扣',
    '小计（美元）',
  ];
  const row = [
    '1',
    '三坐标测量机',
    '按产品标准规格',
    '2.3333',
    '台',
    '428,571.43',
    '99.99%',
    '999,999,999.99',
  ];
  const preview = {
    currency: 'USD',
    sections: [{ headers, kind: 'TABLE' as const, rows: [row] }],
    totalAmountPlain: '999,999,999.99',
    totalAmountUppercase: uppercase,
  };
  await render(ContractPage, { attrs: { style: 'width: 320px' }, props: { preview } });
  const words = page.getByText(uppercase).element();
  // Text wider than its box would make scrollWidth exceed clientWidth.
  expect(words.scrollWidth).toBeLessThanOrEqual(words.clientWidth);
  const lines = document.createRange();
  for (const figure of ['2.3333', '428,571.43', '99.99%', '999,999,999.99']) {
    lines.selectNodeContents(page.getByRole('cell', { exact: true, name: figure }).element());
    // A text that wraps yields a rectangle for each line, so a single one means that the figure
    // stands unbroken. The figure is passed along to name the failing case.
    expect(lines.getClientRects(), figure).toHaveLength(1);
  }
});
