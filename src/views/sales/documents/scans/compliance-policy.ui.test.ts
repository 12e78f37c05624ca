/*
 * Checks that uploading a scan rereads the policy and drops an unsaved change to it. The test
 * ticks a box without saving, uploads a file and compares the box with its first state.
 */
import { expect, test } from 'vitest';
import { h, ref } from 'vue';
import { page, userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { tradeBook } from '@gateway/services/trade/trade-book';

import { openPage } from '@/testing/open-page';
import { button } from '@/testing/questions';

import ContractScanComplianceModal from './ContractScanComplianceModal.vue';

test('the check of a scan shows the policy in force again, whatever was being changed in it', async () => {
  const contractId = ref('');
  const checked = ref(false);
  const Host = {
    render: () =>
      h(ContractScanComplianceModal, {
        canManagePolicy: true,
        canWriteTrade: true,
        contractId: contractId.value,
        // The workbench calls this only after its reread has ended, so it marks the moment when
        // the policy on show can be compared.
        onChanged: () => (checked.value = true),
        open: contractId.value !== '',
      }),
  };
  const { gateway } = await openPage(Host, { path: '/sales/commercial' });
  const approved = gateway
    .part(tradeBook)
    .of('contracts')
    .find((contract) => {
      return contract.ownerUserId === staff.sales.id && contract.status === 'APPROVED';
    });
  // Setting the id also opens the dialog, since open is derived from it. If no approved contract
  // was found, it stays closed and the steps below fail.
  contractId.value = approved?.id ?? '';

  await button('企业合规策略').click();
  const signature = page.getByRole('checkbox').first();
  const before = (signature.element() as HTMLInputElement).checked;
  await signature.click();
  const scan = new File(['%PDF'], '盖章件.pdf', { type: 'application/pdf' });
  await userEvent.upload(page.getByLabelText('选择已盖章合同扫描件'), scan);
  await button('上传盖章扫描件核验').click();
  await expect.poll(() => checked.value).toBe(true);
  // The click had flipped the box, so equality here means that the policy read from the service
  // replaced the edit.
  expect((signature.element() as HTMLInputElement).checked).toBe(before);
});
