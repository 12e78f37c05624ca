import { describeMarketingFailure, isUnconfirmedWriteFailure } from '@/api/sales/marketing-rules';

import type { DropQuestion } from '../use-drop-guard';
import { usePageWork } from '../use-page-work';
import type { Reread } from '../use-page-work';

export type MarketingWork = ReturnType<typeof useMarketingWork>;

interface WriteRules {
  describe?: (error: unknown) => string;
  opens?: (error: unknown) => boolean;
}

/**
 * The work on a desktop page of intake or campaigns. After a write with an open outcome nothing
 * else is written until the list stands again.
 */
export function useMarketingWork(
  options: Omit<
    Parameters<typeof usePageWork>[0],
    'describeRead' | 'holdsWhileListing' | 'holdsWhileReading' | 'judgeWrite' | 'questions'
  > & {
    /** Asked before typed input is dropped. */
    dropQuestion: DropQuestion;
    /** Follows the failure of a write whose outcome is open. */
    openText: string;
    /** The open record as it is now, below what was typed */
    reread: Reread;
  },
) {
  const { dropQuestion, openText, ...rest } = options;
  let describe = describeWriteFailure;
  const work = usePageWork({
    ...rest,
    describeRead: describeMarketingFailure,
    holdsWhileListing: true,
    holdsWhileReading: true,
    // Whether it locks is known by now: some refusals do so, too.
    judgeWrite: (error) => ({ text: describe(error) }),
    questions: { drop: dropQuestion, leave: [dropQuestion[0]] },
    async reread() {
      // A refused write waits for the user to look again.
      if (work.saving.value || !(await options.list().load())) return undefined;
      return options.reread();
    },
  });

  return { ...work, write };

  /** Nothing is ever sent again by the page itself. True when the write took effect. */
  async function write<T>(
    send: (isCurrent: () => boolean) => Promise<T>,
    onSaved: (answer: T) => unknown,
    rules: WriteRules = {},
  ): Promise<boolean> {
    const { opens = isUnconfirmedWriteFailure } = rules;
    describe = rules.describe ?? describeWriteFailure;
    const saved = await work.write(async (isCurrent) => {
      try {
        return await send(isCurrent);
      } catch (error) {
        if (isCurrent()) work.blocked.value = opens(error);
        throw error;
      }
    }, onSaved);
    return saved !== undefined;
  }

  function describeWriteFailure(error: unknown): string {
    const text = describeMarketingFailure(error);
    return work.blocked.value ? text + openText : text;
  }
}
