/*
 * Checks the creation form, builds the request from it and interprets a failed create. The form is
 * validated against the loaded owner directory before createRequest trims it for sending. If
 * sending fails, createFailure tells the caller whether the outcome is settled or has to be
 * checked, which decides if the original request stays relevant.
 */
import type { EffectiveConfiguration } from '@/api/configuration/tenant-configuration';
import {
  composeFailureText,
  salesFailureReason,
  withDiagnosticId,
} from '@/api/failures/failure-text';
import { classifyRecordFailure, describeRecordWriteFailure } from '@/api/failures/record-failure';
import type { CustomerCreateRequest } from '@/api/sales/customer-records';
import { validateCustomerName } from '@/api/sales/customer-rules';

export interface CustomerCreateForm {
  customerNumber: string;
  name: string;
  ownerUserId: string;
  reason: string;
}

export const emptyCreateForm = (): CustomerCreateForm => ({
  customerNumber: '',
  name: '',
  ownerUserId: '',
  reason: '',
});

export const CUSTOMER_NUMBER_HINTS = {
  disabled: '客户编号规则未启用，可手工填写；请联系租户管理员核对客户编号规则。',
  failed: '客户编号预填未完成，可手工填写；保存时会核对当前编号规则。',
  loading: '客户编号生成中…',
  reserved: '客户编号已生成，可在保存前修改。取消建档可能留下流水空号。',
};

export const DIRECTORY_MISSING_TEXT = '负责人目录未加载，请关闭后重新打开，不能使用过期人员资料。';
const REASON_TEXT = '请填写建档依据，最多500字。';
const OWNER_TEXT = '请选择有权目录中的负责人。';
const REJECTED_TEXT = '建档资料校验未通过，请核对客户编号、名称、负责人和建档依据。';

/** What is wrong with the form, by field, in the order in which it is told. */
export function createFormErrors(
  { name, ownerUserId, reason }: CustomerCreateForm,
  owners: readonly { userId: string }[],
): Partial<Record<'name' | 'ownerUserId' | 'reason', string>> {
  const nameError = validateCustomerName(name);
  // Counted after trimming, so 500 characters pass, 501 fail and a reason of spaces counts as
  // empty.
  const { length } = reason.trim();
  // Key order matters, because callers join the values into one message. With an empty owner list
  // the owner error appears whatever id the form holds.
  return {
    ...(nameError && { name: nameError }),
    ...((length === 0 || length > 500) && { reason: REASON_TEXT }),
    ...(!owners.some(({ userId }) => userId === ownerUserId) && { ownerUserId: OWNER_TEXT }),
  };
}

/** The customer as it is sent, less its request id. */
export function createRequest(
  form: CustomerCreateForm,
  reservationId?: string,
): Omit<CustomerCreateRequest, 'requestId'> {
  // A blank number is omitted from the request, independently of the reservation id.
  const customerNumber = form.customerNumber.trim();
  return {
    ...(customerNumber && { customerNumber }),
    ...(reservationId && { numberReservationId: reservationId }),
    name: form.name.trim(),
    ownerUserId: form.ownerUserId,
    reason: form.reason.trim(),
  };
}

/** Whether the failed create may have taken effect after all, and what the user is told. */
export function createFailure(error: unknown, verifying: boolean) {
  const { reason, status, traceId } = salesFailureReason(error);
  // These answers settle the matter even while verifying: the data was refused or the number is
  // taken, so there is no open outcome to check.
  if (status === 400 || (status === 409 && reason.startsWith('客户编号已使用'))) {
    return { message: withDiagnosticId(reason || REJECTED_TEXT, traceId), open: false };
  }
  const failure = classifyRecordFailure(error);
  // A clear refusal of the first attempt ends it. The same refusal during verification concerns
  // the check and says nothing about the original request, so it falls through to the open
  // outcome.
  if (!verifying && !failure.unknown) {
    return { message: describeRecordWriteFailure(error), open: false };
  }
  // Cuts the closing clause about resending, because the text built below ends with that statement
  // and would repeat it.
  const settled = failure.message.replace(/，系统不会自动重发。$/, '。');
  // A refusal names its reason already.
  const explained = failure.unknown ? composeFailureText(settled, { reason }, '') : settled;
  const text = `${explained}可使用“核对建档结果”检查原请求，系统不会自动重发。`;
  return { message: withDiagnosticId(text, traceId), open: true };
}

/** The custom fields that the reader will find on a new customer. */
export function visibleFieldLabels({ effective, viewerTeams }: EffectiveConfiguration): string[] {
  // A field without a team is shown to everybody; one with a team needs the viewer to belong to
  // it.
  return effective.fields
    .filter(
      ({ active, readMode, teamKey }) =>
        active && readMode !== 'HIDDEN' && (!teamKey || viewerTeams.includes(teamKey)),
    )
    .map(({ label }) => label);
}
