import type { SurfaceSaveResult } from '@/records/page-bridge';

/** Tells the assistant which customer was saved and where it opens. */
export function customerSaved(recordId: string, summary: string): SurfaceSaveResult {
  return {
    domain: 'sales',
    entityType: 'customer',
    ok: true,
    recordId,
    summary,
    targetRoute: `/sales/customers?entityId=${encodeURIComponent(recordId)}`,
    withdrawable: false,
  };
}
