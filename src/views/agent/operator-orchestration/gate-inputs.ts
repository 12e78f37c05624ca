import type { OperatorDecision, OperatorGateApproval } from '@/api/agent/operator-orchestration';

/** What a person gives for a gate; nothing of it is filled in beforehand. */
export type GateInputs = Record<
  'bankSerialNo' | 'decisionNote' | 'invoiceNo' | 'resolutionSummary' | 'satisfaction',
  string
>;

export interface AskedInput {
  /** Told when it is missing; without one it may be */
  fault?: string;
  key: Exclude<keyof GateInputs, 'decisionNote'>;
  label: string;
  placeholder?: string;
}

const ASKED: Readonly<Record<string, readonly AskedInput[]>> = {
  CONFIRM_BANK_REMITTANCE: [
    {
      fault: '确认银行对公到账核销前，请核对并填写银行对公到账流水号。',
      key: 'bankSerialNo',
      label: '核实银行对公到账流水号',
      placeholder: '请输入银行实收流水号',
    },
  ],
  ISSUE_INVOICE: [
    {
      fault: '核发增值税发票前，请填写税控系统开具的正式发票号码。',
      key: 'invoiceNo',
      label: '正式增值税发票号码',
      placeholder: '请输入税控开具的正式发票号',
    },
  ],
  RESOLVE_SERVICE_TICKET: [
    {
      fault: '办结售后工单前，请核对并填写解决摘要。',
      key: 'resolutionSummary',
      label: '售后解决摘要与回访说明（可审阅修改）',
      placeholder: '记录与客户沟通的内容和处理结论',
    },
    { key: 'satisfaction', label: '客户满意度' },
  ],
};

export const emptyInputs = (): GateInputs => ({
  bankSerialNo: '',
  decisionNote: '',
  invoiceNo: '',
  resolutionSummary: '',
  satisfaction: '',
});

/** What an approval says of the matter */
export const askedInputs = ({ actionType }: OperatorGateApproval): readonly AskedInput[] =>
  ASKED[actionType] ?? [];

/** What is filled in; the rest is left out. */
export function givenInputs(inputs: GateInputs): Partial<OperatorDecision> {
  const filled = Object.entries(inputs).map(([key, text]) => [key, text.trim()]);
  return Object.fromEntries(filled.filter(([, text]) => text)) as Partial<GateInputs>;
}
