import type { MobileFieldItem } from '@/components/mobile/detail';
import type { ListCondition } from '@/records/mobile/list';
import type { RecordCard, RecordMenuAction } from '@/records/mobile/list/record-card';

interface FactGroup {
  fields: MobileFieldItem[];
  /** The first group has none: it stands with the name. */
  title?: string;
}

/** Codes of the conditions; the lists are at hand as a whole, and only cut. */
export type Conditions = Record<string, string> & { dataScope?: never };

/** One of the lists of the workbench, as a phone shows it */
export interface MediaKind<R extends { id: string }> {
  act: (action: string, record: R) => unknown;
  /** The first stands on the card, the others behind "…". */
  actions: (record: R) => readonly RecordMenuAction[];
  card: (record: R) => RecordCard;
  conditions?: readonly ListCondition<Conditions>[];
  emptyText: string;
  /** All that is known of it */
  facts: (record: R) => FactGroup[];
  /** Those that fit conditions and words */
  find?: (wanted: { filters: Conditions; keyword: string }) => readonly R[];
  /** Whether conditions hold some back; the workbench may take them back itself. */
  narrowed?: () => boolean;
  noun: string;
  records: () => readonly R[];
  searchPlaceholder?: string;
  /** What somebody has to look after */
  warnings?: (record: R) => readonly string[];
}

export const DANGER = { danger: true, group: 'danger' } as const;
