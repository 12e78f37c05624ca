const known = new Map<string, string>();

/** The same UUID for the same sample record on every start. */
export function seedId(kind: string, index: number): string {
  const key = `${kind}:${index}`;
  const id = known.get(key) ?? idOf(kind, index);
  known.set(key, id);
  return id;
}

function idOf(kind: string, index: number): string {
  const hex = [1, 2, 3, 4].map((salt) => hashOf(`${salt}:${kind}:${index}`)).join('');
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-8${hex.slice(17, 20)}-${hex.slice(20)}`;
}

/** Spreads a text over 32 bits; synchronous, unlike the platform's digests. */
function hashOf(text: string): string {
  let hash = 0x811c9dc5;
  for (const character of text) {
    hash = Math.imul(hash ^ character.charCodeAt(0), 0x01000193);
  }
  hash = Math.imul(hash ^ (hash >>> 16), 0x85ebca6b);
  hash = Math.imul(hash ^ (hash >>> 13), 0xc2b2ae35);
  return ((hash ^ (hash >>> 16)) >>> 0).toString(16).padStart(8, '0');
}
