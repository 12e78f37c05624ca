/*
 * Supplies the field rules, the command and the checking texts for a form that assigns or
 * transfers a customer or shares it. submit freezes what the form holds into sent and picks the
 * request by mode. verify later reads the server and compares it with sent, not with the form,
 * which may have changed since. What it finds sets gone and over, and over decides whether an
 * amended form may send again. This state belongs to one call of memberChange.
 */
import { RecordClosed } from '@/api/failures/write-outcome';
import type { ShareAccess } from '@/api/sales/customer-access';
import {
  changeCustomerOwnerApi,
  grantCustomerShareApi,
  listCustomerSharesApi,
} from '@/api/sales/customer-operations';
import { getCustomerRecordApi } from '@/api/sales/customer-records';
import { fieldRule, type FormVerifyResult, type FormVerifyCopy } from '@/components/mobile/form';

import { hasShareOf } from './collaboration-rules';
import { readCustomerRecordOrNull } from './pool-rules';

export type MemberPickMode = 'assign' | 'share' | 'transfer';

interface MemberPickModel {
  access: ShareAccess;
  reason: string;
  target: string;
}

/**
 * A new object for each form, starting with the narrower access.
 */
export const newMemberPick = (): MemberPickModel => ({ access: 'READ', reason: '', target: '' });

/**
 * The candidates come as a function, so the target is checked against the list as it is at that
 * moment. A member who has dropped out of it fails the rule.
 */
export function memberPickRules(
  model: MemberPickModel,
  mode: MemberPickMode,
  candidates: () => readonly { value: string }[],
) {
  return {
    reason: fieldRule(() => ownerChangeReasonFault(mode, model.reason), mode === 'transfer'),
    target: fieldRule(() => {
      const known = candidates().some(({ value }) => value === model.target);
      return known ? '' : '请选择一位成员。';
    }, true),
  };
}

/**
 * Counts without outer blanks. A transfer needs 2 to 500, an assignment accepts 0 to 500, and a
 * share has no rule for the reason.
 */
function ownerChangeReasonFault(mode: MemberPickMode, reason: string): string {
  const { length } = reason.trim();
  if (mode === 'transfer' && length < 2) return '变更原因至少填写两个字。';
  return mode !== 'share' && length > 500 ? '变更原因最多500字。' : '';
}

/** Gives a customer to a colleague, or a share in it, and finds out whether that arrived. */
export function memberChange(customerId: string, mode: MemberPickMode, model: MemberPickModel) {
  // The values last sent, as a copy, so that later typing does not alter what verify looks for.
  let sent = { ...model };
  let gone = false;
  /** An earlier try did all there is to do: what was typed since can no longer go along. */
  let over = false;
  const read = () => getCustomerRecordApi(customerId);

  return {
    // Another member is another command.
    amend: {
      // A getter, because over can change after this object was handed out.
      get fields() {
        return over ? [] : ['access', 'reason', 'target'];
      },
      submit: (attempt: { requestId: string }) => (over ? Promise.resolve() : submit(attempt)),
    },
    /** The user can no longer read the customer. */
    gone: () => gone,
    async onConflict() {
      const record = await readCustomerRecordOrNull(read, customerId);
      // Sharing depends on the right manage, the other modes on the right of their own name. An
      // unreadable customer or a missing right closes the record; otherwise the conflict passes
      // without an error.
      if (!record?.actions[mode === 'share' ? 'manage' : mode]) throw new RecordClosed();
    },
    submit,
    /** Who has it now */
    target: () => sent.target,
    async verify(): Promise<FormVerifyResult> {
      const { access, target } = sent;
      if (mode === 'share') {
        const shares = await listCustomerSharesApi(customerId);
        return hasShareOf(shares, target, access) ? 'saved' : 'not-saved';
      }
      const record = await readCustomerRecordOrNull(read, customerId);
      gone = record === null;
      // An unreadable customer counts as saved, since handing it over can cost the user the right
      // to read it.
      const saved = gone || record?.customer.ownerUserId === target;
      // If u2 was sent and now owns the customer while the form says u3, saved is true but over
      // stays false, so u3 can still be sent. With u2 still chosen, or the customer gone, nothing
      // is left to do.
      over = saved && (gone || model.target === target);
      return saved ? 'saved' : 'not-saved';
    },
  };

  function submit({ requestId }: { requestId: string }): Promise<unknown> {
    sent = { ...model, reason: model.reason.trim() };
    const { access, reason, target } = sent;
    if (mode === 'share') {
      // The reason is not part of a share request.
      return grantCustomerShareApi(customerId, { access, requestId, userId: target });
    }
    const change = { ownerUserId: target, reason, requestId };
    return changeCustomerOwnerApi(customerId, mode, change);
  }
}

export function memberChangeVerifyCopy(mode: MemberPickMode): FormVerifyCopy {
  const [saved, notSaved] =
    mode === 'share' ? ['共享已保存', '共享没有保存'] : ['负责人已变更', '负责人没有变更'];
  return {
    notSaved: `已核对：${notSaved}。已填写的内容仍在，确认后可以重新提交。`,
    saved: `已核对：${saved}。无需重新提交。`,
    verifying: '正在读取这位客户的最新协作资料。',
  };
}
