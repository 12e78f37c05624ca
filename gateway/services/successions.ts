/** Told of every customer and every lead that somebody goes on with in another's place. */
export function successions() {
  return [] as ((recordId: string, from: string, to: string) => void)[];
}
