/** An answer that is cut off, or from something in between, says nothing of what was done. */
export async function answered<T>(call: Promise<T>, fits: (answer: T) => boolean): Promise<T> {
  const answer = await call;
  if (typeof answer === 'object' && answer !== null && fits(answer)) return answer;
  throw new Error('Another answer than was asked for');
}

export const hasRevision = ({ revision }: { revision: number }): boolean =>
  Number.isInteger(revision);
