import { onScopeDispose, ref, watch } from 'vue';
import type { Ref } from 'vue';

/**
 * While `folded`, only those fields show that stand in the first line; the others can neither be
 * seen nor reached. Tells whether there are others.
 */
export function useOneLine(options: {
  fields: Readonly<Ref<HTMLElement | null>>;
  folded: Readonly<Ref<boolean>>;
}) {
  const { fields, folded } = options;
  const hides = ref(false);
  const observer = new ResizeObserver(fold);
  onScopeDispose(() => observer.disconnect());

  watch(
    fields,
    (element) => {
      observer.disconnect();
      if (element) observer.observe(element);
    },
    { immediate: true },
  );
  watch(folded, fold, { flush: 'post' });
  return hides;

  function fold() {
    const all = [...(fields.value?.children ?? [])].filter((field) => field instanceof HTMLElement);
    const line = all[0]?.offsetTop ?? 0;
    const others = folded.value ? all.filter(({ offsetTop }) => offsetTop > line) : [];
    for (const field of all) field.style.visibility = others.includes(field) ? 'hidden' : '';
    hides.value = others.length > 0;
  }
}
