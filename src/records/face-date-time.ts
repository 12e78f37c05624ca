import { formatSalesDateTime, formatShanghaiDateTime } from '@/shared/shanghai-time';
import { isMobileLayout } from '@/shell/layout-decision';

/** A moment as the other pages of the same face spell it, for pages that serve both. */
export const faceDateTime = (value: null | string | undefined): string =>
  isMobileLayout() ? formatShanghaiDateTime(value) : formatSalesDateTime(value);
