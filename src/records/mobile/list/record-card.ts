import type { CardField, CardTag } from '@/components/mobile/card';
import type { ActionSheetItem } from '@/components/mobile/sheet';
import type { CrmEnumEntry } from '@/shared/crm-enum';

/** One record in a phone list. */
export interface RecordCard {
  /** What tells it from others, below the name */
  caption?: string;
  /** Lit stage cells of an opportunity */
  cells?: number;
  fields: CardField[];
  /** Beside the buttons */
  note?: string;
  status?: CrmEnumEntry;
  /** Names are long: the status stands beside the caption. */
  statusBelow?: boolean;
  tags: CardTag[];
  title: string;
}

/** An entry of a record's "more" sheet; without a group it belongs to the main one. */
export interface RecordMenuAction extends ActionSheetItem {
  group?: 'danger' | 'history' | 'outside' | 'related';
}
