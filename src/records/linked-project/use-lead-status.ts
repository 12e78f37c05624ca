import { computed, ref, watch } from 'vue';

import type { LinkedProjectSource } from '@/api/projects/sales-origin';
import { getLeadRecordApi } from '@/api/sales/leads';

import { useStep } from '../use-step';

/** Only a lead that is known to be worth it gets a project; other records always do. */
export function useLeadStatus(options: {
  /** What the page knows already */
  known: () => string | undefined;
  source: LinkedProjectSource;
  /** Nobody asks for the sake of those who may not start one. */
  wanted: () => boolean;
}) {
  const { known, source, wanted } = options;
  const isLead = source.type === 'LEAD';
  const found = ref<string>();
  const { busy, failure, start, stop } = useStep({ describe: () => '暂不能核对线索状态。' });

  watch([known, wanted], check, { immediate: true });

  return {
    check,
    checking: busy,
    eligible: computed(() => !isLead || ['CONVERTED', 'QUALIFIED'].includes(found.value ?? '')),
    text: computed(() => {
      if (busy.value) return '正在核对线索状态…';
      return failure.value || '请在线索详情确认有效后，再启动跟进项目。';
    }),
  };

  function check() {
    stop();
    found.value = known();
    if (!isLead || found.value || !wanted()) return;
    void start(async (isCurrent) => {
      const { lead } = await getLeadRecordApi(source.id, true);
      if (isCurrent()) found.value = lead.status;
    });
  }
}
