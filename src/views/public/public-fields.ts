import type { MobileInputMode } from '@/shared/mobile-copy';

/** A text that a visitor types into a published form. */
export interface PublicTextField<Key extends string = string> {
  autocomplete?: string;
  hint?: string;
  /** Of its control */
  id: string;
  key: Key;
  label: string;
  longest: number;
  mode?: MobileInputMode;
  placeholder?: string;
  required?: boolean;
  /** Of a text in several lines */
  rows?: number;
}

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

export function trimmed<F extends object>(values: F): F {
  const entries = Object.entries(values).map(([key, value]: [string, unknown]) => [
    key,
    typeof value === 'string' ? value.trim() : value,
  ]);
  return Object.fromEntries(entries) as F;
}
