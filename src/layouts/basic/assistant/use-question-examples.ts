/*
 * Loads example questions on first showing, filters them by the caller's rule and groups them by
 * category. Filter and groups are computed, so they follow a change of what may be offered without
 * another request.
 */
import { computed, ref, shallowRef } from 'vue';

import { listBiQuestionExamplesApi } from '@/api/bi/data-questions';
import type { BiAskExample } from '@/api/bi/data-questions';
import { safeServerMessage } from '@/api/failures/request-error';
import { useStep } from '@/records/use-step';

/** Questions that the service understands, read once. */
export function useQuestionExamples(options: { offered: (question: string) => boolean }) {
  const examples = shallowRef<readonly BiAskExample[]>();
  const open = ref(false);
  const { busy, failure, start } = useStep({
    describe: (error) => safeServerMessage(error, '暂时无法读取示例问题。'),
  });

  const offered = computed(() =>
    (examples.value ?? []).filter(({ question }) => options.offered(question)),
  );
  const categories = computed(() => {
    // The Set keeps first appearances in order: categories A, B, A give the groups A and B.
    const names = new Set(offered.value.map(({ category }) => category));
    return [...names].map((name) => ({
      name,
      questions: offered.value
        .filter(({ category }) => category === name)
        .map(({ question }) => question),
    }));
  });

  return { busy, categories, failure, load, offered, open, show };

  async function load(): Promise<void> {
    // An empty list counts as read too. After a failure the examples are still undefined, so the
    // next `show()` tries again.
    if (busy.value || examples.value) return;
    await start(async (isCurrent) => {
      const found = await listBiQuestionExamplesApi();
      if (isCurrent()) examples.value = found;
    });
  }

  function show(): void {
    open.value = true;
    void load();
  }
}
