import { computed, ref, watch } from 'vue';

import { decideOperatorGateApi, draftOperatorGateApi } from '@/api/agent/operator-orchestration';
import type {
  OperatorDecision,
  OperatorDraft,
  OperatorDraftRequest,
  OperatorGateApproval,
} from '@/api/agent/operator-orchestration';
import { answered } from '@/api/failures/answered';
import { safeServerMessage } from '@/api/failures/request-error';
import { ask } from '@/components/desktop/confirm';
import { leadToFault } from '@/components/desktop/drawer/first-field';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { refusalOr } from '@/records/writes/open-outcome';
import { usePendingWrite } from '@/records/writes/use-pending-write';

import { askedInputs, givenInputs } from './gate-inputs';
import type { OperatorDesk } from './use-operator-workspace';

/** One matter that waits for a person. A decision without an answer goes out again only as it was. */
export function useOperatorGate(desk: OperatorDesk, approval: () => OperatorGateApproval) {
  const { deciding, read, tell, tellDecided } = desk;
  const inputs = desk.inputsOf(approval().id);
  /** What runs for this gate, while the others wait */
  const running = ref<'decision' | 'draft'>();
  const asked = computed(() => askedInputs(approval()));
  /** Somebody has tried to approve: what is missing is marked until it is there. */
  const tried = ref(false);
  const faults = computed(() => {
    const missing = asked.value.filter(({ fault, key }) => fault && !inputs[key].trim());
    return Object.fromEntries(tried.value ? missing.map(({ fault, key }) => [key, fault]) : []);
  });

  let form: HTMLElement | null = null;

  const decision = usePendingWrite<OperatorDecision, Pick<OperatorGateApproval, 'title'>>({
    describe: refusalOr(
      `“${approval().title}”的审批结果未确认。请刷新编排态势核对；再次提交的是同一次审批，不会重复执行。`,
      '门禁审批执行未完成，请刷新列表核对原记录状态。',
    ),
    // Somebody may have decided it meanwhile.
    onRefused: () => desk.lookAround(),
    onSaved(_answer, { approved }) {
      tellDecided(approval(), approved);
      return read();
    },
    send: (sent) =>
      answered(decideOperatorGateApi(approval().id, sent), ({ title }) => Boolean(title)),
    step: deciding,
  });
  const drafting = usePendingWrite<OperatorDraftRequest, OperatorDraft>({
    describe: (error) => safeServerMessage(error, '生成AI研判草稿未完成，请稍后重试。'),
    onSaved: takeDraft,
    send: (sent) => draftOperatorGateApi(approval().id, sent),
    step: deciding,
  });

  // Read again and still there: nobody has decided yet, and the inputs may change.
  watch(approval, decision.release);
  useUnsavedSection(() => Object.values(inputs).some((text) => text.trim() !== ''));

  return {
    asked,
    decide,
    draft,
    faults,
    /** Takes the element with its fields. */
    hold: (element: unknown) => {
      form = element instanceof HTMLElement ? element : null;
    },
    inputs,
    running,
    /** A decision may have taken effect; only the same one can be sent. */
    unconfirmed: computed(() => (decision.unconfirmed.value ? decision.pending.value : undefined)),
  };

  async function decide(approved: boolean): Promise<void> {
    if (desk.busy.value) return;
    tried.value = approved;
    if (Object.keys(faults.value).length > 0) return leadToFault(form);
    // The queue may be read anew behind the question.
    const { factVersion } = approval();
    const agreed = approved
      ? await ask('确认已人工核实上述业务事实并执行该门禁操作？', undefined, {
          autoFocusButton: 'cancel',
        })
      : await ask('确认驳回该待批事项？驳回不会修改原订单或客户状态。', undefined, {
          danger: true,
        });
    if (!agreed || desk.busy.value) return;
    tell('');
    running.value = 'decision';
    await decision.submit({ approved, factVersion, ...givenInputs(inputs) });
    // Only the answer may have been lost: the queue tells.
    if (decision.unconfirmed.value) await desk.lookAround({ approved, gate: approval() });
    running.value = undefined;
  }

  async function draft(): Promise<void> {
    if (desk.busy.value) return;
    tell('');
    running.value = 'draft';
    const operatorHint = inputs.decisionNote.trim() || undefined;
    // Nothing depends on a draft that was lost: another hint may follow.
    if (!(await drafting.submit({ operatorHint }))) drafting.release();
    running.value = undefined;
  }

  async function takeDraft({ aiDraftSource }: OperatorDraft): Promise<void> {
    const { controlledSkillId } = desk.workspace.value ?? {};
    tell(
      aiDraftSource === 'AI_SESSION'
        ? `已调用受控技能（${controlledSkillId ?? 'crm-operator-specialist'}）生成深度研判草稿。`
        : 'AI模型繁忙或配额受限，已保留结构化核实草稿供人工审阅。',
    );
    await read();
  }
}
