import { shallowRef } from 'vue';

/** The build puts these in the place of the control kit's own style functions. */

const kitClass = { value: 'ant-kit' };

/**
 * What differs between light and dark, mouse and touch. A new value has the browser work out every
 * element again, so those of all controls at hand join the page together, with the first control.
 */
let newValues = '';

/** What a control calls for its look: its style sheet joins the page with the first one. */
export function kitSheet(name: string, css: string, values: string) {
  newValues += values;
  let placed = false;
  const asIs = <T>(node: T): T => node;
  return () => {
    if (!placed) {
      if (newValues) place('_values', newValues);
      newValues = '';
      place(name, css);
    }
    placed = true;
    return [asIs, kitClass] as const;
  };
}

/** Before all other styles of the page, which may overrule it, and always in the same order. */
function place(name: string, css: string): void {
  const sheet = document.createElement('style');
  sheet.dataset.kit = name;
  sheet.textContent = css;
  const others = [...document.head.querySelectorAll<HTMLElement>('style[data-kit]')];
  const next = others.find((other) => (other.dataset.kit ?? '') > name);
  if (next) next.before(sheet);
  else if (others.length > 0) others.at(-1)?.after(sheet);
  else document.head.prepend(sheet);
}

type Tokens = Record<string, number | string>;

/** Tokens that some controls read while they run: those of the last setting that the page is in. */
export function kitTokens(settings: { on: string[]; tokens: Tokens }[]) {
  const root = document.documentElement;
  const read = () =>
    settings.filter(({ on }) => on.every((name) => root.classList.contains(name))).at(-1)?.tokens ??
    {};
  const tokens = shallowRef(read());
  new MutationObserver(() => {
    tokens.value = read();
  }).observe(root, { attributeFilter: ['class'] });
  return () => [undefined, tokens, kitClass] as const;
}
