import type { LinkedProjectSource } from '../../../src/api/projects/sales-origin';
import type { GatewayUser } from '../../core/types';

/** The next steps that an analysis of a sales record came to */
interface OriginAnalysis {
  /** What the project is for */
  goal: string;
  id: string;
  steps: readonly { goal: string; title: string }[];
}

/** Where a user's newest analysis of a record is found; whoever keeps analyses adds its own look. */
export function originAnalyses() {
  return [] as ((source: LinkedProjectSource, user: GatewayUser) => OriginAnalysis | undefined)[];
}
