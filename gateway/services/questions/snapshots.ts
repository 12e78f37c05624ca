import type { BiMetricReport } from '../../../src/api/bi/bi-analytics';
import { notFound } from '../../core/error';
import type { GatewayUser } from '../../core/types';

const mostKept = 100;

/** The figures of each answer as they were, under the id by which they can be explained. */
export function snapshotBook() {
  /** By user id, newest last */
  const kept = new Map<string, Map<string, readonly BiMetricReport[]>>();

  return {
    find(id: string, user: GatewayUser): readonly BiMetricReport[] {
      const found = kept.get(user.id)?.get(id);
      if (!found) throw notFound('这次提问的指标已不再保留，请重新提问。');
      return found;
    },
    keep(user: GatewayUser, reports: readonly BiMetricReport[]): string {
      const own = kept.get(user.id) ?? new Map<string, readonly BiMetricReport[]>();
      kept.set(user.id, own);
      const id = crypto.randomUUID();
      own.set(id, reports);
      const [oldest] = own.keys();
      if (oldest && own.size > mostKept) own.delete(oldest);
      return id;
    },
  };
}
