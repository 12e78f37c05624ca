import type { CrmEnumEntry } from '@/shared/crm-enum';

/** A column of a list of acquisition records, with what it shows of each. */
export interface AcquisitionColumn<R> {
  key: string;
  /** In place of the text */
  status?: (record: R) => CrmEnumEntry;
  text?: (record: R) => null | string | undefined;
  title: string;
  width: number;
}
