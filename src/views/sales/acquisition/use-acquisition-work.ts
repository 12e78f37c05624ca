import { describeMarketingFailure, isUnconfirmedWriteFailure } from '@/api/sales/marketing-rules';
import type { DropQuestion } from '@/records/use-drop-guard';
import { usePageWork } from '@/records/use-page-work';

export type AcquisitionWork = ReturnType<typeof useAcquisitionWork>;

const DROP_QUESTION: DropQuestion = ['放弃尚未保存的修改？', '关闭后将清除本次未提交的输入。'];
/** Found out on the page itself, and told in these words. */
export class Outdated extends Error {}

export const SAVED_TEXT = '操作已保存，请按最新资料继续。';

/** After a write with an open outcome nothing else is written until the list stands again. */
export function useAcquisitionWork(
  options: Pick<
    Parameters<typeof usePageWork>[0],
    'dirty' | 'list' | 'loadPanels' | 'onReset' | 'open'
  > & {
    /** The open record as it is now, below what was typed */
    reread: () => Promise<string | undefined>;
  },
) {
  let describe = describeMarketingFailure;
  const work = usePageWork({
    ...options,
    describeRead: (error) =>
      error instanceof Outdated ? error.message : describeMarketingFailure(error),
    holdsWhileListing: true,
    holdsWhileReading: true,
    // Whether it locks is known by now: some refusals do so, too.
    judgeWrite: (error) => ({ text: describe(error) }),
    questions: { drop: DROP_QUESTION, leave: [DROP_QUESTION[0]] },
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
    rules: { describe?: typeof describeMarketingFailure; opens?: (error: unknown) => boolean } = {},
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
    return work.blocked.value ? `${text}本次提交结果需刷新确认，请勿重复提交。` : text;
  }
}
