import type { MobileFieldItem } from '@/components/mobile/detail';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

/** A moment among the facts of a phone record */
export const timeField = (label: string, time: string): MobileFieldItem => ({
  label,
  numeric: true,
  value: formatShanghaiDateTime(time),
});
