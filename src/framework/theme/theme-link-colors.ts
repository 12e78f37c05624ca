/**
 * Reads link and border colours from an element's computed style, reports when they change, and
 * turns them into override tokens for the control kit. The watcher compares whole snapshots, so an
 * attribute change that leaves the colours and the dark flag alone calls nobody. The override
 * builder drops unset colours before handing the rest out by component.
 */
export interface ThemeLinkColors {
  colorLink: string;
  colorLinkActive: string;
  colorLinkHover: string;
  controlBorder: string;
  isDark: boolean;
}

/** Link and field-edge colours as the style sheet has them now. */
export function readThemeLinkColors(element: HTMLElement): ThemeLinkColors {
  const style = getComputedStyle(element);
  const read = (name: string) => style.getPropertyValue(name).trim();
  return {
    colorLink: read('--crm-color-link'),
    colorLinkActive: read('--crm-color-link-active'),
    colorLinkHover: read('--crm-color-link-hover'),
    controlBorder: read('--crm-control-border'),
    isDark: element.classList.contains('dark'),
  };
}

/** Calls back with the colours whenever one of them changes; returns what stops it. */
export function watchThemeLinkColors(
  element: HTMLElement,
  callback: (colors: ThemeLinkColors) => void,
): () => void {
  // The starting colours are only the basis for comparison; the callback does not get them, so a
  // caller reads them separately.
  let last = readThemeLinkColors(element);
  const observer = new MutationObserver(() => {
    const next = readThemeLinkColors(element);
    // Comparing as text works because `readThemeLinkColors()` builds its keys in the same order
    // every time.
    if (JSON.stringify(next) === JSON.stringify(last)) return;
    last = next;
    callback(next);
  });
  observer.observe(element, { attributeFilter: ['class', 'style', 'data-theme'] });
  return () => observer.disconnect();
}

type Tokens = Record<string, string>;

/** What the control kit takes over from these colours; unset ones leave its own. */
export function linkThemeOverrides(colors: ThemeLinkColors): {
  components: Record<string, Tokens>;
  token: Tokens;
} {
  const { colorLink, colorLinkActive, colorLinkHover, controlBorder, isDark } = colors;
  const current = known({
    colorPrimary: colorLink,
    colorPrimaryActive: colorLinkActive,
    colorPrimaryHover: colorLinkHover,
  });
  const field = known({ colorBorder: controlBorder });
  // In dark mode Button gets an empty object. In light mode its hover colour is the plain link
  // colour, while Pagination and Tabs take the real hover colour.
  return {
    components: {
      Button: isDark
        ? {}
        : known({ colorPrimaryActive: colorLinkActive, colorPrimaryHover: colorLink }),
      Cascader: field,
      DatePicker: field,
      Input: field,
      InputNumber: field,
      Pagination: current,
      Select: field,
      Tabs: current,
      TimePicker: field,
      TreeSelect: field,
    },
    token: known({ colorLink, colorLinkActive, colorLinkHover }),
  };
}

function known(tokens: Tokens): Tokens {
  // `{ colorBorder: '' }` becomes `{}`, so no empty value reaches the kit as an override.
  return Object.fromEntries(Object.entries(tokens).filter(([, value]) => value !== ''));
}
