import { computed, ref, shallowRef } from 'vue';

import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import {
  createBatchPublishHandoffApi,
  createPublishHandoffApi,
  downloadBrowserExtensionApi,
} from '@/api/agent/new-media/publish-handoff';
import type { PlanHandoff, PublishHandoffTicket } from '@/api/agent/new-media/publish-handoff';
import { safeServerMessage } from '@/api/failures/request-error';
import { progressDuring } from '@/framework/progress-bar';
import { readPublicEntryOrigin } from '@/framework/runtime-config';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchStep } from '../../workbench/use-workbench-action';
import { waitingPlans } from '../plans/plan-rules';

export type PublishHandoff = ReturnType<typeof usePublishHandoff>;

/** As many as go out at once */
const BATCH = 6;
const EXTENSION_FILE = 'corvane-crm-newmedia-sync-extension-1.3.72.zip';

/** Ordinary accounts have no interface: a person publishes, and gets everything at hand for it. */
export function usePublishHandoff(
  workbench: Workbench,
  /** Leads a phone to its page at once; false where its browser opened none. */
  enter: (ticket: PublishHandoffTicket) => boolean = () => false,
) {
  const { extension, pageErrorText, showPageError, tell, workspace } = workbench;
  const open = ref(false);
  const phoneFirst = ref(false);
  const tickets = shallowRef<readonly PublishHandoffTicket[]>([]);
  const waiting = computed(() => waitingPlans(workspace.value));

  const step = useWorkbenchStep(workbench);
  const requestOne = useTickets(
    async ({ planId, ...handoff }: PlanHandoff & { planId: string }) => [
      await createPublishHandoffApi(planId, handoff),
    ],
    '生成免解压发布票据失败（请确认该短视频已渲染成片并通过审核）',
  );
  const requestSeveral = useTickets(
    createBatchPublishHandoffApi,
    '批量生成同步票据失败（请确认关联短视频已完成成片渲染）',
  );
  const downloading = useStep({
    describe: (error) => safeServerMessage(error, '下载浏览器同步扩展失败'),
    failure: pageErrorText,
  });
  workbench.join({
    leave() {
      open.value = false;
      downloading.stop();
    },
    open: () => open.value,
  });

  return {
    downloadExtension,
    downloading: downloading.busy,
    handOff: ({ id: planId }: DistributionPlan, onPhone: boolean) =>
      requestOne({ handoffChannel: onPhone ? 'MOBILE_QR_H5' : 'DUAL_CHANNEL', planId }),
    handOffAll,
    open,
    phoneFirst,
    preparing: step.busy,
    tickets,
    waiting,
  };

  async function handOffAll(): Promise<void> {
    const planIds = waiting.value.slice(0, BATCH).map(({ id }) => id);
    if (planIds.length === 0) return showPageError('当前暂无待发布的排期计划');
    await requestSeveral({ handoffChannel: 'DUAL_CHANNEL', planIds });
  }

  function useTickets<C extends PlanHandoff>(
    send: (handoff: C) => Promise<PublishHandoffTicket[]>,
    fallback: string,
  ) {
    const request = usePendingWrite<C, PublishHandoffTicket[]>({
      describe: (error) => safeServerMessage(error, fallback),
      onSaved: show,
      send,
      step,
    });
    return async (wanted: Omit<C, 'publicEntryOrigin' | 'requestId'>): Promise<void> => {
      if (step.busy.value) return;
      tell('');
      const isCurrent = step.visit();
      const publicEntryOrigin = readPublicEntryOrigin();
      const handoff = { ...wanted, publicEntryOrigin } as unknown as Omit<C, 'requestId'>;
      await progressDuring(request.submit(handoff));
      // Nothing is changed by it: a lost answer only asks for other tickets.
      request.discard();
      if (isCurrent() && step.failure.value) showPageError(step.failure.value);
    };
  }

  function show(made: readonly PublishHandoffTicket[], { handoffChannel }: PlanHandoff): void {
    tickets.value = made;
    phoneFirst.value = handoffChannel === 'MOBILE_QR_H5';
    extension.reset();
    if (phoneFirst.value && made[0] && enter(made[0])) return;
    if (!phoneFirst.value && extension.present.value) {
      const [only] = made.length === 1 ? made : [];
      const text = only
        ? `已向浏览器一键同步扩展派发【${only.platformName} · ${only.accountName}】成片与文案，正在自动新开创作者后台装填！`
        : '';
      tell(text);
      extension.dispatch(made, text);
    }
    open.value = true;
  }

  async function downloadExtension(): Promise<void> {
    if (downloading.busy.value) return;
    await downloading.run(async (isCurrent) => {
      const bytes = await progressDuring(downloadBrowserExtensionApi());
      if (!isCurrent()) return;
      saveDownloadedFile(new Blob([bytes], { type: 'application/zip' }), EXTENSION_FILE);
      tell(
        '已下载「CorvaneCRM 一键同步发布扩展（MV3标准浏览器插件，无任何.bat脚本）」：解压到固定目录后在 edge://extensions 开启一次，后续永久一键自动传视频填文案！',
      );
    });
  }
}
