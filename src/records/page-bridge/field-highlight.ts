/*
 * Marks fields for a short time in two ways: a reactive map that components can ask through
 * `isFieldHighlighted`, and a CSS class set directly on elements found in the page. Each way keeps
 * its own timers, so that a repeated highlight starts its time anew. The style for the class is
 * added to the document on first use.
 */
import { shallowReactive } from 'vue';

const HIGHLIGHT_MS = 1500;
const CLASS_NAME = 'crm-agent-field-focus';
const STYLE_ID = 'crm-agent-semantic-bridge-style';
const STYLE = `.${CLASS_NAME} {
  border-radius: 6px !important;
  outline: 2px solid hsl(var(--primary)) !important;
  box-shadow: 0 0 0 3px hsl(var(--primary) / 22%) !important;
  transition: outline-color 0.2s, box-shadow 0.2s !important;
}`;

type Timer = ReturnType<typeof setTimeout>;

/** Fields highlighted now, by surface and key. */
const highlighted = shallowReactive(new Map<string, Timer>());
/**
 * Held weakly, so that an element removed from the page is not kept alive by its entry.
 */
const marked = new WeakMap<Element, Timer>();

const pairOf = (surfaceId: string, key: string) => `${surfaceId}:${key}`;

export function isFieldHighlighted(surfaceId: string, key: string): boolean {
  return highlighted.has(pairOf(surfaceId, key));
}

/** Shows the user for a moment which fields the assistant changed. */
export function highlightAgentFields(
  surfaceId: string,
  keys: readonly string[],
  duration = HIGHLIGHT_MS,
): void {
  addStyle();
  for (const key of keys) {
    const pair = pairOf(surfaceId, key);
    // Without this, a field marked at 0 ms and again at 1000 ms would lose its mark at 1500 ms
    // instead of 2500 ms.
    clearTimeout(highlighted.get(pair));
    highlighted.set(
      pair,
      setTimeout(() => highlighted.delete(pair), duration),
    );
  }
  // An open drawer covers the page, so its fields are meant first; with neither drawer nor `main`,
  // only the reactive map is set.
  const root = openDrawerBody() ?? document.querySelector('main');
  if (!root) return;
  const fields = keys.flatMap((key) => findField(root, key) ?? []);
  for (const field of fields) mark(field, duration);
  fields[0]?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
}

function openDrawerBody(): Element | undefined {
  return [...document.querySelectorAll('.ui-drawer[data-open] > .ui-drawer__panel')].at(-1);
}

/**
 * Goes from the exact marker to the loosest match: the label needs only to contain the key, so it
 * comes last.
 */
function findField(root: Element, key: string): Element | null {
  const name = CSS.escape(key);
  return (
    root.querySelector(`[data-crm-agent-field="${name}"]`) ??
    root.querySelector(`[id="${name}"]`) ??
    root.querySelector(`[aria-label*="${name}"]`)
  );
}

function mark(field: Element, duration: number): void {
  clearTimeout(marked.get(field));
  field.classList.add(CLASS_NAME);
  marked.set(
    field,
    setTimeout(() => field.classList.remove(CLASS_NAME), duration),
  );
}

function addStyle(): void {
  if (document.getElementById(STYLE_ID)) return;
  const style = document.createElement('style');
  style.id = STYLE_ID;
  style.textContent = STYLE;
  document.head.append(style);
}
