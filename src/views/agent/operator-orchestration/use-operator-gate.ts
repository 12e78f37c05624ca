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
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { refusalOr } from '@/records/writes/open-outcome';
import { usePendingWrite } from '@/records/writes/use-pending-write';

import { FOLLOW_UP_LINKS } from './operator-texts';
import type { GateInputs as Inputs, OperatorDesk } from './use-operator-workspace';

interface RequiredInput {
  /** Told when it is missing */
  fault: string;
  key: keyof Inputs;
  label: string;
  placeholder?: string;
}

/** What must be filled in before an approval */
const REQUIRED: Readonly<Record<string, RequiredInput>> = {
  CONFIRM_BANK_REMITTANCE: {
    fault: '确认银行对公到账核销前，请核对并填写银行对公到账流水号。',
    key: 'bankSerialNo',
    label: '核实银行对公到账流水号',
    placeholder: '请输入银行实收流水号',
  },
  ISSUE_INVOICE: {
    fault: '核发增值税发票前，请填写税控系统开具的正式发票号码。',
    key: 'invoiceNo',
    label: '正式增值税发票号码',
    placeholder: '请输入税控开具的正式发票号',
  },
  RESOLVE_SERVICE_TICKET: {
    fault: '办结售后工单前，请核对并填写解决摘要。',
    key: 'resolutionSummary',
    label: '售后解决摘要与回访说明（可审阅修改）',
  },
};

/** One matter that waits for a person. A decision without an answer goes out again only as it was. */
export function useOperatorGate(desk: OperatorDesk, approval: () => OperatorGateApproval) {
  const { deciding, read, tell } = desk;
  const inputs = desk.inputsOf(approval().id);
  const fault = ref('');
  /** What runs for this gate, while the others wait */
  const running = ref<'decision' | 'draft'>();
  const required = computed(() => REQUIRED[approval().actionType]);

  const decision = usePendingWrite<OperatorDecision, Pick<OperatorGateApproval, 'title'>>({
    describe: refusalOr('门禁审批执行未完成，请刷新列表核对原记录状态。'),
    onSaved({ title }, { approved }) {
      const links = FOLLOW_UP_LINKS[approval().actionType];
      if (approved) tell(`门禁审批已通过并执行：${title}`, links);
      else tell(`已驳回门禁事项：${title}`);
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
  /** The text that the user saw when asking for a draft */
  let seen = '';

  watch(approval, fillMissing, { immediate: true });
  // Read again and still there: nobody has decided yet, and the inputs may change.
  watch(approval, decision.release);
  useUnsavedSection(() => {
    const found = known();
    return (Object.keys(inputs) as (keyof Inputs)[]).some(
      (key) => inputs[key].trim() !== '' && inputs[key] !== found[key],
    );
  });

  return {
    /** A decision may have taken effect; only the same one can be sent. */
    unconfirmed: computed(() => (decision.unconfirmed.value ? decision.pending.value : undefined)),
    decide,
    draft,
    fault,
    inputs,
    required,
    running,
  };

  /** What the operator has found out by itself */
  function known(): Partial<Inputs> {
    const { actionType, aiDraftText, payload } = approval();
    const serial = payload?.bankSerialNo;
    if (actionType === 'RESOLVE_SERVICE_TICKET') return { resolutionSummary: aiDraftText ?? '' };
    return actionType === 'CONFIRM_BANK_REMITTANCE' && typeof serial === 'string'
      ? { bankSerialNo: serial }
      : {};
  }

  function fillMissing(): void {
    const missing = Object.entries(known()).filter(([key]) => !inputs[key as keyof Inputs].trim());
    Object.assign(inputs, Object.fromEntries(missing));
  }

  async function decide(approved: boolean): Promise<void> {
    if (desk.busy.value) return;
    const { fault: missing = '', key } = required.value ?? {};
    fault.value = approved && key && !inputs[key].trim() ? missing : '';
    if (fault.value) return;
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
    await decision.submit({ approved, ...given() });
    running.value = undefined;
  }

  /** What is filled in; the rest is left out. */
  function given(): Partial<Inputs> {
    const filled = Object.entries(inputs).map(([key, text]) => [key, text.trim()]);
    return Object.fromEntries(filled.filter(([, text]) => text)) as Partial<Inputs>;
  }

  async function draft(): Promise<void> {
    if (desk.busy.value) return;
    tell('');
    seen = inputs.resolutionSummary;
    running.value = 'draft';
    const operatorHint = inputs.decisionNote.trim() || undefined;
    // Nothing depends on a draft that was lost: another hint may follow.
    if (!(await drafting.submit({ operatorHint }))) drafting.release();
    running.value = undefined;
  }

  async function takeDraft({ aiDraftSource, aiDraftText }: OperatorDraft): Promise<void> {
    const untouched = inputs.resolutionSummary === seen;
    if (approval().actionType === 'RESOLVE_SERVICE_TICKET' && aiDraftText && untouched) {
      inputs.resolutionSummary = aiDraftText;
    }
    const { controlledSkillId } = desk.workspace.value ?? {};
    tell(
      aiDraftSource === 'AI_SESSION'
        ? `已调用受控技能（${controlledSkillId ?? 'crm-operator-specialist'}）生成深度研判草稿。`
        : 'AI模型繁忙或配额受限，已保留结构化核实草稿供人工审阅。',
    );
    await read();
  }
}
