/*
 * Keeps one query per page key in a module-level map that belongs to one user at a time. Reads and
 * writes both pass openMemory first, so neither can touch what another user left.
 */
import { copyContent } from '@/shared/same-content';

export interface ListMemory {
  key: string;
  identity: () => string;
}

export interface ListMemoryEntry<F> {
  filters: F;
  keyword: string;
}

/** The last query of each list page, of one signed-in user, for as long as the page is loaded. */
const entries = new Map<string, ListMemoryEntry<unknown>>();
let owner = '';

export function recallQuery<F>(memory: ListMemory): ListMemoryEntry<F> | undefined {
  if (!openMemory(memory)) return undefined;
  const entry = entries.get(memory.key);
  return entry && copyContent(entry as ListMemoryEntry<F>);
}

export function rememberQuery<F>(memory: ListMemory, entry: ListMemoryEntry<F>): void {
  if (openMemory(memory)) entries.set(memory.key, copyContent(entry));
}

/**
 * Without a user or a key it refuses and leaves the map as it is. A different user empties the map
 * for all pages, and the first user does not get the entries back later.
 */
function openMemory({ identity, key }: ListMemory): boolean {
  const user = readIdentity(identity);
  if (!user || !key) return false;
  if (user !== owner) entries.clear();
  owner = user;
  return true;
}

/**
 * An identity that throws counts as no user, so the memory is skipped and the page still opens.
 */
function readIdentity(identity: () => string): string {
  try {
    return identity();
  } catch {
    return '';
  }
}
