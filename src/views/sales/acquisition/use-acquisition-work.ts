/*
 * Gives useMarketingWork the wording for acquisition. The two texts come after the spread and are
 * left out of the accepted options, so callers cannot replace them.
 */
import { useMarketingWork } from '@/records/sales/use-marketing-work';
import type { MarketingWork } from '@/records/sales/use-marketing-work';

export type AcquisitionWork = MarketingWork;

export const SAVED_TEXT = '操作已保存，请按最新资料继续。';

export const useAcquisitionWork = (
  options: Omit<Parameters<typeof useMarketingWork>[0], 'dropQuestion' | 'openText'>,
) =>
  useMarketingWork({
    ...options,
    dropQuestion: ['放弃尚未保存的修改？', '关闭后将清除本次未提交的输入。'],
    openText: '本次提交结果需刷新确认，请勿重复提交。',
  });
