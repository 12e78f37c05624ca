import type { CardField, CardTag } from '@/components/mobile/card';
import type { ActionSheetItem } from '@/components/mobile/sheet';
import type { CrmEnumEntry } from '@/shared/crm-enum';

/** One record in a phone list. */
export interface RecordCard {
  /** Lit stage cells of an opportunity */
  cells?: number;
  fields: CardField[];
  status?: CrmEnumEntry;
  tags: CardTag[];
  title: string;
}

/** An entry of a record's "more" sheet; without a group it belongs to the main one. */
export interface RecordMenuAction extends ActionSheetItem {
  group?: 'danger' | 'history' | 'related';
}
