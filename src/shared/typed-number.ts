const NUMBER = /^[¥￥]?\s*(\d+(?:,\d{3})*(?:\.\d*)?)\s*元?$/;

/**
 * The digits of a number that was pasted as others write it, or typed while the input method was
 * set to Chinese: "¥1,280,000.00", "１２。５". Any other text stays as it is.
 */
export function plainNumber(typed: string): string {
  const text = typed
    .replaceAll(/[０-９，．]/g, (wide) => String.fromCodePoint((wide.codePointAt(0) ?? 0) - 0xfee0))
    .replaceAll('。', '.');
  return NUMBER.exec(text.trim())?.[1]?.replaceAll(',', '') ?? typed;
}
