import type {
  ApprovalInstance,
  OfficeRequestCreate,
  WorkflowDefinitionOption,
} from '@/api/workflow/approvals';

export interface OfficeRequestForm {
  businessId: string;
  definitionCode: string;
  summary: string;
  title: string;
}

export const OFFICE_REQUEST_LIMITS = { businessId: 100, summary: 1000, title: 200 } as const;

/** What is wrong with each field, as far as anything is. */
export function officeRequestFaults(
  form: OfficeRequestForm,
  options: readonly Pick<WorkflowDefinitionOption, 'definitionCode'>[],
): Partial<Record<keyof OfficeRequestForm, string>> {
  const { businessId, summary, title } = OFFICE_REQUEST_LIMITS;
  const faults: [keyof OfficeRequestForm, boolean, string][] = [
    [
      'definitionCode',
      !options.some(({ definitionCode }) => definitionCode === form.definitionCode),
      '请选择审批流程。',
    ],
    ['title', form.title.trim() === '', '请填写申请标题。'],
    ['title', form.title.trim().length > title, `申请标题最多 ${title} 字。`],
    ['businessId', form.businessId.trim().length > businessId, `业务编号最多 ${businessId} 字。`],
    ['summary', form.summary.trim().length > summary, `申请摘要最多 ${summary} 字。`],
  ];
  return Object.fromEntries(
    faults.filter(([, wrong]) => wrong).map(([field, , message]) => [field, message]),
  );
}

/** Without a key yet; optional fields that are empty are left out. */
export function officeRequestBody(
  form: OfficeRequestForm,
): Omit<OfficeRequestCreate, 'idempotencyKey'> {
  const [businessId, summary] = [form.businessId.trim(), form.summary.trim()];
  return {
    businessType: 'OFFICE_REQUEST',
    definitionCode: form.definitionCode,
    title: form.title.trim(),
    ...(summary && { summary }),
    ...(businessId && { businessId }),
  };
}

/** A request that was sent, and when */
export interface SentRequest {
  at: number;
  title: string;
}

/** Clocks of devices and services differ by a little. */
const CLOCK_SLACK = 60_000;

/** Whether a request that had no answer has become an application of the user. */
export function wasSubmitted(
  { at, title }: SentRequest,
  known: readonly ApprovalInstance[],
  selfId: string,
): boolean {
  return known.some(
    (instance) =>
      instance.applicantUserId === selfId &&
      instance.title === title &&
      Date.parse(instance.submittedAt) >= at - CLOCK_SLACK,
  );
}
