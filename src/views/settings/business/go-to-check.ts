import { nextTick, watch } from 'vue';
import type { Ref } from 'vue';

/** Opens the help tab with the button that settles the last write, and puts the focus on it. */
export async function goToCheck(page: HTMLElement | null, helpTab: Ref<string>): Promise<void> {
  helpTab.value = 'request';
  // The tab draws its content one turn after it was chosen.
  await nextTick();
  await nextTick();
  page?.querySelector<HTMLElement>('.crm-record-page__help .crm-picks button')?.focus();
}

/** The check stands at the foot of the page, what it found is told at the top. */
export function showOutcome(page: Readonly<Ref<HTMLElement | null>>, openWrite: Ref<unknown>) {
  const showTop = () => page.value?.firstElementChild?.scrollIntoView({ block: 'nearest' });
  watch(openWrite, showTop, { flush: 'post' });
}
