/*
 * Opens the opportunity workspace on a page backed by a test gateway and checks what a user reads
 * after a lost answer and after quotation masters change. Both tests start from one opportunity in
 * the PROPOSAL stage that already has a first round. Changes made straight in the gateway's data
 * show up only after a refresh on the page.
 */
import { expect, test } from 'vitest';
import { h, ref } from 'vue';

import { staff } from '@gateway/core/people';
import { documentMasters } from '@gateway/services/documents/document-masters';
import { quotationBook } from '@gateway/services/documents/quotation-book';
import { opportunityBook } from '@gateway/services/opportunities/opportunity-book';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { openPage } from '@/testing/open-page';
import { button, choose, text } from '@/testing/questions';

import OpportunityOfficeWorkspace from './OpportunityOfficeWorkspace.vue';

/**
 * The host renders nothing while the id is empty. The id is set only after the round was added, so
 * the workspace's first load already finds that round.
 */
async function openWorkspace() {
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
  return gateway;
}

test('a round that became a contract is told as such, also when the answer got lost', async () => {
  const gateway = await openWorkspace();
  // The answer is lost, so the page has no definite failure status. It has to find the outcome by
  // reading the rounds again, which is what the expected text beginning with 已核对 stands for.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /convert-to-contract$/ });
  await button('采纳转合同草稿').click();
  await expect.element(text('已核对：报价快照 V1 已转为合同草稿。')).toBeVisible();
  await expect.element(button('查看商务合同草稿')).toBeVisible();
});

test('a master that was taken out of use is chosen no longer', async () => {
  const gateway = await openWorkspace();
  const { masters } = gateway.part(documentMasters);
  masters.push({
    category: 'QUOTATION',
    id: 'export',
    isDefault: false,
    revision: 1,
    slots: [],
    sourceKind: 'TENANT_CUSTOM',
    templateCode: 'EXPORT',
    templateName: '出口报价',
    templateState: 'PUBLISHED',
    tenantId: staff.sales.tenantId ?? '',
    text: { after: [], before: [] },
  });
  await button('刷新').click();
  await button('新建下一轮报价 V2').click();
  await choose('选用报价单母版 (.xlsx)', '出口报价 (EXPORT)');
  // This disables the chosen master too. The next refresh brings it back as no longer PUBLISHED,
  // so the form clears the choice and the standard master's text is expected.
  for (const master of masters) master.templateState = 'DISABLED';
  await button('刷新').click();
  await expect.element(text('平台标准正式产品报价单母版 (.xlsx) V1')).toBeVisible();
});
