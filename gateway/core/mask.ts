/** What may be shown of a protected value: its ends, or its last character where those are most of it. */
export function maskValue(value: string): string {
  const [name = '', domain] = value.split('@');
  if (domain) return `${name.slice(0, 1)}***@${domain}`;
  if (value.length > 10) return `${value.slice(0, 3)}****${value.slice(-4)}`;
  return `***${value.slice(-1)}`;
}
