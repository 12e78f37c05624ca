import type { Ref } from 'vue';

import { channelSecurityReceiptApi } from '@/api/channels/channel-management';
import type { ChannelBinding, ChannelSecurityReceipt } from '@/api/channels/channel-management';
import type { WriteProgress } from '@/records/writes/use-pending-write';
import type { Step } from '@/records/use-step';

import type { BindingList } from './use-binding-list';

/** What the parts of the page share: one of them works at a time, and all tell in one place. */
export interface ChannelWork {
  /** Ends what is open: tells what came of it and shows the applications as they are now. */
  finish: (text: string, changed?: ChannelBinding) => void;
  guarded: (step: () => unknown) => Promise<void>;
  info: Ref<string>;
  list: BindingList;
  /** Closes whatever is open. */
  reset: () => void;
  step: Step;
}

/** What became of a command, for `usePendingWrite`: also one without a sure result is over. */
export function settledByReceipt({ finish, info, step }: ChannelWork) {
  return {
    info,
    lookUp: ({ requestId }: { requestId: string }) => channelSecurityReceiptApi(requestId),
    missingText: '未发现原请求回执，核对后可手动重试原请求。',
    onFound: ({ state }: ChannelSecurityReceipt) =>
      finish(
        state === 'UNKNOWN'
          ? '原核验结果待核对，已结束本机等待；请先核对账号状态，再明确发起新的核验。'
          : '原请求已有完成回执，请核对最新状态。',
      ),
    progressOfReceipt: ({ found, state = '' }: ChannelSecurityReceipt): WriteProgress => {
      if (!found) return 'absent';
      return ['DONE', 'UNKNOWN'].includes(state) ? 'done' : 'running';
    },
    runningText: '原请求仍在处理中，请稍后核对；不会重复提交。',
    step,
  };
}

export const DISCARDED_TEXT =
  '已清除本机草稿，未撤销服务器操作；若原请求随后完成，请按原请求编号核对。';
