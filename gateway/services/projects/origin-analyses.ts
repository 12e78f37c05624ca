import type { LinkedProjectSource } from '../../../src/api/projects/sales-origin';

/** The next steps that an analysis of a sales record came to */
export interface OriginAnalysis {
  /** What the project is for */
  goal: string;
  id: string;
  steps: readonly { goal: string; title: string }[];
}

/** Where the newest analysis of a record is found; whoever keeps analyses adds its own look. */
export function originAnalyses() {
  return [] as ((source: LinkedProjectSource) => OriginAnalysis | undefined)[];
}
