import {
  computed,
  inject,
  nextTick,
  onActivated,
  onBeforeUnmount,
  onDeactivated,
  shallowRef,
  type Ref,
} from 'vue';
import { routerKey } from 'vue-router';

import { useMobileShell } from '@/shell/mobile-shell';
import { useSheetBackGuard } from '@/shell/sheet-back-guard';
import { pushSheet, removeSheet } from '@/shell/sheet-stack';

/** A page adds the fields that it needs to draw the panel. */
export interface StackedPanel {
  key: string;
}

/** Where the user was when a panel was opened. */
interface Place {
  /** The step of the browser's history that a link opened it with */
  linkedAt?: number;
  /** How far the page was scrolled */
  offset: number;
  /** Had the focus. */
  trigger: HTMLElement | null;
}

interface StackEntry<P> extends Place {
  panel: P;
  sheet: symbol;
}

export type PanelStack<P extends StackedPanel = StackedPanel> = ReturnType<typeof usePanelStack<P>>;

let lastPanel = 0;

export function nextPanelKey(prefix: string): string {
  lastPanel += 1;
  return `${prefix}-${lastPanel}`;
}

/**
 * Full-screen panels over the list of a page. The page draws them inside `root`, each marked with
 * `data-panel-key`; back and Escape close the top one.
 */
