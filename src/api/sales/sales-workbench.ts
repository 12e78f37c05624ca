import type { DataScope } from '@/framework/types';
import type { ReminderItemType, ReminderSeverity } from '@/shared/reminder-items';

import { mergeRequestConfig, requestClient } from '../request';
import type { CrmRequestConfig } from '../request';

/** A business reminder beside the to-dos: a visit, a payment plan and the like. */
export interface WorkbenchItem {
  dueAt: string;
  entityId: string;
  entityType: string;
  key: string;
  ownerUserId?: null | string;
  /** Name of the record. */
  reference: string;
  severity: ReminderSeverity;
  type: ReminderItemType;
}

export interface SalesWorkbenchSnapshot {
  counts: Partial<Record<ReminderItemType, number>>;
  generatedAt: string;
  horizonEnd: string;
  items: WorkbenchItem[];
  scope: DataScope;
  /** There were more; these are the most urgent ones. */
  truncated: boolean;
}

const limit = 500;

export function getSalesWorkbenchApi(
  horizonDays = 7,
  config?: CrmRequestConfig,
  dataScope?: string,
): Promise<SalesWorkbenchSnapshot> {
  const params = { horizonDays, limit, ...(dataScope && { dataScope }) };
  return requestClient.get('/v1/sales-workbench', mergeRequestConfig({ params }, config));
}
