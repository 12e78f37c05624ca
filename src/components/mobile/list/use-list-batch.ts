/*
 * Runs the batch mode of a card list, from starting a selection to carrying out an action on it. A
 * long press or `enter` turns on the list's selection and puts a layer on the sheet stack; `leave`
 * undoes both, whichever way the mode ends. `press` runs an action at once or first asks for a
 * confirmation, and both ways meet in `run`. The selected records live in the list's controller,
 * while this code holds the pending action and the key of the running one.
 */
import {
  computed,
  onBeforeUnmount,
  onDeactivated,
  onMounted,
  ref,
  shallowRef,
  watch,
  type ComputedRef,
  type Ref,
} from 'vue';

import { message } from '@/components/controls';
import type { ConfirmFact } from '@/components/mobile/sheet';
import { useSheetBackGuard } from '@/shell/sheet-back-guard';
import { pushSheet, removeSheet } from '@/shell/sheet-stack';

import { attachLongPress } from '../long-press';
import { batchAllSelectedText } from './batch-selection';
import { cardElements } from './list-focus';
import type { MobileListController } from './use-mobile-list';

/**
 * A press that begins on one of these belongs to the control and does not start a selection.
 * Elements with a tabindex of -1 do not count.
 */
const INTERACTIVE =
  'a, button, input, label, select, textarea, [role="button"], [tabindex]:not([tabindex="-1"])';

interface BatchConfirmation {
  confirmLabel: string;
  description?: string;
  facts?: ConfirmFact[];
  title: string;
  tone?: 'danger' | 'normal';
}

/** What a page can do with the selected records. */
export interface BatchAction<T> {
  /** Accessible name for a number of selected records */
  ariaLabel?: (count: number) => string;
  /** When given, the action waits for the user's confirmation. */
  confirm?: (items: T[]) => BatchConfirmation;
  danger?: boolean;
  key: string;
  label: string;
  /** Leaves batch mode and reloads the list unless the result says false. A page that rejects has told why. */
  run: (items: T[]) => Promise<{ exit?: boolean; reload?: boolean } | undefined | void>;
}

export interface ListBatch<T> {
  active: ComputedRef<boolean>;
  /** There are cards and actions for them. */
  available: ComputedRef<boolean>;
  /**
   * Keeps its last value after a cancel or a run; only `confirming` tells whether the question is
   * open.
   */
  confirmation: Readonly<Ref<BatchConfirmation | undefined>>;
  confirming: Readonly<Ref<boolean>>;
  runningKey: Readonly<Ref<string | undefined>>;
  /** A long press on a card would start the selection. */
  startable: ComputedRef<boolean>;
  cancel: () => void;
  confirm: () => void;
  enter: () => void;
  leave: () => void;
  press: (action: BatchAction<T>) => void;
  toggleAll: () => void;
}

export function useListBatch<T, F extends object>(options: {
  actions: () => readonly BatchAction<T>[];
  cards: Readonly<Ref<HTMLElement | null>>;
  drawnItems: Readonly<Ref<readonly T[]>>;
  list: () => MobileListController<T, F>;
  root: Readonly<Ref<HTMLElement | null>>;
}): ListBatch<T> {
  // Identifies this list's own layer, so that `leave` removes the one that `enter` pushed.
  const layer = Symbol('list-batch');
  const confirmation = shallowRef<BatchConfirmation>();
  const confirming = ref(false);
  const runningKey = ref<string>();
  let pending: BatchAction<T> | undefined;
  let stopListening: (() => void) | undefined;

  const selection = () => options.list().selection;
  const items = () => options.list().loader.state.items;
  const active = computed(() => selection().active.value);
  const available = computed(
    () => options.actions().length > 0 && options.list().view.value === 'cards',
  );
  const startable = computed(() => available.value && !active.value);

  useSheetBackGuard();
  // The root element exists only once mounted, and the listener needs it.
  onMounted(() => (stopListening = listenForLongPress()));
  // A reload that ends empty or failed takes the cards away, and the mode must end with them.
  watch(available, (still) => {
    if (!still && active.value) leave();
  });
  onDeactivated(leave);
  onBeforeUnmount(() => {
    stopListening?.();
    leave();
  });

  function enter() {
    // Also keeps a second call from pushing the layer twice.
    if (!startable.value) return;
    selection().enter();
    pushSheet({
      close: () => {
        leave();
        return true;
      },
      id: layer,
      root: () => options.root.value,
      trapFocus: false,
    });
  }

  // Called without regard to whether the mode is on, for example at each deactivation and unmount.
  function leave() {
    removeSheet(layer);
    selection().exit();
  }

  /** A long press on a card starts the selection with its record. */
  function listenForLongPress() {
    const list = options.root.value;
    let card: HTMLElement | undefined;
    if (!list) return undefined;
    return attachLongPress(list, {
      accept({ target }) {
        if (!startable.value || !(target instanceof Element) || target.closest(INTERACTIVE)) {
          return false;
        }
        // Remembered for the two callbacks below, which then use the card found when the press
        // began.
        card = cardsDrawn().find((one) => one.contains(target));
        return card !== undefined;
      },
      onLongPress: () => card && startWithCard(card),
      onPressChange: (pressing) => card?.classList.toggle('crm-m-pressing', pressing),
    });
  }

  // The position of an element here is also the index of its record in `drawnItems`;
  // `startWithCard` relies on the two having the same order.
  function cardsDrawn() {
    return cardElements(options.cards.value, options.drawnItems.value.length);
  }

  function startWithCard(card: HTMLElement) {
    // Asked again, because the list may have changed while the finger was down.
    if (!startable.value) return;
    const item = options.drawnItems.value[cardsDrawn().indexOf(card)];
    enter();
    if (item !== undefined) selection().toggle(item, true);
  }

  function toggleAll() {
    // Read before the toggle, which changes it. The message appears only when this call went from
    // a partial selection to a full one.
    const selectsAll = !selection().allSelected.value;
    selection().toggleAllLoaded();
    if (selectsAll && selection().allSelected.value) {
      message.info(batchAllSelectedText(items().length));
    }
  }

  function press(action: BatchAction<T>) {
    const selected = [...selection().selectedItems.value];
    if (selected.length === 0) return;
    if (!action.confirm) {
      void run(action);
      return;
    }
    // Only the action is kept; `run` reads the selection again once the user confirms.
    pending = action;
    confirmation.value = action.confirm(selected);
    confirming.value = true;
  }

  function confirm() {
    if (pending) void run(pending);
  }

  function cancel() {
    confirming.value = false;
    pending = undefined;
  }

  async function run(action: BatchAction<T>) {
    const selected = [...selection().selectedItems.value];
    // One action at a time: a second tap returns here until the first action and its reload are
    // over.
    if (selected.length === 0 || runningKey.value !== undefined) return;
    runningKey.value = action.key;
    try {
      // No result counts as yes to both: the mode ends and the list reloads. With `exit: false`
      // the mode stays, though the controller's reload still clears the selection.
      const result = await action.run(selected);
      confirming.value = false;
      if (result?.exit !== false) leave();
      if (result?.reload !== false) await options.list().reload();
    } catch {
      // The page has told its own failure; the selection stays for another try.
    } finally {
      runningKey.value = undefined;
      // Closes the question after a failure too, so another try starts with `press`.
      cancel();
    }
  }

  return {
    active,
    available,
    cancel,
    confirm,
    confirmation,
    confirming,
    enter,
    leave,
    press,
    runningKey,
    startable,
    toggleAll,
  };
}
