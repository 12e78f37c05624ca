/** What was sent as a text, without the spaces around it; nothing else counts as one. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');
