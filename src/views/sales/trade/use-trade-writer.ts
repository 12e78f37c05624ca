import type { PageWork } from '@/records/use-page-work';

import type { TradeList } from './use-trade-list';

export type TradeWriter = ReturnType<typeof useTradeWriter>;

/** Every write of the page goes through here: it closes what is open and reads the list again. */
export function useTradeWriter(context: {
  canMaintain: () => boolean;
  list: () => TradeList;
  work: PageWork;
}) {
  const { canMaintain, work } = context;

  return { run };

  /** The answer, or nothing when the write was refused or its outcome is open. */
  async function run<T>(
    send: () => Promise<T>,
    done: string,
    /** True when the open record stays in view. */
    keepsOpen: (answer: T) => boolean = () => false,
  ): Promise<T | undefined> {
    if (!canMaintain()) return undefined;
    const { load, notice } = context.list();
    const saved = await work.write(send, async (answer) => {
      notice.value = { text: '操作已完成，正在刷新记录。', type: 'info' };
      if (!keepsOpen(answer)) work.reset();
      notice.value = (await load())
        ? { text: done, type: 'success' }
        : { text: '操作已完成，但记录刷新失败；请刷新核对最新资料。', type: 'warning' };
    });
    return saved?.answer;
  }
}
