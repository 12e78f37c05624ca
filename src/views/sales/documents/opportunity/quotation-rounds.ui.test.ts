import { expect, test } from 'vitest';
import { h, ref } from 'vue';

import { staff } from '@gateway/core/people';
import { quotationBook } from '@gateway/services/documents/quotation-book';
import { opportunityBook } from '@gateway/services/opportunities/opportunity-book';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { openPage } from '@/testing/open-page';
import { button, text } from '@/testing/questions';

import OpportunityOfficeWorkspace from './OpportunityOfficeWorkspace.vue';

test('a round that became a contract is told as such, also when the answer got lost', async () => {
  const opportunityId = ref('');
  const Host = {
    render: () =>
      opportunityId.value &&
      h(OpportunityOfficeWorkspace, {
        canEdit: true,
        opportunityId: opportunityId.value,
        opportunityName: '三坐标测量设备',
        opportunityStage: 'PROPOSAL',
      }),
  };
  const { gateway } = await openPage(Host, { path: '/sales/opportunities' });
  const own = [...gateway.part(opportunityBook).opportunities.values()].find(
    ({ ownerUserId, stage }) => ownerUserId === staff.sales.id && stage === 'PROPOSAL',
  );
  const [product] = gateway.part(tradeBook).seenBy(staff.sales, 'products');
  if (!own || !product) throw new Error('Nothing to quote');
  const lines = [{ discountRate: '100', productId: product.id, quantity: '2' }];
  await gateway.part(quotationBook).add(own, { lines, requestId: 'a' }, staff.sales);
  opportunityId.value = own.id;

  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /convert-to-contract$/ });
  await button('采纳转合同草稿').click();
  await expect.element(text('已核对：报价快照 V1 已转为合同草稿。')).toBeVisible();
  await expect.element(button('查看商务合同草稿')).toBeVisible();
});
