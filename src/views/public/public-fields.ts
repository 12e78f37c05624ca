/** One at sign, with a dot somewhere inside of what follows it. */
export function isEmailAddress(text: string): boolean {
  const [name, domain, ...rest] = text.split('@');
  return (
    !/\s/.test(text) &&
    Boolean(name) &&
    rest.length === 0 &&
    domain !== undefined &&
    domain.slice(1, -1).includes('.')
  );
}

/** Brings a field into the middle of the page and the focus into the field. */
export function focusPublicField(id: string): void {
  const field = document.getElementById(id);
  field?.focus({ preventScroll: true });
  field?.scrollIntoView({ block: 'center' });
}

export function trimmed<F extends Record<string, unknown>>(values: F): F {
  const entries = Object.entries(values).map(([key, value]) => [
    key,
    typeof value === 'string' ? value.trim() : value,
  ]);
  return Object.fromEntries(entries) as F;
}
