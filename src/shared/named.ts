// Marks that turn the direction of all that follows, up to the end of the sentence
const TURNS = /[\u202a-\u202e\u2066-\u2069]/g;
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufefc]/;

export const withoutTurns = (text: string): string => text.replace(TURNS, '');

/** A name in a sentence of ours: whoever gave it, perhaps a visitor, it turns nothing but itself. */
export function named(name: null | string | undefined): string {
  const plain = withoutTurns(name ?? '');
  return RIGHT_TO_LEFT.test(plain) ? `\u2068${plain}\u2069` : plain;
}
