import { computed } from 'vue';

import { listAcquisitionRecordsApi, saveInboundSourceApi } from '@/api/sales/acquisition-records';
import type { InboundSource } from '@/api/sales/acquisition-records';
import { splitFormCodes, validateInboundSourceForm } from '@/api/sales/acquisition-ui';
import type { InboundSourceInput } from '@/api/sales/acquisition-ui';

import { SAVED_TEXT, useAcquisition } from './use-acquisition';

export type SourcesPage = ReturnType<typeof useSourcesPage>;

/** The intake sources, with the form of a new one or of the one that the drawer shows. */
export function useSourcesPage(loadPanels: () => Promise<unknown>) {
  const page = useAcquisition<'sources', InboundSourceInput>('sources', {
    form: {
      emptyForm: () => ({
        code: '',
        dailyLimit: 100,
        forms: '',
        name: '',
        ownerUserId: '',
        principalUserId: '',
      }),
      findSame,
      formOf,
      labels: { dailyLimit: '每日限额', forms: '表单编号', name: '接入名称' },
    },
    loadPanels,
  });
  const { drawer } = page;
  const { form, record } = drawer;

  return { ...page, fault: computed(() => validateInboundSourceForm(form)), save };

  async function save(): Promise<void> {
    const { code, dailyLimit, forms, name, ownerUserId, principalUserId } = form;
    const body = {
      code: code.trim(),
      dailyLimit,
      expectedUpdatedAt: record.value?.updatedAt,
      formCodes: splitFormCodes(forms),
      name: name.trim(),
      ownerUserId,
      principalUserId,
    };
    await drawer.save(() => saveInboundSourceApi(body, record.value?.id), SAVED_TEXT);
  }
}

async function findSame({ code }: InboundSourceInput): Promise<string | undefined> {
  const wanted = code.trim();
  const query = { keyword: wanted, page: 1, size: 100 };
  const { items } = await listAcquisitionRecordsApi('sources', query);
  return items.some((source) => source.code === wanted)
    ? `已有编号为“${wanted}”的接入，请先核对是否已经建立。`
    : undefined;
}

function formOf(source: InboundSource): InboundSourceInput {
  const { code, dailyLimit, formCodes, name, ownerUserId, principalUserId } = source;
  return { code, dailyLimit, forms: formCodes.join(','), name, ownerUserId, principalUserId };
}
