import type { GovernanceRecord } from '../../../src/api/configuration/governance';
import { INITIAL_RETENTION } from '../../../src/shared/retention-policy';

/** The retention rules of every tenant; whoever deletes or keeps something asks here. */
export function governanceBook() {
  const records = new Map<string, GovernanceRecord>();

  const of = (tenantId: string): GovernanceRecord =>
    records.get(tenantId) ?? {
      policy: { ...INITIAL_RETENTION },
      publishedAt: '',
      tenantId,
      version: 1,
    };

  return { of, publish: (record: GovernanceRecord) => records.set(record.tenantId, record) };
}
