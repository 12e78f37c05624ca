import type { CardAction } from '@/components/mobile/card';
import type { BatchAction } from '@/components/mobile/list';
import type { MobileChrome } from '@/shell/mobile-chrome';

import type { RecordCard, RecordMenuAction } from './record-card';
import type { RecordList } from './use-record-list';

export interface RecordCardsProps<T, F extends object> {
  /** The first is the card's primary one. */
  actions?: (record: T) => readonly ((Omit<CardAction, 'onClick'> & { key: string }) | undefined)[];
  /** For several records at once */
  batchActions?: BatchAction<T>[];
  card: (record: T) => RecordCard;
  /** What the page wants in the phone header, beside the button for a new record. */
  chrome?: MobileChrome;
  /** The user may create such records. */
  creatable?: boolean;
  /** What these records are, for a list that has none yet */
  emptyText: string;
  /** For a list that the user may not read at all */
  forbiddenText?: string;
  /** The record that a link points at, with what tells it from the others */
  focus?: { id: string; idOf: (record: T) => string };
  list: RecordList<T, F>;
  menu?: (record: T) => readonly RecordMenuAction[];
  notice?: string;
  /** Without it there is nothing to search by. */
  searchPlaceholder?: string;
  /** The record noun */
  subject: string;
  /** A record has more to show than its card; all of them, or those for which it answers so. */
  viewable?: ((record: T) => boolean) | boolean;
  /** What opening a record shows, when it is more than the record. */
  viewLabel?: string;
}
