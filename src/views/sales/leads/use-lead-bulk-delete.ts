import { computed, ref, shallowRef, watch } from 'vue';

import { describeLeadFailure } from '@/api/sales/lead-rules';
import {
  createLeadBulkPreviewApi,
  executeLeadBulkPreviewApi,
  getLeadBulkPreviewApi,
} from '@/api/sales/leads';
import type { LeadBulkPreview } from '@/api/sales/leads';

import type { LeadList } from './use-lead-list';
import type { LeadWork } from './use-lead-work';

/** Deletes the ticked leads through a preview, which the service carries out once at most. */
export function useLeadBulkDelete(options: {
  list: LeadList;
  work: LeadWork;
  writes: () => boolean;
}) {
  const { list, work, writes } = options;
  const open = ref(false);
  const failure = ref('');
  const preview = shallowRef<LeadBulkPreview>();
  /** Survives a reload of the tab, so that an execution without an answer can be looked up. */
  const lastId = ref(stored((key) => sessionStorage.getItem(key)) ?? '');
  const ticked = shallowRef<readonly string[]>([]);
  /** Of the leads that went into a preview: once deleted they are listed no more. */
  const names = new Map<string, string>();

  const offered = computed(() => writes() && list.rights.value?.canBulkDelete === true);
  const executable = computed(
    () => (preview.value?.eligible ?? 0) > 0 && preview.value?.state !== 'DONE',
  );

  // Read anew, as after a look at another tab, the list keeps the ticks of those that it still shows.
  watch(list.items, () => (ticked.value = ticked.value.filter(list.has)));

  return {
    close: () => {
      open.value = false;
    },
    create,
    executable,
    execute,
    failure,
    lastId,
    /** Empty after a reload of the tab. */
    nameOf: (leadId: string) => names.get(leadId) ?? '',
    offered,
    open,
    preview,
    read,
    tick,
    tickAll,
    ticked,
  };

  function tick(leadId: string, wanted: boolean) {
    const others = ticked.value.filter((id) => id !== leadId);
    ticked.value = wanted ? [...others, leadId] : others;
  }

  function tickAll(wanted: boolean) {
    ticked.value = wanted ? list.items.value.map(({ lead }) => lead.id) : [];
  }

  async function create(): Promise<void> {
    if (!offered.value || work.busy.value || work.blocked.value || !ticked.value.length) return;
    work.reset();
    work.failure.value = '';
    for (const { lead } of list.items.value) names.set(lead.id, lead.name);
    await work.whileSaving(async (isHere) => {
      try {
        const [made, panelsReady] = await Promise.all([
          createLeadBulkPreviewApi({ ids: [...ticked.value] }),
          work.panelsReady(),
        ]);
        if (!isHere()) return;
        lastId.value = made.id;
        stored((key) => sessionStorage.setItem(key, made.id));
        if (panelsReady) show(made);
      } catch (error) {
        if (isHere()) work.failure.value = describeLeadFailure(error);
      }
    });
  }

  async function execute(): Promise<void> {
    const { id = '' } = preview.value ?? {};
    if (!executable.value || work.busy.value || work.blocked.value) return;
    failure.value = '';
    await work.whileSaving(async (isHere) => {
      try {
        const done = await executeLeadBulkPreviewApi(id);
        if (!isHere()) return;
        preview.value = done;
        work.success.value = '批量任务已处理，请查看成功、冲突和不可访问结果。';
        await list.load();
      } catch (error) {
        if (!isHere()) return;
        failure.value = `${describeLeadFailure(error)} 请检查进度；不会自动再次删除。`;
      }
    });
  }

  /** How far the last task is; reading never starts it again. */
  async function read({ opens = false } = {}): Promise<void> {
    const id = lastId.value;
    if (!id || work.saving.value) return;
    await work.whileSaving(async (isHere) => {
      try {
        const found = await getLeadBulkPreviewApi(id);
        if (!isHere() || id !== lastId.value || found.id !== id) return;
        const ranUnseen = preview.value?.id === id && preview.value.state !== found.state;
        if (opens) show(found);
        else preview.value = found;
        if (ranUnseen) await list.load();
      } catch (error) {
        if (isHere()) work.failure.value = describeLeadFailure(error);
      }
    });
  }

  function show(next: LeadBulkPreview) {
    preview.value = next;
    failure.value = '';
    open.value = true;
  }

  /** Without storage only the memory across a reload is lost. */
  function stored<T>(use: (key: string) => T): T | undefined {
    try {
      return work.scope.value ? use(`${work.scope.value}:last-bulk`) : undefined;
    } catch {
      return undefined;
    }
  }
}
