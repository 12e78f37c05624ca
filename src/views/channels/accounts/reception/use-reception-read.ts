import { useStep } from '@/records/use-step';

import { describeChannelRead } from '@/records/channels/channel-failures';

/** What an application receives, read together with the application, whose version counts too. */
export function useReceptionRead(
  read: (isCurrent: () => boolean) => Promise<unknown>,
  rereadBinding: () => Promise<boolean>,
  /** What was told so far has had its time. */
  onRefresh: () => void,
) {
  const { busy, failure, renew, start } = useStep({ describe: describeChannelRead });
  void start(read);

  return {
    failure,
    /** Anew, for something else. */
    load: () => start(read),
    loading: busy,
    refresh() {
      onRefresh();
      void start(read);
      void rereadBinding();
    },
    /** Below an open dialog; true when both are up to date. */
    async reread(): Promise<boolean> {
      const done = await Promise.all([renew(read), rereadBinding()]);
      return done.every(Boolean);
    },
  };
}
