/*
 * Gives the acquisition page the form of an inbound source and a save that asks before public
 * links end. `formOf` turns a record into form fields and `contentOf` turns fields into what is
 * sent. `countLinks` keeps the number of active forms, by which `save` decides whether to ask.
 * `findSame` looks up the typed code to tell whether a source was already created.
 */
import { computed, ref } from 'vue';

import { listAcquisitionRecordsApi, saveInboundSourceApi } from '@/api/sales/acquisition-records';
import type { InboundSource } from '@/api/sales/acquisition-records';
import { splitFormCodes, validateInboundSourceForm } from '@/api/sales/acquisition-rules';
import type { InboundSourceInput } from '@/api/sales/acquisition-rules';
import { listInboundSourceFormsApi } from '@/api/sales/inbound-forms';
import { ask } from '@/components/desktop/confirm';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { Reread } from '@/records/desktop/use-page-work';
import { sameContent } from '@/shared/same-content';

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
      onOpened: countLinks,
      labels: { dailyLimit: '每日限额', forms: '表单编号', name: '接入名称' },
    },
    loadPanels,
  });
  const { drawer, work } = page;
  const { form, record } = drawer;
  /** Any change to the source ends them; none known as long as they cannot be read. */
  const links = ref<number>();

  return { ...page, fault: computed(() => validateInboundSourceForm(form)), save };

  async function countLinks(): Promise<void> {
    // Emptied first, so the count of an earlier source is not used while the new one is on its
    // way.
    links.value = undefined;
    const source = record.value;
    if (!source) return;
    // A failed read gives undefined and not 0, so `save` will still ask.
    const forms = await listInboundSourceFormsApi(source.id).catch(() => undefined);
    // Compares the very object: a count that arrives after the record was replaced is dropped.
    if (record.value === source) links.value = forms?.filter(({ active }) => active).length;
  }

  function mayEndLinks(): Promise<boolean> {
    // An unknown count is left out of the question; 3 puts `3 个` into it.
    const count = links.value ? `${links.value} 个` : '';
    return ask(
      '保存并结束公开链接？',
      `接入资料一经修改，已发布的${count}公开表单链接随即失效，持有旧链接的客户不能继续提交；保存后可重新发布。`,
      { danger: true },
    );
  }

  async function save(): Promise<void> {
    if (record.value) {
      if (!drawer.dirty.value) {
        work.reset();
        return work.tell('资料没有改动，公开链接照常有效。');
      }
      // Only a known 0 skips the question; undefined does not. A new source never gets here, as it
      // has no record.
      if (links.value !== 0 && !(await mayEndLinks())) return;
    }
    const body = { ...contentOf(form), expectedUpdatedAt: record.value?.updatedAt };
    await drawer.save(() => saveInboundSourceApi(body, record.value?.id), SAVED_TEXT);
  }
}

/**
 * Takes `forms` out of the rest, so the content carries the split `formCodes` in its place.
 */
function contentOf({ forms, ...form }: InboundSourceInput) {
  const { code, name } = form;
  return { ...form, code: code.trim(), formCodes: splitFormCodes(forms), name: name.trim() };
}

async function findSame(typed: InboundSourceInput): ReturnType<Reread> {
  const wanted = contentOf(typed);
  const { code } = wanted;
  const { items } = await listAcquisitionRecordsApi('sources', {
    keyword: code,
    page: 1,
    size: 100,
  });
  const same = items.find((source) => source.code === code);
  if (!same) return undefined;
  // The found source goes through `formOf` and `contentOf` to get the shape of `wanted`; its id
  // and `updatedAt` fall away and cannot make the two differ.
  return sameContent(contentOf(formOf(same)), wanted)
    ? TOOK_EFFECT
    : `已有编号为“${code}”的接入，请先核对是否已经建立。`;
}

function formOf(source: InboundSource): InboundSourceInput {
  const { code, dailyLimit, formCodes, name, ownerUserId, principalUserId } = source;
  return { code, dailyLimit, forms: formCodes.join(','), name, ownerUserId, principalUserId };
}
