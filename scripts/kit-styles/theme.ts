import kitTheme from '../../src/framework/theme/kit-theme.json' with { type: 'json' };

/** What the kit's look depends on. Each is a class of the document's root, `dark` or `kit-…`. */
export interface Setting {
  compact: boolean;
  dark: boolean;
  touch: boolean;
}

type Tokens = Record<string, number | string>;

/** Sizes that the compact algorithm works out by itself. */
const sizeToken = /^(?:controlHeight|fontSize)/;

/** Controls under a finger; text fields of 16 px keep a phone from zooming in on them. */
const touchTokens = {
  borderRadius: 8,
  controlHeight: 44,
  controlHeightSM: 32,
  fontSize: 15,
  fontSizeSM: 13,
};
const touchFields = ['DatePicker', 'Input', 'InputNumber', 'Select', 'TimePicker'];

/** The control kit's tokens and what single controls have of their own. */
export function kitThemeFor({ compact, dark, touch }: Setting) {
  const base = dark ? kitTheme.dark : kitTheme.light;
  const tokens = Object.entries(base.token).filter(([name]) => !compact || !sizeToken.test(name));
  const components: Record<string, Tokens> = { ...base.components };
  for (const [name, own] of Object.entries(pageColors(dark))) {
    components[name] = { ...components[name], ...own };
  }
  for (const name of touch ? touchFields : []) {
    components[name] = { ...components[name], fontSize: 16 };
  }
  const token = { ...Object.fromEntries(tokens), ...pageTokens, ...(touch && touchTokens) };
  return { components, token };
}

/** Colours of the page's own style sheet, which the controls follow by themselves. */
const link = 'var(--crm-color-link)';
const linkActive = 'var(--crm-color-link-active)';
const linkHover = 'var(--crm-color-link-hover)';
const field = { colorBorder: 'var(--crm-control-border)' };
const pageTokens = {
  boxShadowSecondary: 'var(--crm-shadow-popover)',
  colorLink: link,
  colorLinkActive: linkActive,
  colorLinkHover: linkHover,
};

function pageColors(dark: boolean): Record<string, Tokens> {
  const current = {
    colorPrimary: link,
    colorPrimaryActive: linkActive,
    colorPrimaryHover: linkHover,
  };
  return {
    Button: dark ? {} : { colorPrimaryActive: linkActive, colorPrimaryHover: link },
    Cascader: field,
    DatePicker: field,
    Input: field,
    InputNumber: field,
    Pagination: current,
    Select: field,
    Tabs: current,
    TimePicker: field,
    TreeSelect: field,
  };
}
