import type { DistributionPlan } from '@/api/agent/new-media/distribution';
import type { FormField } from '@/records/desktop/form-fields';
import { labelOptions } from '@/shared/label-options';

import { RELEASE_LABELS } from '../../rules/media-labels';
import type { FieldFaults } from '../../workbench/field-faults';
import type { ReceiptForm } from './use-plan-receipt';

const COUNTS = {
  attendedDemosDelta: 'attendedDemosCount',
  closedDealsDelta: 'closedDealsCount',
  validVisitsDelta: 'validVisitsCount',
} as const;

/** Counts add to what was counted before; one below zero takes back what was too much. */
export function receiptFields(plan: DistributionPlan | undefined): FormField<ReceiptForm>[] {
  const counted = (stands = 0) => ({
    hint: stands > 0 ? `目前累计 ${stands}，多计了可填负数更正` : undefined,
    // A mistyped correction is refused, not cut down to all that was counted.
    min: stands > 0 ? -Infinity : 0,
    type: 'number' as const,
  });
  return [
    { key: 'releaseStage', label: '真实发布回执状态 *', options: labelOptions(RELEASE_LABELS) },
    { key: 'externalDraftOrPostId', label: '外部草稿或作品 ID', placeholder: '选填：平台作品 ID' },
    {
      key: 'externalPostUrl',
      label: '公开可见作品链接（确认上线后回填）',
      max: 2000,
      placeholder: 'https://...',
      wide: true,
    },
    {
      key: 'validVisitsDelta',
      label: '新增有效落地页访问数',
      ...counted(plan?.validVisitsCount),
    },
    {
      key: 'attendedDemosDelta',
      label: '新增实际到场演示次数',
      ...counted(plan?.attendedDemosCount),
    },
    { key: 'closedDealsDelta', label: '新增演示后成交单数', ...counted(plan?.closedDealsCount) },
    {
      key: 'manualReviewMinutes',
      label: '本轮人工审核耗时（分钟）',
      max: 240,
      min: 0,
      type: 'number',
    },
  ];
}

/** Corrections that take back more than was counted */
export function excessFaults(plan: DistributionPlan, receipt: ReceiptForm): FieldFaults {
  const counts = Object.entries(COUNTS) as [keyof typeof COUNTS, keyof DistributionPlan][];
  return Object.fromEntries(
    counts
      .map(([key, count]) => ({ key, stands: Number(plan[count] ?? 0) }))
      .filter(({ key, stands }) => stands + receipt[key] < 0)
      .map(({ key, stands }) => [key, `目前累计 ${stands}，最多减少 ${stands}。`]),
  );
}
