import { readonly, ref } from 'vue';

import { isComposing } from '@/shared/composing';

import { focusableElements } from './focusable-elements';

export interface SheetEntry {
  /** The layer closes itself, or declines. */
  close: (reason: 'back' | 'escape') => unknown;
  /** A key of the layer instance. */
  id: PropertyKey;
  /** Closing it leads off the page, back to the link that opened it. */
  leadsBack?: () => boolean;
  /** The step back that is under way leads off the page, and takes the layer along. */
  leavesWithPage?: () => boolean;
  /** The layer's root element, while it is rendered. */
  root: () => HTMLElement | null | undefined;
  /** False lets Tab leave the layer. */
  trapFocus?: boolean;
}

let stack: SheetEntry[] = [];
let listening = false;
const depth = ref(0);

/** Number of open layers. */
export const sheetStackDepth = readonly(depth);

/** Puts a layer on top; the answer takes it off again. */
export function pushSheet(entry: SheetEntry): () => void {
  setStack([...stack.filter((open) => open.id !== entry.id), entry]);
  return () => {
    removeSheet(entry.id);
  };
}

export function removeSheet(id: PropertyKey): void {
  setStack(stack.filter((open) => open.id !== id));
}

export function topSheet(): SheetEntry | undefined {
  return stack.at(-1);
}

export function openSheetCount(): number {
  return stack.length;
}

function setStack(next: SheetEntry[]): void {
  stack = next;
  depth.value = next.length;
  const wanted = next.length > 0;
  if (wanted === listening) return;
  listening = wanted;
  if (wanted) document.addEventListener('keydown', handleSheetKeydown, true);
  else document.removeEventListener('keydown', handleSheetKeydown, true);
}

const DROPDOWNS = '.crm-date-panel, .crm-select-list';

/** Layers that lie outside the sheet that opened them. */
const POPUPS = `.ui-modal, ${DROPDOWNS}`;

function isInForeignPopup(target: EventTarget | null, root: HTMLElement | null | undefined) {
  if (!(target instanceof Element) || root?.contains(target)) return false;
  const popup = target.closest(POPUPS);
  // A docked layer lies inside a modal itself.
  return popup !== null && !(root && popup.contains(root));
}

/** Escape belongs to the dropdown that it would close; a closed one stays in the page, undrawn. */
function hasOpenDropdown(target: EventTarget | null, root: HTMLElement | null | undefined) {
  const control = target instanceof Element ? target.closest('.crm-select') : null;
  const dropdowns = (control ? document : root)?.querySelectorAll(DROPDOWNS) ?? [];
  return [...dropdowns].some((dropdown) => dropdown.getClientRects().length > 0);
}

function handleSheetKeydown(event: KeyboardEvent): void {
  const top = topSheet();
  if (!top) return;
  const root = top.root();
  if (event.key !== 'Escape') {
    if (top.trapFocus !== false) trapTab(event, root);
    return;
  }
  if (isComposing(event) || isInForeignPopup(event.target, root)) return;
  if (hasOpenDropdown(event.target, root)) return;
  event.preventDefault();
  event.stopPropagation();
  top.close('escape');
}

/** Keeps Tab inside the root; true when the focus was moved here. */
function trapTab(event: KeyboardEvent, root: HTMLElement | null | undefined): boolean {
  if (event.key !== 'Tab' || !root || isInForeignPopup(event.target, root)) return false;
  const elements = focusableElements(root);
  const first = elements[0];
  const last = elements.at(-1);
  if (!first || !last) {
    event.preventDefault();
    root.focus({ preventScroll: true });
    return true;
  }
  const active = document.activeElement;
  // From the root itself Shift+Tab would leave the layer.
  const inside = active !== root && root.contains(active);
  const edge = event.shiftKey ? first : last;
  if (inside && active !== edge) return false;
  event.preventDefault();
  (event.shiftKey ? last : first).focus();
  return true;
}
