import { computed, reactive, ref, shallowRef } from 'vue';

import { getOperatorWorkspaceApi, runOperatorSweepApi } from '@/api/agent/operator-orchestration';
import type {
  OperatorOrchestrationWorkspace,
  OperatorRun,
  OperatorSweep,
} from '@/api/agent/operator-orchestration';
import { answered } from '@/api/failures/answered';
import { safeServerMessage } from '@/api/failures/request-error';
import { askToDrop } from '@/components/desktop/confirm';
import { beforeTabCloses, onReturn, useLastingPage } from '@/framework/kept-page';
import { provideUnsavedSections } from '@/components/desktop/unsaved-sections';
import { refusalOr } from '@/records/writes/open-outcome';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import type { OperatorLink } from './operator-texts';

export type GateInputs = Record<
  'bankSerialNo' | 'decisionNote' | 'invoiceNo' | 'resolutionSummary',
  string
>;

export type OperatorDesk = ReturnType<typeof useOperatorWorkspace>;

const describing = (fallback: string) => (error: unknown) => safeServerMessage(error, fallback);

/** What the virtual operator has done and waits for; at most one sweep and one decision run at a time. */
export function useOperatorWorkspace() {
  const failure = ref('');
  const notice = ref('');
  /** Where to see what the last decision did */
  const followUps = shallowRef<readonly OperatorLink[]>([]);
  const workspace = shallowRef<OperatorOrchestrationWorkspace>();

  const reading = useStep({
    describe: describing('虚拟运营专员闭环编排状态暂时无法读取，请稍后重试。'),
    failure,
  });
  const sweeping = useStep({
    describe: refusalOr(
      '巡检结果未确认。再次执行会核对同一次巡检，不会重复。',
      '执行虚拟运营专员闭环巡检未完成，请核对运营权限与服务状态。',
    ),
    failure,
  });
  /** Shared by all gates */
  const deciding = useStep({ describe: describing(''), failure });

  const sweepWrite = usePendingWrite<OperatorSweep, Pick<OperatorRun, 'summaryText'>>({
    onSaved({ summaryText }) {
      tell(summaryText);
      return read();
    },
    send: (sent) => answered(runOperatorSweepApi(sent), ({ summaryText }) => Boolean(summaryText)),
    step: sweeping,
  });

  /** By the id of their gate, which may be closed and opened again */
  const inputs = new Map<string, GateInputs>();
  const holdsInput = provideUnsavedSections();
  useLastingPage();
  beforeTabCloses(() => !holdsInput() || askToDrop('放弃门禁审批中尚未提交的填写内容？'));
  onReturn(() => {
    if (!deciding.busy.value && !sweeping.busy.value) void reading.renew(take);
  });
  void read();

  return {
    authorized: computed(() => workspace.value?.operatorAuthorized === true),
    busy: computed(() => sweeping.busy.value || deciding.busy.value),
    deciding,
    failure,
    followUps,
    inputsOf,
    notice,
    read,
    reading: reading.busy,
    reload,
    sweep,
    sweeping: sweeping.busy,
    tell,
    workspace,
  };

  function inputsOf(gate: string): GateInputs {
    const known = inputs.get(gate);
    if (known) return known;
    const empty = { bankSerialNo: '', decisionNote: '', invoiceNo: '', resolutionSummary: '' };
    const made = reactive(empty);
    inputs.set(gate, made);
    return made;
  }

  function tell(text: string, links: readonly OperatorLink[] = []): void {
    notice.value = text;
    followUps.value = links;
  }

  function read(): Promise<boolean> {
    return reading.start(take);
  }

  async function take(isCurrent: () => boolean): Promise<void> {
    const answer = await answered(getOperatorWorkspaceApi(), ({ pendingApprovals }) =>
      Array.isArray(pendingApprovals),
    );
    if (isCurrent()) workspace.value = answer;
  }

  async function reload(): Promise<void> {
    if (!reading.busy.value && !sweeping.busy.value) await read();
  }

  async function sweep(): Promise<void> {
    if (reading.busy.value) return;
    tell('');
    await sweepWrite.submit({
      autoOnboardPaidOrders: true,
      autoRoutePendingIntakes: true,
      autoSyncSupportTickets: true,
      generateAiTriageDrafts: false,
    });
  }
}
