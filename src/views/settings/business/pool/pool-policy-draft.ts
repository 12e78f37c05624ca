/*
 * Converts a pool policy to an editable draft and back, and names the outcomes of a preview.
 * Periods are text in the draft and numbers in the policy; the reason exists in the draft alone.
 */
import type { PoolPreviewOutcome } from '@/api/configuration/pool-policy';
import type { PoolExemption, PoolPolicy } from '@/shared/pool-policy';

export const POOL_PREVIEW_OUTCOME_LABELS: Readonly<Record<PoolPreviewOutcome, string>> = {
  BLOCKED: '交易保护',
  CURRENT: '正常维护期',
  DISABLED: '已关闭',
  ELIGIBLE: '达到回收阈值',
  EXCLUDED: '不参加回收',
  EXEMPT: '有效豁免',
  PROTECTED: '归属保护期',
  WARNING: '即将到期',
};

/** The policy as typed; the periods become numbers when it is checked. */
interface PoolPolicyDraft extends Pick<PoolPolicy, 'enabled' | 'protectApprovedContracts'> {
  exemptions: PoolExemption[];
  inactiveDays: string;
  ownershipProtectionDays: string;
  reason: string;
  warningDays: string;
}

/**
 * Everything starts blank or off except the protection of approved contracts.
 */
export const emptyDraft = (): PoolPolicyDraft => ({
  enabled: false,
  exemptions: [],
  inactiveDays: '',
  ownershipProtectionDays: '',
  protectApprovedContracts: true,
  reason: '',
  warningDays: '',
});

/**
 * The spread comes first so that the texts below replace its numbers. Exemptions are copied one by
 * one, so editing the draft leaves the policy's own objects alone.
 */
export const draftOf = (policy: PoolPolicy): PoolPolicyDraft => ({
  ...policy,
  exemptions: policy.exemptions.map(({ customerId, reason, until }) => ({
    customerId,
    reason,
    until,
  })),
  inactiveDays: String(policy.inactiveDays),
  ownershipProtectionDays: String(policy.ownershipProtectionDays),
  reason: '',
  warningDays: String(policy.warningDays),
});

/**
 * The second argument can stand in for the draft's exemptions. A period typed as 30 gives the
 * number 30, while an empty one gives 0, not an error.
 */
export const policyOf = (
  draft: PoolPolicyDraft,
  exemptions: readonly PoolExemption[] = draft.exemptions,
): PoolPolicy => ({
  enabled: draft.enabled,
  exemptions: exemptions.map(({ customerId, reason, until }) => ({ customerId, reason, until })),
  inactiveDays: Number(draft.inactiveDays),
  ownershipProtectionDays: Number(draft.ownershipProtectionDays),
  protectApprovedContracts: draft.protectApprovedContracts,
  warningDays: Number(draft.warningDays),
});
