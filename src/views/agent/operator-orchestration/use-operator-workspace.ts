/*
 * Keeps the orchestration state of the page and runs the reads, sweeps and decisions around it;
 * gates receive it as their desk. Reads go through `take`, which puts the answer in place and then
 * lets `settle` explain a decision whose outcome was unknown. Gates run their writes on the shared
 * `deciding` step, so `busy` covers a decision in any of them. Results are told through `notice`
 * and `followUps`, while the three steps share one `failure`.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { getOperatorWorkspaceApi, runOperatorSweepApi } from '@/api/agent/operator-orchestration';
import type {
  OperatorGateApproval,
  OperatorOrchestrationWorkspace,
  OperatorRun,
  OperatorSweep,
} from '@/api/agent/operator-orchestration';
import { answered } from '@/api/failures/answered';
import { safeServerMessage } from '@/api/failures/request-error';
import { askToDrop } from '@/components/desktop/confirm';
import { beforeTabCloses, onReturn, onWindowReturn, useLastingPage } from '@/framework/kept-page';
import { provideUnsavedSections } from '@/components/desktop/unsaved-sections';
import { refusalOr } from '@/records/writes/open-outcome';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import { emptyInputs } from './gate-inputs';
import type { GateInputs } from './gate-inputs';
import { FOLLOW_UP_LINKS } from './operator-texts';
import type { OperatorLink } from './operator-texts';

export type OperatorDesk = ReturnType<typeof useOperatorWorkspace>;

const MOST_LEDGER_ENTRIES = 6;

const describing = (fallback: string) => (error: unknown) => safeServerMessage(error, fallback);

/** What the virtual operator has done and waits for; at most one sweep and one decision run at a time. */
export function useOperatorWorkspace() {
  const failure = ref('');
  const notice = ref('');
  /** Where to see what the last decision did */
  const followUps = shallowRef<readonly OperatorLink[]>([]);
  // Shallow, because a read replaces the whole answer; changing something inside it would not
  // update the page.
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
    // The summary is told first and the queue read after it, so the new gates and ledger entries
    // appear below the message.
    onSaved({ summaryText }) {
      tell(summaryText);
      return read();
    },
    send: (sent) => answered(runOperatorSweepApi(sent), ({ summaryText }) => Boolean(summaryText)),
    step: sweeping,
  });

  /** Decided without an answer; the next look at the queue tells what became of it. */
  let inDoubt: undefined | { approved: boolean; gate: OperatorGateApproval };

  /** By the id of their gate, which may be closed and opened again */
  const inputs = new Map<string, GateInputs>();
  // Gates report their unsent text through `useUnsavedSection`; this tells whether any of them
  // holds some, and the tab then closes only after a question.
  const holdsInput = provideUnsavedSections();
  useLastingPage();
  beforeTabCloses(() => !holdsInput() || askToDrop('放弃门禁审批中尚未提交的填写内容？'));
  // Coming back renews the state quietly, but not during a sweep or decision, which ends with a
  // read of its own when it is saved.
  const comeBack = () => {
    if (!deciding.busy.value && !sweeping.busy.value) void reading.renew(take);
  };
  onReturn(comeBack);
  onWindowReturn(comeBack);
  void read();

  return {
    authorized: computed(() => workspace.value?.operatorAuthorized === true),
    busy: computed(() => sweeping.busy.value || deciding.busy.value),
    deciding,
    failure,
    followUps,
    gates: computed(() => workspace.value?.pendingApprovals ?? []),
    inputsOf,
    lastRun: computed(() => workspace.value?.recentRuns[0]),
    ledger: computed(() => workspace.value?.actionLedger.slice(0, MOST_LEDGER_ENTRIES) ?? []),
    lookAround,
    notice,
    read,
    reading: reading.busy,
    reload,
    sweep,
    sweeping: sweeping.busy,
    tell,
    tellDecided,
    workspace,
  };

  function inputsOf(gate: string): GateInputs {
    // The same reactive object is handed out for the same gate id, so typed text survives closing
    // the gate and reading the queue again.
    const known = inputs.get(gate);
    if (known) return known;
    const made = reactive(emptyInputs());
    inputs.set(gate, made);
    return made;
  }

  // Links default to none, so a new notice also removes those of the decision before it; an empty
  // text clears both.
  function tell(text: string, links: readonly OperatorLink[] = []): void {
    notice.value = text;
    followUps.value = links;
  }

  function tellDecided({ actionType, title }: OperatorGateApproval, approved: boolean): void {
    // The outcome is known now. Left in place, the doubt would make the read that follows tell of
    // it a second time.
    inDoubt = undefined;
    if (approved) tell(`门禁审批已通过并执行：${title}`, FOLLOW_UP_LINKS[actionType]);
    else tell(`已驳回门禁事项：${title}`);
  }

  /** Reads behind a failure that is on show, also to find out what became of a decision. */
  async function lookAround(decision?: typeof inDoubt): Promise<void> {
    // Called without a decision, as after a refusal, this also drops an older doubt.
    inDoubt = decision;
    const told = failure.value;
    await reading.start(take, () => undefined);
    // The earlier message comes back if the read put no other in its place and settled nothing.
    // After a refusal both sides are undefined, so the reason stays on show. After a lost answer,
    // `settle` has cleared the doubt and the old message goes, unless the read failed too.
    if (inDoubt === decision) failure.value ||= told;
  }

  /** A colleague may have decided the other way: the ledger has the last word. */
  function settle({ actionLedger, pendingApprovals }: OperatorOrchestrationWorkspace): void {
    if (!inDoubt) return;
    const { approved, gate } = inDoubt;
    // Cleared before telling, so one decision is explained once, by the first read that succeeds.
    inDoubt = undefined;
    // Still in the queue means that the decision had no effect. This is told as a failure, since
    // the user has to submit again.
    if (pendingApprovals.some(({ id }) => id === gate.id)) {
      failure.value = `已核对：“${gate.title}”仍待审批，没有执行。可再次提交。`;
      return;
    }
    // Ledger entries are matched by the gate's title within their summary, among those decided by
    // a person. Without a match, a plain sentence says that the gate has left the queue.
    const entry = actionLedger.find(
      ({ actionTier, summaryText }) =>
        actionTier === 'TIER_3_HUMAN_GATE' && summaryText.includes(gate.title),
    );
    const links = approved ? FOLLOW_UP_LINKS[gate.actionType] : [];
    tell(`已核对：${entry?.summaryText ?? `“${gate.title}”已办结，不在待审批队列中`}`, links);
  }

  function read(): Promise<boolean> {
    return reading.start(take);
  }

  async function take(isCurrent: () => boolean): Promise<void> {
    const answer = await answered(getOperatorWorkspaceApi(), ({ pendingApprovals }) =>
      Array.isArray(pendingApprovals),
    );
    // A read that was overtaken must neither replace newer state nor settle a doubt with an old
    // queue.
    if (!isCurrent()) return;
    workspace.value = answer;
    settle(answer);
  }

  async function reload(): Promise<void> {
    if (!reading.busy.value && !sweeping.busy.value) await read();
  }

  async function sweep(): Promise<void> {
    // A sweep does not start during a read, and the previous notice goes before the new request.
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
