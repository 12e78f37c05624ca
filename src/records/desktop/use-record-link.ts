import { watch } from 'vue';
import type { Ref } from 'vue';

import { onReturn } from '@/framework/kept-page';
import { asUuid } from '@/shared/random';
import { useMobileNavigator } from '@/shell/mobile-shell';

import type { PageTools } from '../use-page-tools';

/**
 * Opens the one record that a link names. What names it leaves the address with the record, so that
 * the same link works again; on the phone at once, where back closes the record and the address
 * cannot change meanwhile.
 */
export function useRecordLink(options: {
  key: string;
  /** What else the link says about it */
  more?: readonly string[];
  /** Whether a record is open, this one or another. */
  open: Readonly<Ref<boolean>>;
  page: Pick<PageTools, 'dropQuery' | 'onThisPage' | 'route'>;
  show: (id: string) => Promise<unknown>;
}): void {
  const { key, more = [], open, page, show } = options;
  const { dropQuery, onThisPage, route } = page;
  const onPhone = useMobileNavigator() !== undefined;

  /** The last link, until its record is open: the one that makes room for it takes nothing along. */
  let followed: symbol | undefined;

  watch(() => route.query[key], follow, { immediate: true });
  onReturn(() => void follow());
  watch(open, (isOpen) => isOpen || followed || leave(), { flush: 'sync' });

  async function follow(): Promise<void> {
    const id = asUuid(route.query[key]);
    if (!id || !onThisPage()) return;
    const link = (followed = Symbol(id));
    await show(id);
    if (followed !== link) return;
    followed = undefined;
    if (onPhone || !open.value) leave();
  }

  function leave(): void {
    void dropQuery([key, ...more]);
  }
}