export function usePanelStack<P extends StackedPanel>({
  root,
}: {
  root: Readonly<Ref<HTMLElement | null | undefined>>;
}) {
  const entries = shallowRef<readonly StackEntry<P>[]>([]);
  const shell = useMobileShell();
  const router = inject(routerKey, undefined);
  let active = true;
  /** Until the closed panels have left the page */
  let returning: Place | undefined;

  const stack = computed(() => entries.value.map(({ panel }) => panel));
  const top = computed(() => stack.value.at(-1));

  useSheetBackGuard();
  onActivated(() => {
    active = true;
    entries.value.forEach(register);
  });
  onDeactivated(() => {
    active = false;
    entries.value.forEach(unregister);
    if (entries.value.some(isLeftBehind)) entries.value = [];
  });
  onBeforeUnmount(() => {
    entries.value.forEach(unregister);
    entries.value = [];
  });

  return {
    close,
    closeAll,
    closeToList,
    covered: (index: number) => index < entries.value.length - 1,
    /** For panels that are drawn later than they were opened. */
    focusTop,
    followLink,
    open: computed(() => entries.value.length > 0),
    push,
    replaceTop,
    requestClose,
    stack,
    top,
    update,
  };

  function push(panel: P): void {
    show(entries.value, panel, returning ?? currentPlace());
  }

  function currentPlace(): Place {
    const focused = document.activeElement;
    const trigger = focused instanceof HTMLElement && focused !== document.body ? focused : null;
    return { offset: listBody()?.scrollTop ?? 0, trigger };
  }

  /** The new panel leads back to where the old one would have. */
  function replaceTop(panel: P): void {
    const old = entries.value.at(-1);
    if (!old) {
      push(panel);
      return;
    }
    unregister(old);
    show(entries.value.slice(0, -1), panel, old);
  }

  function update(key: string, change: (panel: P) => P): void {
    entries.value = entries.value.map((entry) =>
      entry.panel.key === key ? { ...entry, panel: change(entry.panel) } : entry,
    );
  }

  /** Opens what a link names in place of what was open; closing it leads back to the link. */
  function followLink(open: () => void): void {
    void closeAll();
    open();
    const { back } = router?.options.history.state ?? {};
    // A link on the page itself leads back to its list.
    if (typeof back !== 'string' || isThisPage(back)) return;
    const linkedAt = historyPosition();
    entries.value = entries.value.map((entry) => ({ ...entry, linkedAt }));
    if (active) entries.value.forEach(register);
  }

  function isThisPage(address: string): boolean {
    return router?.resolve(address).path === router?.currentRoute.value.path;
  }

  function historyPosition(): number {
    return Number(router?.options.history.state.position);
  }

  /** Its link is the step before this one. */
  function leadsBack({ linkedAt }: Place): boolean {
    return linkedAt !== undefined && linkedAt === historyPosition();
  }

  /** The browser went back to before its link. */
  function isLeftBehind({ linkedAt }: Place): boolean {
    return linkedAt !== undefined && historyPosition() < linkedAt;
  }

  async function closeAll(): Promise<void> {
    await closeToList(stack.value[0]?.key);
  }

  /** For a record that is gone, too: whoever came by a link from it finds the list. */
  async function closeToList(key = top.value?.key): Promise<void> {
    const lowest = entryOf(key);
    if (lowest) await takeAway({ ...lowest, linkedAt: undefined });
  }

  /** Takes the panel and those above it away; without a key the top one. */
  async function close(key = top.value?.key): Promise<void> {
    const lowest = entryOf(key);
    if (!lowest) return;
    if (leadsBack(lowest)) router?.back();
    else await takeAway(lowest);
  }

  function entryOf(key?: string): StackEntry<P> | undefined {
    return entries.value.find(({ panel }) => panel.key === key);
  }

  async function takeAway(lowest: StackEntry<P>): Promise<void> {
    const index = stack.value.indexOf(lowest.panel);
    entries.value.slice(index).forEach(unregister);
    entries.value = entries.value.slice(0, index);
    returning = lowest;
    await nextTick();
    // Not when another panel was opened in its place.
    if (returning !== lowest) return;
    returning = undefined;
    const body = listBody();
    if (body) body.scrollTop = lowest.offset;
    lowest.trigger?.focus({ preventScroll: true });
    // The trigger may be gone, or covered by a panel that was opened together with the closed one.
    if (document.activeElement !== lowest.trigger) focusTop();
  }

  /** What back, Escape and the panel's own close control ask for; the answer is always "handled". */
  function requestClose(key: string): true {
    if (top.value?.key === key) void closeTop(key);
    return true;
  }

  async function closeTop(key: string): Promise<void> {
    // A header with a close action of its own also decides about unsaved input.
    const ownClose = shell?.chrome.value.onClose;
    const closed = await shell?.closePanel();
    if (!closed && !ownClose && top.value?.key === key) await close(key);
  }

  function show(below: readonly StackEntry<P>[], panel: P, place: Place): void {
    const { linkedAt, offset, trigger } = place;
    const sheet = Symbol(`crm-sales-panel:${panel.key}`);
    const entry = { linkedAt, offset, panel, sheet, trigger };
    returning = undefined;
    entries.value = [...below, entry];
    if (active) register(entry);
    const body = listBody();
    if (body) body.scrollTop = 0;
    void nextTick(focusTop);
  }

  function register(entry: StackEntry<P>): void {
    const { key } = entry.panel;
    pushSheet({
      close: () => requestClose(key),
      id: entry.sheet,
      leadsBack: () => leadsBack(entry),
      leavesWithPage: () => isLeftBehind(entry),
      root: () => panelElement(key),
      trapFocus: false,
    });
  }

  function unregister({ sheet }: StackEntry<P>): void {
    removeSheet(sheet);
  }

  function focusTop(): void {
    const panel = top.value && panelElement(top.value.key);
    const target =
      panel?.querySelector<HTMLElement>('[data-panel-autofocus]') ??
      panel?.querySelector<HTMLElement>('h2') ??
      panel;
    if (!target) return;
    if (!target.hasAttribute('tabindex') && target.tabIndex < 0) target.tabIndex = -1;
    target.focus({ preventScroll: true });
  }

  function panelElement(key: string): HTMLElement | null | undefined {
    if (!/^[\w-]+$/.test(key)) return undefined;
    return root.value?.querySelector<HTMLElement>(`[data-panel-key="${key}"]`);
  }

  function listBody(): HTMLElement | null | undefined {
    return root.value?.closest<HTMLElement>('.crm-m-body');
  }
}
